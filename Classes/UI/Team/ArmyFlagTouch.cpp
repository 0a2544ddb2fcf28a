// The touches on the slots of the team screen. The player drags a card to another slot, taps on a card to
// open its details, or taps on an empty slot to pick a card for it.
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/Collection/Handbook.h"
#include "UI/Lamp.h"
#include "UI/ScreenTools.h"
#include "UI/Team/armyflaglayer.h"

namespace {

constexpr float dragDistance = 10;  // if the finger moves less than this, the touch is a tap
constexpr Vec2 cardCentre{217, 124};
constexpr int popupZ = 10001;

// The guide to conquest asks the player to drag the card in the first slot to the second slot. While it runs,
// cards cannot be dropped on other slots, and taps on cards do nothing.
constexpr size_t guidedFrom = 0, guidedTo = 1;
constexpr float guidedMaxOffset = 20;  // how far the finger may stray from the line between these slots
bool isConquestGuided() {
    return isGuideEnabled("conquer");
}
bool guideAllowsDrag(size_t from, float verticalOffset) {
    return !isConquestGuided() || (from == guidedFrom && std::abs(verticalOffset) <= guidedMaxOffset);
}
bool guideAllowsDrop(size_t to) {
    return !isConquestGuided() || to == guidedTo;
}

}  // namespace

// --- Dragging

bool armyflaglayer::touchBegan(Vec2 finger) {
    if (lamp) lamp->touch(finger);  // the lamp reacts to every touch, wherever it is
    if (ignoresTaps()) return false;
    const bool isCardMoving = std::ranges::any_of(slots.cards(), &CardSprite::isBusy);
    const std::optional<size_t> slot = slots.slotAt(finger);
    if (isCardMoving || !slot) return false;
    CardSprite* card = slots.cardIn(*slot);
    if (card) card->setLocalZOrder(TeamSlots::draggedCardZ);
    slotTouch = SlotTouch{.start = finger, .slot = *slot, .card = card};
    return true;
}

void armyflaglayer::touchMoved(Vec2 finger) {
    if (!slotTouch) return;
    auto& [start, slot, card, isDrag] = *slotTouch;
    const Vec2 distance = finger - start;
    if (std::abs(distance.x) > dragDistance || std::abs(distance.y) > dragDistance) isDrag = true;
    if (!isDrag || !card || isSlotLocked(slot)) return;
    const Vec2 target = slots.getPanel()->convertToNodeSpace(finger) - cardCentre;
    if (guideAllowsDrag(slot, target.y - slots.placeOf(slot).y)) card->setPosition(target);
}

void armyflaglayer::touchEnded(Vec2 finger) {
    if (!slotTouch) return;
    const size_t slot = slotTouch->slot;
    CardSprite* card = slotTouch->card;
    if (!card) {
        // An empty slot has nothing to drag, so this is a tap even if the finger has moved.
        const bool isStillEmpty = !slots.cardIn(slot);  // a reply can change the team during a touch
        if (mode != ArmyMode::Arena && isStillEmpty) openPicker(slot);
    } else if (slotTouch->isDrag) {
        dropCard(finger);
    } else if (!isConquestGuided()) {
        openCard(card, slot);
    }
    putBack();
}

// Swaps the dragged card with the content of the slot under the finger.
void armyflaglayer::dropCard(Vec2 finger) {
    const size_t from = slotTouch->slot, to = slots.slotAt(finger).value_or(from);
    const bool isStillInSlot = slots.cardIn(from) == slotTouch->card;
    const bool isAllowed = !isSlotLocked(from) && !isSlotLocked(to) && guideAllowsDrop(to);
    if (to == from || !isStillInSlot || !isAllowed) return;
    if (isConquestGuided()) continueGuide("conquer");
    slots.swap(from, to);
    storeTeam();
}

// Ends the touch and moves the dragged card to its slot, which `dropCard` may have changed.
void armyflaglayer::putBack() {
    CardSprite* card = slotTouch ? slotTouch->card.get() : nullptr;
    slotTouch.reset();
    if (card) slots.moveHome(card);
}

// --- A tap on a card: its details, in which the player can remove the card from the team

int armyflaglayer::detailsMode(size_t slot) const {
    if (isSlotLocked(slot)) return Cardmoreinfolayer::OfEvent;
    const bool isFixed = mode == ArmyMode::Arena || (isTeamFromRoom && slot == 0);
    return isFixed ? Cardmoreinfolayer::OfArena : Cardmoreinfolayer::OfTeam;
}

void armyflaglayer::openCard(CardSprite* card, size_t slot) {
    playClick();
    openedSlot = slot;
    const bool isLent = isSlotLocked(slot);
    auto* details = Cardmoreinfolayer::create(std::atoi(card->id.c_str()), detailsMode(slot),
                                              {this, &armyflaglayer::DownArmflag});
    if (isLent) details->showLent(card);
    details->ADDUITarget({static_cast<UIBaseLayer*>(this), &UIBaseLayer::backEnter});
    details->setShowDesc(!isLent);
    addChild(details, popupZ);
}

// Called by the pop-up of a card. Removes the card from the team, unless `sender` is null.
void armyflaglayer::DownArmflag(Ref* sender) {
    auto* details = dynamic_cast<Node*>(sender);
    if (!details) return;  // only the card's values have changed
    details->removeFromParent();
    removeCard(openedSlot);
}

// --- A tap on an empty slot: the handbook, in which the player picks a card

void armyflaglayer::openPicker(size_t slot) {
    playClick();
    openedSlot = slot;
    if (isConquestGuided()) continueGuide("conquer");
    storeTeam();
    auto* picker = Handbook::create(Handbook::CardPicker, {this, &armyflaglayer::UpArmflag});
    picker->askForTeam([this] {
        storeTeam();  // a reply may have replaced the army since the handbook opened
        return shownArmy();
    });
    picker->ADDUITarget({static_cast<UIBaseLayer*>(this), &UIBaseLayer::backEnter});
    addChild(picker, popupZ);
}

void armyflaglayer::UpArmflag(Ref* sender) {
    auto* picker = dynamic_cast<Handbook*>(sender);
    if (!picker || !shownArmy() || slots.cardIn(openedSlot)) return;
    const std::string id = cardIdOf(picker->getCardId());
    CardSprite* card = CardSprite::create(id, /*isOwnSide=*/true);
    if (!card) return;
    if (const CardData* own = CGameData::getInstance()->myMaster->getMyTargetIndexCardBase(id)) {
        card->setCardBase(own);
    }
    putIntoSlot(card, openedSlot);
    storeTeam();
    playSound("common_card_play.mp3");
    playSound(card->join_voice + ".mp3");
}
