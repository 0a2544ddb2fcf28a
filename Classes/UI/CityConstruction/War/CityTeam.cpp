#include "UI/CityConstruction/War/CityTeam.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/Collection/Handbook.h"
#include "UI/FlagStrip.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Button.h"

namespace {

constexpr float longestTapDistance = 10;  // more is a drag
constexpr int cardZ = 100, draggedZ = 1000, popupZ = 10000;
constexpr Size flagListSize{1134, 130};
constexpr float flagListX = 100;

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
    flagCityId = war().watchTeamIndex;
    std::copy_n(war().watchTeam.begin(), std::min(slotCount, war().watchTeam.size()), ids.begin());

    Node* root = addLayout(this, "chengzhanjunqi.csb");
    Node* bar = addLayout(find(root, "ProjectNode_3"), "BianDui_Up.csb");
    topShow(bar, {0, 96}, {0, 0}, true);
    keepSize(bindClick(bar, "bnt_FH", [this](Ref*) { exitLayer({this, &CityTeam::leaveUI}); }));
    addSlots(find(root, "ProjectNode_4"));
    addSide(find(root, "ProjectNode_1"));
    addFlags(find(root, "ProjectNode_2"));
    UpdateTeamUI();

    auto* touches = TouchListener::create();
    touches->setSwallowTouches(true);
    touches->onTouchBegan = [this](Touch* touch, Event*) { return touchBegan(touch->getLocation()); };
    touches->onTouchMoved = [this](Touch* touch, Event*) { touchMoved(touch->getLocation()); };
    touches->onTouchEnded = [this](Touch* touch, Event*) { touchEnded(touch->getLocation()); };
    touches->onTouchCancelled = [this](Touch*, Event*) {
        isTouching = false;
        UpdateTeamUI();
    };
    addListener(touches);
    swallowTouches(this);  // for touches outside the slots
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
    leftShow(left, {-900, left->getPositionY()}, left->getPosition());
    for (size_t slot = 0; slot < slotCount; ++slot) {
        frames[slot] = find(left, format("Image_ZW%d", slot + 1));
        places[slot] = find(left, format("ProjectNode_%d", slot + 1));
    }
}

void CityTeam::addSide(Node* place) {
    auto* game = CGameData::getInstance();
    Node* right = addLayout(place, "BianDui_Right.csb");
    rightShow(right, {1334, right->getPositionY()}, right->getPosition());
    setText(right, "Text_QD", textOf("key536"));
    setPicture(right, "Image_TT", format("tuteng_%s.png", game->capitalCity));
    setText(right, "Text_CSMC", game->getTargetNameCurentCityData(game->capitalCity));
    bindClick(right, "btn_KSZD", [this](Ref*) { save(); });
}

void CityTeam::addFlags(Node* place) {
    Node* bar = addLayout(place, "BianDui_Down.csb");
    downShow(bar, {0, -108}, {0, 0}, true);
    auto* strip = FlagStrip::create(bar, flagListSize, flagCityId, [this](const std::string& cityId) {
        flagCityId = cityId;
        flags->confirm(cityId);
        UpdateTeamUI();
    });
    strip->setPosition(flagListX, 0);
    flags = strip;
    bar->addChild(strip);
}

void CityTeam::copiesSpent(Ref*) {
    UpdateTeamUI();
}

void CityTeam::UpdateTeamUI() {
    for (size_t slot : player()->slotsWithoutCopy({ids.begin(), ids.end()})) ids[slot].clear();
    for (const auto& card : cards) {
        if (card) card->removeFromParent();
    }
    cards = {};
    player()->cityWarArmy = owned(new Army);
    player()->createArmy({ids.begin(), ids.end()}, player()->cityWarArmy);
    for (CardSprite* card : player()->cityWarArmy->cards) {
        const auto slot = static_cast<size_t>(card->arrayID);
        if (slot >= slotCount || !places[slot]) continue;
        card->setAnchorPoint({0, 0});
        card->changeCardCsb();
        strengthen(card);
        card->updateCardDataUI();
        card->setPosition(0, 0);
        places[slot]->addChild(card, cardZ);
        cards[slot] = card;
    }
}

