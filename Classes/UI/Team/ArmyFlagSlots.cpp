// Manages the cards on the team screen: shows the team in the slots, and updates the team from the slots.
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/ScreenTools.h"
#include "UI/Team/FlagBonuses.h"
#include "UI/Team/armyflaglayer.h"

// --- Showing a team

// Shows the team, and locks the slots whose cards the challenge room prescribes.
void armyflaglayer::initarmflag() {
    showTeam();
    for (size_t slot = 0; slot < TeamSlots::count; ++slot) {
        if (!isSlotLocked(slot)) continue;
        Node* lock = addLayout(slots.getPanel(), "BTC_jq_0.csb", TeamSlots::lockZ);
        lock->setPosition(slots.placeOf(slot));
    }
}

// Fills the slots with the cards of the army, and updates the levels of the player's own cards.
void armyflaglayer::showTeam() {
    putBack();  // a reply may have arrived while the player is dragging a card
    slots.clear();
    const Army* army = shownArmy();
    if (!army) return;
    const bool areCardsOwn = mode != ArmyMode::Arena && !isTeamFromRoom;
    for (CardSprite* card : army->cards) {
        const auto slot = static_cast<size_t>(card->arrayID);
        if (slot >= TeamSlots::count) continue;
        if (areCardsOwn) {
            const CardData* own = CGameData::getInstance()->myMaster->getMyTargetIndexCardBase(card->id);
            if (own) card->lv = own->lv;
        }
        putIntoSlot(card, slot);
    }
}

void armyflaglayer::putIntoSlot(CardSprite* card, size_t slot) {
    card->setAnchorPoint({0, 0});
    card->changeCardCsb();
    updateValues(card);
    card->createCostSP(/*showsEnergy=*/false);
    slots.put(card, slot);
}

// Updates the cards for a new flag.
void armyflaglayer::showCardValues() {
    for (CardSprite* card : slots.cards()) updateValues(card);
}

// Calculates the values of a card, including the bonus for the flag, and shows them.
void armyflaglayer::updateValues(CardSprite* card) {
    recalculateWithFlag(card, shownArmy(), flagId);
    card->updateCardDataUI();
}

// --- Changing the team

void armyflaglayer::removeCard(size_t slot) {
    if (!slots.cardIn(slot)) return;
    slots.remove(slot);
    storeTeam();
}

// Removes the cards of which the player has released the last copy.
void armyflaglayer::removeCardsWithoutCopy() {
    std::vector<std::string> ownIds = slots.ids();
    for (size_t slot = 0; slot < TeamSlots::count; ++slot) {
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
    for (CardSprite* card : slots.cards()) {
        if (card->id != changed->id || card->lv == changed->lv) continue;
        card->lv = changed->lv;
        updateValues(card);
        card->updateCardLv();
    }
}

// Stores the flag and the cards in the army. If a reply has replaced the army in the meantime, the new army
// takes over the cards on the screen.
void armyflaglayer::storeTeam() {
    storeFlag();
    if (mode == ArmyMode::Arena) CGameData::getInstance()->arenaSelectedCards = slots.ids();
    if (Army* army = shownArmy()) army->setCards(slots.cards());
}
