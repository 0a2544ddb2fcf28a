// The slots of the team screen: shows a team in them, and stores their content in the army.
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/ScreenTools.h"
#include "UI/Team/armyflaglayer.h"

namespace {

constexpr int cardZ = 0, lockZ = 101;

}  // namespace

// --- Showing a team

// Shows the team, and locks the slots whose cards the challenge room prescribes.
void armyflaglayer::initarmflag() {
    showTeam();
    for (size_t slot = 0; slot < slotCount; ++slot) {
        if (!isSlotLocked(slot)) continue;
        Node* lock = addLayout(slotPanel, "BTC_jq_0.csb", lockZ);
        lock->setPosition(places[slot]);
    }
}

// Fills the slots with the cards of the army. Their `arrayID` is the index of their slot.
void armyflaglayer::showTeam() {
    putBack();  // a reply may have arrived while the player is dragging a card
    for (auto& card : slots) {
        if (card) card->removeFromParent();
        card = nullptr;
    }
    const std::vector<CardSprite*> cards = team() ? team()->cards : std::vector<CardSprite*>();
    for (CardSprite* card : cards) {
        const auto slot = static_cast<size_t>(card->arrayID);
        if (slot >= slotCount) continue;
        slots[slot] = card;
        if (mode != ArmyMode::Arena && !isTeamFromRoom) {
            const CardData* own = CGameData::getInstance()->myMaster->getMyTargetIndexCardBase(card->id);
            if (own) card->lv = own->lv;
        }
        place(card, slot);
    }
    showHints();
}

// Shows "Tap to add a card" in the empty slots. In the arena, the player cannot add cards.
void armyflaglayer::showHints() {
    for (size_t slot = 0; slot < slotCount; ++slot) {
        for (const auto& hint : hints[slot]) {
            if (hint) hint->setVisible(!slots[slot] && mode != ArmyMode::Arena);
        }
    }
}

void armyflaglayer::place(CardSprite* card, size_t slot) {
    card->setAnchorPoint({0, 0});
    card->changeCardCsb();
    refreshForFlag(card);
    card->updateCardDataUI();
    card->createCostSP(/*showsEnergy=*/false);
    card->arrayID = static_cast<int>(slot);
    card->setPosition(places[slot]);
    card->setLocalZOrder(cardZ);
    if (!card->getParent()) slotPanel->addChild(card);
}

// Recalculates the card's values with the bonuses that the flag grants to the cards of its city.
void armyflaglayer::refreshForFlag(CardSprite* card) {
    auto* game = CGameData::getInstance();
    card->initDatafromLv(game->ISOPenCityArmyBuff());
    if (!game->IsCityConquered(flagId)) return;
    // The bonuses are skills, and skills need an army. Afterwards, the skill manager and its skills forget
    // this army, because the next reply may replace it.
    auto* skills = SkillManage::getInstance();
    skills->setArmy(team(), nullptr);
    constexpr int enemyCityLevel = 0;  // unused, because the city belongs to the player
    card->createArmBBD(flagId, /*isPlayersCity=*/true, enemyCityLevel);
    skills->setArmy(nullptr, nullptr);
    skills->SynSkillArray();
}

// --- Changing the team

void armyflaglayer::removeCard(size_t slot) {
    CardSprite* card = slots[slot];
    slots[slot] = nullptr;
    showHints();
    if (!card) return;
    card->removeFromParent();
    commitSlots();
}

// Updates the team after the player has upgraded a card or released copies of cards. Cards of which no copy
// is left leave the team.
void armyflaglayer::afterDesCallBack(Ref* object) {
    auto* changed = dynamic_cast<CardSprite*>(object);
    if (!changed) return;
    std::vector<std::string> ids = slotIds();
    for (size_t slot = 0; slot < slotCount; ++slot) {
        if (isSlotLocked(slot)) ids[slot].clear();
    }
    for (size_t slot : CGameData::getInstance()->myMaster->slotsWithoutCopy(ids)) removeCard(slot);
    for (const auto& card : slots) {
        if (!card || card->id != changed->id || card->lv == changed->lv) continue;
        card->lv = changed->lv;
        refreshForFlag(card);
        card->updateCardDataUI();
        card->updateCardLv();
    }
}

// --- Storing the team

std::vector<std::string> armyflaglayer::slotIds() const {
    std::vector<std::string> ids;
    for (size_t slot = 0; slot < slotCount; ++slot) {
        ids.push_back(slots[slot] ? slots[slot]->id : unknownCards[slot]);
    }
    return ids;
}

// Stores the order of the slots in the cards and in the army. If a reply has replaced the army in the
// meantime, the new army takes over the cards on the screen.
void armyflaglayer::commitSlots() {
    commitFlag();
    if (mode == ArmyMode::Arena) CGameData::getInstance()->arenaSelectedCards = slotIds();
    Army* army = team();
    if (!army) return;
    std::vector<CardSprite*> cards;
    for (size_t slot = 0; slot < slotCount; ++slot) {
        if (!slots[slot]) continue;
        slots[slot]->arrayID = static_cast<int>(slot);
        slots[slot]->retain();  // an army owns a reference to each of its cards
        cards.push_back(slots[slot]);
    }
    army->releaseCardspriteArray();  // only now, because the old list contains most of the same cards
    army->cards = std::move(cards);
}

// Stores the flag. Teams that a challenge room lends use the flag of the player's own team.
void armyflaglayer::commitFlag() {
    auto* game = CGameData::getInstance();
    if (mode == ArmyMode::Arena) {
        game->arenaTeamIndex = flagId;
    } else if (Army* own = game->myMaster->army) {
        own->name = flagId;
    }
}
