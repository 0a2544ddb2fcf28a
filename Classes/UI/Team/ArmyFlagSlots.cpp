// The slots of the team screen, and the finger that moves cards between them.
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/Collection/Handbook.h"
#include "UI/Lamp.h"
#include "UI/ScreenTools.h"
#include "UI/Team/armyflaglayer.h"
#include "engine/base/Format.h"

namespace {

constexpr float dragDistance = 10;  // if a finger moves less than this, it taps
constexpr Vec2 cardCentre{217, 124};
constexpr int cardZ = 0, draggedCardZ = 100, lockZ = 101, popupZ = 10001;
constexpr float guidedMaxOffset = 20;  // the guide only allows a horizontal move; it may be this inexact

bool isConquestGuided() {
    return isGuideRunning("conquer");
}

}  // namespace

// --- Showing a team

void armyflaglayer::initarmflag() {
    showTeam();
    for (size_t slot = 0; slot < slotCount; ++slot) {
        if (!isSlotLocked(slot)) continue;
        Node* lock = addLayout(slotPanel, "BTC_jq_0.csb", lockZ);
        lock->setPosition(places[slot]);
    }
}

// Builds the team from the cards that the player has drafted in the arena. The arena sets their level.
void armyflaglayer::getPvpArenaArm() {
    auto* game = CGameData::getInstance();
    // `slotIds` uses these ids only for slots without a card.
    for (size_t i = 0; i < std::min(slotCount, game->arenaSelectedCards.size()); ++i) {
        unknownCards[i] = game->arenaSelectedCards[i];
    }
    if (!game->myMaster->arenaArmy) game->myMaster->arenaArmy = owned(new Army);
    game->myMaster->createArenaArmy(game->arenaSelectedCards, team());
    for (CardSprite* card : team()->cards) {
        card->lv = game->arenaCardLv;
        card->favor = game->arenaCardFavor;
    }
    showTeam();
}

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
        if (mode != ArmyMode::Arena && !isSpecialTeam) {
            const CardData* own = CGameData::getInstance()->myMaster->getMyTargetIndexCardBase(card->id);
            if (own) card->lv = own->lv;
        }
        place(card, slot);
    }
    showHints();
}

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
    constexpr bool showsEnergy = false;
    card->createCostSP(showsEnergy);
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
    // The flag's bonuses are skills, which need an army. They must not keep a pointer to it, because the next
    // reply may replace this army.
    auto* skills = SkillManage::getInstance();
    skills->setArmy(team(), nullptr);
    constexpr bool isPlayersCity = true;
    constexpr int levelOfOthers = 0;  // not used for a city of the player
    card->createArmBBD(flagId, isPlayersCity, levelOfOthers);
    skills->setArmy(nullptr, nullptr);
    constexpr bool withTable = true;
    skills->SynSkillArray(withTable);
}

std::vector<std::string> armyflaglayer::slotIds() const {
    std::vector<std::string> ids;
    for (size_t slot = 0; slot < slotCount; ++slot) {
        ids.push_back(slots[slot] ? slots[slot]->id : unknownCards[slot]);
    }
    return ids;
}

