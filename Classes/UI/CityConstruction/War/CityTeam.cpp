// The screen for the team that defends the player's city. Every change of `ids` or of the flag is followed by
// `UpdateTeamUI`, which creates the cards on the screen again.
#include "UI/CityConstruction/War/CityTeam.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/Collection/Handbook.h"
#include "UI/FlagStrip.h"
#include "UI/ScreenTools.h"
#include "UI/Team/FlagBonuses.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Touch.h"

namespace {

constexpr float longestTapDistance = 10;  // a finger that moves further than this is dragging
constexpr int cardZ = 100, draggedZ = 1000, popupZ = 10000;
constexpr Size flagListSize{1134, 130};
constexpr float flagListX = 100;
constexpr float outsideLeft = -900, outsideRight = 1334, outsideBottom = -108;

// `cityWarInfo` exists while this screen is open, unless the player logs in again.
CityWarAttribute& war() {
    return *CGameData::getInstance()->cityWarInfo;
}

Master* player() {
    return CGameData::getInstance()->myMaster;
}

}  // namespace

CityTeam* CityTeam::create() {
    return make<CityTeam>();
}

bool CityTeam::init() {
    if (!Layer::init()) return false;
    auto* game = CGameData::getInstance();
    game->cityTeamOpen = true;
    war().warMode = WarMode::EditDefence;
    flagCityId = war().watchTeamIndex;  // despite its name, the city of the saved flag
    std::copy_n(war().watchTeam.begin(), std::min(slotCount, war().watchTeam.size()), ids.begin());

    Node* root = addLayout(this, "chengzhanjunqi.csb");
    Node* bar = addLayout(find(root, "ProjectNode_3"), "BianDui_Up.csb");
    dropTopBar(bar, {0, 0});
    keepSize(bindClick(bar, "bnt_FH", [this](Ref*) { exitLayer({this, &CityTeam::leaveUI}); }));
    addSlots(find(root, "ProjectNode_4"));
    addSide(find(root, "ProjectNode_1"));
    addFlags(find(root, "ProjectNode_2"));
    UpdateTeamUI();
    listenToTouches();
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &CityTeam::SaveTeamCallback, "citywarnewteamchange");
    center->addObserver(this, &CityTeam::copiesSpent, "afterdesupdatearm");
    return true;
}

void CityTeam::onExit() {
    UIBaseLayer::onExit();
    auto* game = CGameData::getInstance();
    game->cityTeamOpen = false;
    if (game->cityWarInfo && war().warMode == WarMode::EditDefence) war().warMode = WarMode::Attack;
}

// --- The panels

void CityTeam::addSlots(Node* place) {
    Node* left = addLayout(place, "BianDui_Left.csb");
    leftShow(left, {outsideLeft, left->getPositionY()}, left->getPosition());
    for (size_t slot = 0; slot < slotCount; ++slot) {
        slots[slot] = {.frame = find(left, format("Image_ZW%d", slot + 1)),
                       .cardHolder = find(left, format("ProjectNode_%d", slot + 1)),
                       .card = {}};
    }
}

void CityTeam::addSide(Node* place) {
    auto* game = CGameData::getInstance();
    Node* right = addLayout(place, "BianDui_Right.csb");
    rightShow(right, {outsideRight, right->getPositionY()}, right->getPosition());
    setText(right, "Text_QD", textOf("key536"));  // "Save team"
    setPicture(right, "Image_TT", format("tuteng_%s.png", game->capitalCity));
    setText(right, "Text_CSMC", game->getTargetNameCurentCityData(game->capitalCity));
    bindClick(right, "btn_KSZD", [this](Ref*) { save(); });
}

void CityTeam::addFlags(Node* place) {
    Node* bar = addLayout(place, "BianDui_Down.csb");
    downShow(bar, {0, outsideBottom}, {0, 0}, true);
    auto* strip = FlagStrip::create(bar, flagListSize, flagCityId, [this](const std::string& cityId) {
        flagCityId = cityId;
        flags->confirm(cityId);
        UpdateTeamUI();
    });
    strip->setPosition(flagListX, 0);
    flags = strip;
    bar->addChild(strip);
}

// --- The team

// The player has released copies of a card, or used them up for a level. The team may have lost this card.
void CityTeam::copiesSpent(Ref*) {
    UpdateTeamUI();
}

// Creates the army and the cards on the screen from `ids`, and removes the old ones. Cards of which the
// player has no copy left also leave the team.
void CityTeam::UpdateTeamUI() {
    dropCardsWithoutCopy();
    for (Slot& slot : slots) {
        if (slot.card) slot.card->removeFromParent();
        slot.card = nullptr;
    }
    player()->cityWarArmy = owned(new Army);
    player()->createArmy({ids.begin(), ids.end()}, player()->cityWarArmy);
    for (CardSprite* card : player()->cityWarArmy->cards) showCard(card);
}