// Adds the bonuses that the flag grants to the cards of its city.
void CityTeam::strengthen(CardSprite* card) {
    auto* game = CGameData::getInstance();
    card->initDatafromLv(game->ISOPenCityArmyBuff());
    if (!game->IsCityConquered(flagCityId)) return;
    auto* skills = SkillManage::getInstance();
    skills->setArmy(player()->cityWarArmy, nullptr);
    card->createArmBBD(flagCityId, true, 0);
    skills->setArmy(nullptr, nullptr);
    skills->SynSkillArray(true);
}

// --- Touches

int CityTeam::slotAt(Vec2 place) const {
    for (size_t slot = 0; slot < slotCount; ++slot) {
        Node* frame = frames[slot];
        if (frame && frame->getBoundingBox().contains(frame->getParent()->convertToNodeSpace(place)))
            return static_cast<int>(slot);
    }
    return -1;
}

bool CityTeam::touchBegan(Vec2 place) {
    if (isTouching) return false;
    const int slot = slotAt(place);
    if (slot < 0) return false;
    pickedSlot = slot;
    isTouching = true;
    isDragging = false;
    touchStart = place;
    if (Node* holder = places[static_cast<size_t>(slot)]) holder->setLocalZOrder(draggedZ);
    return true;
}

void CityTeam::touchMoved(Vec2 place) {
    if (!isTouching) return;
    const Vec2 distance = place - touchStart;
    if (std::abs(distance.x) > longestTapDistance || std::abs(distance.y) > longestTapDistance)
        isDragging = true;
    CardSprite* card = cards[static_cast<size_t>(pickedSlot)];
    if (isDragging && card) card->setPosition(distance);
}

// If a card was dragged to another slot, the two slots swap their cards.
void CityTeam::touchEnded(Vec2 place) {
    if (!isTouching) return;
    isTouching = false;
    const auto from = static_cast<size_t>(pickedSlot);
    if (Node* holder = places[from]) holder->setLocalZOrder(0);
    if (!isDragging) return openSlot();
    const int target = slotAt(place);
    if (target >= 0 && cards[from]) std::swap(ids[from], ids[static_cast<size_t>(target)]);
    UpdateTeamUI();
}

void CityTeam::openSlot() {
    playClick();
    const std::string& id = ids[static_cast<size_t>(pickedSlot)];
    if (cards[static_cast<size_t>(pickedSlot)]) {
        addChild(Cardmoreinfolayer::create(std::atoi(id.c_str()), Cardmoreinfolayer::OfTeam,
                                           {this, &CityTeam::ReduceTeamMember}),
                 popupZ);
    } else {
        addChild(Handbook::create(Handbook::CardPicker, {this, &CityTeam::AddTeamMember}), popupZ);
    }
}

void CityTeam::AddTeamMember(Ref* sender) {
    const auto* chosen = dynamic_cast<Handbook*>(sender);
    if (!chosen || pickedSlot < 0) return;
    ids[static_cast<size_t>(pickedSlot)] = format("%d_card", chosen->getCardId());
    UpdateTeamUI();
}

void CityTeam::ReduceTeamMember(Ref* sender) {
    auto* details = dynamic_cast<Node*>(sender);
    if (details && pickedSlot >= 0) {
        details->removeFromParent();
        ids[static_cast<size_t>(pickedSlot)] = "";
    }
    UpdateTeamUI();
}

// --- Saving and leaving

void CityTeam::save() {
    if (std::ranges::all_of(ids, &std::string::empty)) return CreateTIPLayer(textOf("key109"));
    RequestData::getInstance()->send_CityWarNewTeam({ids.begin(), ids.end()}, flagCityId);
}

void CityTeam::SaveTeamCallback(Ref*) {
    war().watchTeam = {ids.begin(), ids.end()};
    war().watchTeamIndex = flagCityId;
    exitLayer({this, &CityTeam::leaveUI});
}

void CityTeam::leaveUI(Ref*) {
    SceneManager::getInctanse()->RunScece(Stage::CityWar);
}