// Copies the slots into the cards and the army. If a reply has replaced the army since the last call, the
// slots still hold cards of the old army, so they first get the new army's copies.
void armyflaglayer::commitSlots() {
    commitFlag();
    if (mode == ArmyMode::Arena) CGameData::getInstance()->arenaSelectedCards = slotIds();
    Army* army = team();
    if (!army) return;
    std::vector<CardSprite*> inOrder;
    for (size_t slot = 0; slot < slotCount; ++slot) {
        if (!slots[slot]) continue;
        slots[slot]->arrayID = static_cast<int>(slot);
        slots[slot]->retain();  // for the army, which owns its cards
        inOrder.push_back(slots[slot]);
    }
    army->releaseCardspriteArray();  // after the loop, because it releases most of the same cards
    army->cards = std::move(inOrder);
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

// --- The finger

std::optional<size_t> armyflaglayer::slotAt(Vec2 place) const {
    for (size_t slot = 0; slot < slotCount; ++slot) {
        Node* frame = frames[slot];
        if (!frame) continue;
        if (frame->getBoundingBox().contains(frame->getParent()->convertToNodeSpace(place))) return slot;
    }
    return {};
}

bool armyflaglayer::touchBegan(Vec2 place) {
    if (lamp) lamp->touch(place);
    if (isRequesting || isTracking) return false;
    for (const auto& card : slots) {
        if (card && card->isBusy()) return false;
    }
    const std::optional<size_t> slot = slotAt(place);
    if (!slot) return false;
    isTracking = true;
    isDragging = false;
    touchStart = place;
    pickedSlot = *slot;
    pickedCard = slots[pickedSlot];
    if (pickedCard) pickedCard->setLocalZOrder(draggedCardZ);
    return true;
}

void armyflaglayer::touchMoved(Vec2 place) {
    const Vec2 distance = place - touchStart;
    if (std::abs(distance.x) > dragDistance || std::abs(distance.y) > dragDistance) isDragging = true;
    if (!isTracking || !isDragging || !pickedCard || isSlotLocked(pickedSlot)) return;
    const Vec2 target = slotPanel->convertToNodeSpace(place) - cardCentre;
    // The guide asks the player to move a card from the first slot to the second, and allows nothing else.
    const bool isGuidedMove = pickedSlot == 0 && std::abs(places[0].y - target.y) <= guidedMaxOffset;
    if (!isConquestGuided() || isGuidedMove) pickedCard->setPosition(target);
}

void armyflaglayer::touchEnded(Vec2 place) {
    if (!isTracking) return;
    if (!pickedCard) {
        // In an empty slot, there is nothing to drag, so a finger that has moved taps, too.
        if (mode != ArmyMode::Arena && !slots[pickedSlot]) openPicker();
    } else if (isDragging) {
        dropCard(place);
    } else if (!isConquestGuided()) {
        openCard();
    }
    putBack();
}

// Ends the touch and returns the card to its slot.
void armyflaglayer::putBack() {
    if (pickedCard) {
        const auto slot = std::ranges::find(slots, pickedCard.get(), &WeakPtr<CardSprite>::get);
        if (slot != slots.end()) pickedCard->setPosition(places[static_cast<size_t>(slot - slots.begin())]);
        pickedCard->setLocalZOrder(cardZ);
    }
    pickedCard = nullptr;
    isTracking = isDragging = false;
}

void armyflaglayer::dropCard(Vec2 place) {
    const std::optional<size_t> target = slotAt(place);
    const size_t from = pickedSlot, to = target.value_or(from);
    if (to == from || slots[from].get() != pickedCard.get()) return;
    if (isSlotLocked(from) || isSlotLocked(to)) return;
    if (isConquestGuided()) {
        if (to != 1) return;
        tellGuide("conquer");
    }
    std::swap(slots[from], slots[to]);
    std::swap(unknownCards[from], unknownCards[to]);
    if (slots[from]) slots[from]->setPosition(places[from]);  // `putBack` moves the dragged card
    showHints();
    commitSlots();
}

void armyflaglayer::openCard() {
    playClick();
    const bool isLocked = isSlotLocked(pickedSlot);
    const bool isFixed = mode == ArmyMode::Arena || (isSpecialTeam && pickedSlot == 0);
    const int detailsMode = isLocked  ? Cardmoreinfolayer::OfEvent
                            : isFixed ? Cardmoreinfolayer::OfArena
                                      : Cardmoreinfolayer::OfTeam;
    auto* details = Cardmoreinfolayer::create(std::atoi(pickedCard->id.c_str()), detailsMode,
                                              {this, &armyflaglayer::DownArmflag});
    if (isLocked) details->showLent(pickedCard.get());
    details->ADDUITarget({static_cast<UIBaseLayer*>(this), &UIBaseLayer::backEnter});
    details->setShowDesc(!isLocked);
    addChild(details, popupZ);
}

void armyflaglayer::openPicker() {
    playClick();
    if (isConquestGuided()) tellGuide("conquer");
    commitSlots();
    auto* picker = Handbook::create(Handbook::CardPicker, {this, &armyflaglayer::UpArmflag});
    picker->askForTeam([this] {  // a reply may have replaced the team with the saved one
        commitSlots();
        return team();
    });
    picker->ADDUITarget({static_cast<UIBaseLayer*>(this), &UIBaseLayer::backEnter});
    addChild(picker, popupZ);
}

// --- Results of the card's details and of the picker

// Called by the card's pop-up. The argument is the pop-up if the player removes the card from the team.
void armyflaglayer::DownArmflag(Ref* sender) {
    auto* details = dynamic_cast<Node*>(sender);
    if (!details) return;  // the card stays in the team; only its values have changed
    details->removeFromParent();
    removeCard(pickedSlot);
}

void armyflaglayer::removeCard(size_t slot) {
    CardSprite* card = slots[slot];
    slots[slot] = nullptr;
    showHints();
    if (!card) return;
    card->removeFromParent();
    commitSlots();
}

// Called by the handbook when the player has picked a card for the empty slot.
void armyflaglayer::UpArmflag(Ref* sender) {
    auto* picker = dynamic_cast<Handbook*>(sender);
    if (!picker || !team() || slots[pickedSlot]) return;
    const std::string id = cardIdOf(picker->getCardId());
    constexpr bool isOwnSide = true;
    CardSprite* card = CardSprite::create(id, isOwnSide);
    if (!card) return;
    if (const CardData* own = CGameData::getInstance()->myMaster->getMyTargetIndexCardBase(id)) {
        card->setCardBase(own);
    }
    slots[pickedSlot] = card;
    place(card, pickedSlot);
    showHints();
    commitSlots();
    playSound("common_card_play.mp3");
    playSound(card->join_voice + ".mp3");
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