void CityTeam::showCard(CardSprite* card) {
    const auto index = static_cast<size_t>(card->arrayID);
    if (index >= slotCount || !slots[index].cardHolder) return;
    card->setAnchorPoint({0, 0});
    card->changeCardCsb();
    recalculateWithFlag(card, player()->cityWarArmy, flagCityId);
    card->updateCardDataUI();
    card->setPosition(0, 0);
    slots[index].cardHolder->addChild(card, cardZ);
    slots[index].card = card;
}

void CityTeam::dropCardsWithoutCopy() {
    for (size_t slot : player()->slotsWithoutCopy({ids.begin(), ids.end()})) ids[slot].clear();
}

// --- Touches

void CityTeam::listenToTouches() {
    auto* touches = TouchListener::create();
    touches->setSwallowTouches(true);
    touches->onTouchBegan = [this](Touch* touch, Event*) { return touchBegan(touch->getLocation()); };
    touches->onTouchMoved = [this](Touch* touch, Event*) { touchMoved(touch->getLocation()); };
    touches->onTouchEnded = [this](Touch* touch, Event*) { touchEnded(touch->getLocation()); };
    touches->onTouchCancelled = [this](Touch*, Event*) {
        endTouch();
        UpdateTeamUI();
    };
    addListener(touches);
    swallowTouches(this);  // all other touches: outside the slots, or of a second finger
}

std::optional<size_t> CityTeam::slotAt(Vec2 finger) const {
    for (size_t slot = 0; slot < slotCount; ++slot) {
        Node* frame = slots[slot].frame;
        if (frame && frame->getBoundingBox().contains(frame->getParent()->convertToNodeSpace(finger)))
            return slot;
    }
    return std::nullopt;
}

bool CityTeam::touchBegan(Vec2 finger) {
    const auto slot = slotAt(finger);
    if (slotTouch || !slot) return false;
    slotTouch = SlotTouch{.slot = *slot, .start = finger};
    if (Node* holder = slots[*slot].cardHolder) holder->setLocalZOrder(draggedZ);
    return true;
}

void CityTeam::touchMoved(Vec2 finger) {
    if (!slotTouch) return;
    const Vec2 distance = finger - slotTouch->start;
    if (std::abs(distance.x) > longestTapDistance || std::abs(distance.y) > longestTapDistance)
        slotTouch->isDragging = true;
    CardSprite* card = slots[slotTouch->slot].card;
    if (slotTouch->isDragging && card) card->setPosition(distance);
}

// If a card was dragged to another slot, the two slots swap their cards.
void CityTeam::touchEnded(Vec2 finger) {
    const std::optional<SlotTouch> touch = endTouch();
    if (!touch) return;
    if (!touch->isDragging) return openSlot(touch->slot);
    const auto target = slotAt(finger);
    if (target && slots[touch->slot].card) std::swap(ids[touch->slot], ids[*target]);
    UpdateTeamUI();
}

// Returns the touch that has ended, if there was one.
std::optional<CityTeam::SlotTouch> CityTeam::endTouch() {
    const std::optional<SlotTouch> touch = std::exchange(slotTouch, std::nullopt);
    if (!touch) return std::nullopt;
    if (Node* holder = slots[touch->slot].cardHolder) holder->setLocalZOrder(0);
    return touch;
}

void CityTeam::openSlot(size_t slot) {
    playClick();
    openedSlot = slot;
    Node* popup = nullptr;
    if (slots[slot].card) {
        popup = Cardmoreinfolayer::create(leadingNumber(ids[slot]), Cardmoreinfolayer::OfTeam,
                                          {this, &CityTeam::ReduceTeamMember});
    } else {
        popup = Handbook::create(Handbook::CardPicker, {this, &CityTeam::AddTeamMember});
    }
    addChild(popup, popupZ);
}

// Called by the handbook when the player has picked a card for the empty slot.
void CityTeam::AddTeamMember(Ref* picker) {
    const auto* chosen = dynamic_cast<Handbook*>(picker);
    if (!chosen) return;
    ids[openedSlot] = cardIdOf(chosen->getCardId());
    UpdateTeamUI();
}

// Called by the card's pop-up. The argument is the pop-up if the player removes the card from the team, or
// null if only the card has changed, for example its level.
void CityTeam::ReduceTeamMember(Ref* details) {
    if (auto* popup = dynamic_cast<Node*>(details)) {
        popup->removeFromParent();
        ids[openedSlot] = "";
    }
    UpdateTeamUI();
}

// --- Saving and leaving

void CityTeam::save() {
    if (std::ranges::all_of(ids, &std::string::empty))
        return CreateTIPLayer(textOf("key109"));  // "Choose at least one card to defend your city."
    RequestData::getInstance()->send_CityWarNewTeam({ids.begin(), ids.end()}, flagCityId);
}

// The server has saved the team. The player could not change it in the meantime, because requests block
// touches.
void CityTeam::SaveTeamCallback(Ref*) {
    war().watchTeam = {ids.begin(), ids.end()};
    war().watchTeamIndex = flagCityId;
    exitLayer({this, &CityTeam::leaveUI});
}

void CityTeam::leaveUI(Ref*) {
    SceneManager::getInctanse()->RunScece(Stage::CityWar);
}
