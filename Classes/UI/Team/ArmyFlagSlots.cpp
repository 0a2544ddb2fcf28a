// Cards in their slots, and the finger that moves them.
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/AudioManager.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/Collection/Handbook.h"
#include "UI/Lamp.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "UI/Team/armyflaglayer.h"
#include "engine/base/Format.h"

namespace {

constexpr float tapSize = 10;  // a finger that goes farther drags
constexpr Vec2 cardCentre{217, 124};
constexpr int held = 100, atRest = 0, lockZ = 101, popupZ = 10001;
constexpr float guidedHeight = 20;

bool isConquestGuided() {
    return isGuideRunning("conquer");
}

void goOnWithGuide() {
    MaskLayer::getInstance()->MaskCallbackTarget();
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

// The picked cards, at the level that the arena gives them. One that the tables do not know leaves its slot
// empty, but is still sent.
void armyflaglayer::getPvpArenaArm() {
    auto* game = CGameData::getInstance();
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
    putBack();
    for (auto& card : slots) {
        if (card) card->removeFromParent();
        card = nullptr;
    }
    const std::vector<CardSprite*> cards = team() ? team()->cards : std::vector<CardSprite*>();
    for (size_t i = 0; i < cards.size(); ++i) {
        const size_t slot = cards.size() == slotCount ? i : static_cast<size_t>(cards[i]->arrayID);
        if (slot >= slotCount) continue;
        slots[slot] = cards[i];
        if (mode != ArmyMode::Arena && !isSpecialTeam) {
            const CardData* own = CGameData::getInstance()->myMaster->getMyTargetIndexCardBase(cards[i]->id);
            if (own) cards[i]->lv = own->lv;
        }
        place(cards[i], slot);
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
    card->createCostSP(false);
    card->arrayID = static_cast<int>(slot);
    card->setPosition(places[slot]);
    card->setLocalZOrder(atRest);
    if (!card->getParent()) slotPanel->addChild(card);
}

// What the flag gives to the cards of its city.
void armyflaglayer::refreshForFlag(CardSprite* card) {
    auto* game = CGameData::getInstance();
    card->initDatafromLv(game->ISOPenCityArmyBuff());
    if (!game->IsCityConquered(flagId)) return;
    auto* skills = SkillManage::getInstance();
    skills->setArmy(team(), nullptr);
    card->createArmBBD(flagId, true, 0);
    skills->setArmy(nullptr, nullptr);  // any reply can replace that army
    skills->SynSkillArray(true);
}

std::vector<std::string> armyflaglayer::slotIds() const {
    std::vector<std::string> ids;
    for (size_t slot = 0; slot < slotCount; ++slot) {
        ids.push_back(slots[slot] ? slots[slot]->id : unknownCards[slot]);
    }
    return ids;
}

// A reply may have brought another army since, which has cards of its own: it gets these in their place.
void armyflaglayer::commitSlots() {
    commitFlag();
    if (mode == ArmyMode::Arena) CGameData::getInstance()->arenaSelectedCards = slotIds();
    Army* army = team();
    if (!army) return;
    std::vector<CardSprite*> inOrder;
    for (size_t slot = 0; slot < slotCount; ++slot) {
        if (!slots[slot]) continue;
        slots[slot]->arrayID = static_cast<int>(slot);
        slots[slot]->retain();  // the army's own reference
        inOrder.push_back(slots[slot]);
    }
    army->releaseCardspriteArray();
    army->cards = std::move(inOrder);
}

// Under which the team fights, also one that a room lends.
void armyflaglayer::commitFlag() {
    auto* game = CGameData::getInstance();
    if (mode == ArmyMode::Arena) {
        game->arenaTeamIndex = flagId;
    } else if (Army* own = game->myMaster->army) {
        own->name = flagId;
    }
}

// --- The finger

int armyflaglayer::slotAt(Vec2 place) const {
    for (size_t slot = 0; slot < slotCount; ++slot) {
        Node* frame = frames[slot];
        if (!frame) continue;
        if (frame->getBoundingBox().contains(frame->getParent()->convertToNodeSpace(place))) {
            return static_cast<int>(slot);
        }
    }
    return -1;
}

bool armyflaglayer::touchBegan(Vec2 place) {
    if (lamp) lamp->touch(place);
    if (isAsking || isTracking) return false;
    for (const auto& card : slots) {
        if (card && card->isBusy()) return false;
    }
    const int slot = slotAt(place);
    if (slot < 0) return false;
    isTracking = true;
    isDragging = false;
    touchStart = place;
    pickedSlot = slot;
    pickedCard = slots[static_cast<size_t>(slot)];
    if (pickedCard) pickedCard->setLocalZOrder(held);
    return true;
}

void armyflaglayer::touchMoved(Vec2 place) {
    const Vec2 way = place - touchStart;
    if (std::abs(way.x) > tapSize || std::abs(way.y) > tapSize) isDragging = true;
    if (!isTracking || !isDragging || !pickedCard || isSlotLocked(static_cast<size_t>(pickedSlot))) return;
    const Vec2 target = slotPanel->convertToNodeSpace(place) - cardCentre;
    // The guide asks for one move: from the first slot to the second.
    const bool isOnWay = pickedSlot == 0 && std::abs(places[0].y - target.y) <= guidedHeight;
    if (!isConquestGuided() || isOnWay) pickedCard->setPosition(target);
}

void armyflaglayer::touchEnded(Vec2 place) {
    if (!isTracking) return;
    const bool wasCard = pickedCard;
    if (isDragging && wasCard) {
        dropCard(place);
    } else if (!isDragging && wasCard) {
        if (!isConquestGuided()) openCard();
    } else if (!wasCard && mode != ArmyMode::Arena && !slots[static_cast<size_t>(pickedSlot)]) {
        openPicker();
    }
    putBack();
}

// Whatever was held stands in its slot again.
void armyflaglayer::putBack() {
    if (pickedCard) {
        const auto slot = std::ranges::find(slots, pickedCard.get(), &WeakPtr<CardSprite>::get);
        if (slot != slots.end()) pickedCard->setPosition(places[static_cast<size_t>(slot - slots.begin())]);
        pickedCard->setLocalZOrder(atRest);
    }
    pickedCard = nullptr;
    isTracking = isDragging = false;
}

void armyflaglayer::dropCard(Vec2 place) {
    const int target = slotAt(place);
    const auto from = static_cast<size_t>(pickedSlot);
    if (target < 0 || target == pickedSlot || slots[from].get() != pickedCard.get()) return;
    const auto to = static_cast<size_t>(target);
    if (isSlotLocked(from) || isSlotLocked(to)) return;
    if (isConquestGuided()) {
        if (target != 1) return;
        goOnWithGuide();
    }
    std::swap(slots[from], slots[to]);
    std::swap(unknownCards[from], unknownCards[to]);
    if (slots[from]) slots[from]->setPosition(places[from]);
    showHints();
    commitSlots();
}

void armyflaglayer::openCard() {
    playClick();
    const auto slot = static_cast<size_t>(pickedSlot);
    const bool isFirstOfRoom = isSpecialTeam && slot == 0, isLocked = isSlotLocked(slot);
    const int kind = isLocked                                   ? Cardmoreinfolayer::OfEvent
                     : mode == ArmyMode::Arena || isFirstOfRoom ? Cardmoreinfolayer::OfArena
                                                                : Cardmoreinfolayer::OfTeam;
    auto* details = Cardmoreinfolayer::create(std::atoi(pickedCard->id.c_str()), kind,
                                              {this, &armyflaglayer::DownArmflag});
    if (isLocked) details->showLent(pickedCard.get());
    details->ADDUITarget({static_cast<UIBaseLayer*>(this), &UIBaseLayer::backEnter});
    details->setShowDesc(!isLocked);
    addChild(details, popupZ);
}

void armyflaglayer::openPicker() {
    playClick();
    if (isConquestGuided()) goOnWithGuide();
    commitSlots();
    auto* picker = Handbook::create(1, {this, &armyflaglayer::UpArmflag});
    picker->askForTeam([this] {  // a reply can have brought the saved one back
        commitSlots();
        return team();
    });
    picker->ADDUITarget({static_cast<UIBaseLayer*>(this), &UIBaseLayer::backEnter});
    addChild(picker, popupZ);
}

// --- What the card's screen and the picker have decided

void armyflaglayer::DownArmflag(Ref* sender) {
    auto* details = dynamic_cast<Node*>(sender);
    if (!details) return;  // only its values have changed
    details->removeFromParent();
    removeCard(static_cast<size_t>(std::max(pickedSlot, 0)));
}

void armyflaglayer::removeCard(size_t slot) {
    CardSprite* card = slots[slot];
    slots[slot] = nullptr;
    showHints();
    if (!card) return;
    card->removeFromParent();
    commitSlots();
}

void armyflaglayer::UpArmflag(Ref* sender) {
    auto* picker = dynamic_cast<Handbook*>(sender);
    const auto slot = static_cast<size_t>(std::max(pickedSlot, 0));
    if (!picker || !team() || slots[slot]) return;
    const std::string id = format("%d_card", picker->getCardId());
    CardSprite* card = CardSprite::create(id, true);
    if (!card) return;
    if (const CardData* own = CGameData::getInstance()->myMaster->getMyTargetIndexCardBase(id)) {
        card->setCardBase(own);
    }
    slots[slot] = card;
    place(card, slot);
    showHints();
    commitSlots();
    AudioManager::getInstance()->PlaySound("common_card_play.mp3", false);
    AudioManager::getInstance()->PlaySound(card->join_voice + ".mp3", false);
}

// Its owner has raised it, or given copies away: of this card, or of all.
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
