// The slots of the team screen: shows a team in them, and stores their content in the army.
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/ScreenTools.h"
#include "UI/Team/FlagBonuses.h"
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

// Fills the slots with the cards of the army, and updates the levels of the player's own cards. The `arrayID`
// of a card is the index of its slot.
void armyflaglayer::showTeam() {
    putBack();  // a reply may have arrived while the player is dragging a card
    for (auto& card : slots) {
        if (card) card->removeFromParent();
        card = nullptr;
    }
    const bool areCardsOwn = mode != ArmyMode::Arena && !isTeamFromRoom;
    const std::vector<CardSprite*> cards = team() ? team()->cards : std::vector<CardSprite*>();
    for (CardSprite* card : cards) {
        const auto slot = static_cast<size_t>(card->arrayID);
        if (slot >= slotCount) continue;
        slots[slot] = card;
        if (areCardsOwn) {
            const CardData* own = CGameData::getInstance()->myMaster->getMyTargetIndexCardBase(card->id);
            if (own) card->lv = own->lv;
        }
        putIntoSlot(card, slot);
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

void armyflaglayer::putIntoSlot(CardSprite* card, size_t slot) {
    card->setAnchorPoint({0, 0});
    card->changeCardCsb();
    updateValues(card);
    card->createCostSP(/*showsEnergy=*/false);
    card->arrayID = static_cast<int>(slot);
    card->setPosition(places[slot]);
    card->setLocalZOrder(cardZ);
    if (!card->getParent()) slotPanel->addChild(card);
}

// Updates the cards for a new flag.
void armyflaglayer::showCardValues() {
    for (const auto& card : slots) {
        if (card) updateValues(card);
    }
}

// Calculates the values of a card, including the bonus for the flag, and shows them.
void armyflaglayer::updateValues(CardSprite* card) {
    recalculateWithFlag(card, team(), flagId);
    card->updateCardDataUI();
}

// --- Changing the team

void armyflaglayer::removeCard(size_t slot) {
    if (!slots[slot]) return;
    slots[slot]->removeFromParent();
    slots[slot] = nullptr;
    showHints();
    storeTeam();
}

// Removes the cards of which the player has released the last copy.
void armyflaglayer::removeCardsWithoutCopy() {
    std::vector<std::string> ownIds = slotIds();
    for (size_t slot = 0; slot < slotCount; ++slot) {
        const bool isLent = isSlotLocked(slot);
        if (isLent) ownIds[slot].clear();
    }
    for (size_t slot : CGameData::getInstance()->myMaster->slotsWithoutCopy(ownIds)) removeCard(slot);
}

// Updates the team after the player has upgraded a card or released copies of cards.
void armyflaglayer::afterDesCallBack(Ref* object) {
    auto* changed = dynamic_cast<CardSprite*>(object);
    if (!changed) return;
    removeCardsWithoutCopy();
    for (const auto& card : slots) {
        if (!card || card->id != changed->id || card->lv == changed->lv) continue;
        card->lv = changed->lv;
        updateValues(card);
        card->updateCardLv();
    }
}

// --- Storing the team

// Returns the id of the card in each slot, or "" for an empty slot. Includes drafted cards that cannot be
// shown (`unknownCards`).
std::vector<std::string> armyflaglayer::slotIds() const {
    std::vector<std::string> ids;
    for (size_t slot = 0; slot < slotCount; ++slot) {
        ids.push_back(slots[slot] ? slots[slot]->id : unknownCards[slot]);
    }
    return ids;
}

// Stores the flag and the cards in the army. If a reply has replaced the army in the meantime, the new army
// takes over the cards on the screen.
void armyflaglayer::storeTeam() {
    storeFlag();
    if (mode == ArmyMode::Arena) CGameData::getInstance()->arenaSelectedCards = slotIds();
    Army* army = team();
    if (!army) return;
    std::vector<CardSprite*> cards;
    for (size_t slot = 0; slot < slotCount; ++slot) {
        if (!slots[slot]) continue;
        slots[slot]->arrayID = static_cast<int>(slot);
        slots[slot]->retain();  // for the army, which owns a reference to each of its cards
        cards.push_back(slots[slot]);
    }
    army->releaseCardspriteArray();  // after `retain`, because most of its old cards are still in the team
    army->cards = std::move(cards);
}

// Stores the flag. Teams that a challenge room lends use the flag of the player's own team.
void armyflaglayer::storeFlag() {
    auto* game = CGameData::getInstance();
    // Despite their names, `arenaTeamIndex` and `name` contain the city whose flag the team carries.
    if (mode == ArmyMode::Arena) {
        game->arenaTeamIndex = flagId;
    } else if (Army* own = game->myMaster->army) {
        own->name = flagId;
    }
}
