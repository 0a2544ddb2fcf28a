// The main screen of the city war: what its buttons do. Most of them first slide the panels out (`exitLayer`)
// and then open a pop-up or another screen. CityWarPanels.cpp creates the panels.
#include "UI/CityConstruction/War/CityWar.h"

#include "CoreFight/Cards/Army.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "Tools/ParseEncryption.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/CityConstruction/War/CityDefeneLog.h"
#include "UI/CityConstruction/War/CitySearch.h"
#include "UI/CityConstruction/War/CityTeam.h"
#include "UI/CityConstruction/War/CityWarShop.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"

namespace {

constexpr int popupZ = 1000;

// Call this when the button at which the guide's hand points is about to disappear.
void hideGuidesHand() {
    if (isCurrentGuide("invade")) MaskLayer::getInstance()->DetachClickHand();
}

// Starts the next step of the guide. Call this when the player has done what the guide asked for.
void continueWarGuide() {
    if (isCurrentGuide("invade")) MaskLayer::getInstance()->MaskCallbackTarget();
}

}  // namespace

CityWar* CityWar::create() {
    return make<CityWar>();
}

bool CityWar::init() {
    if (!Layer::init() || !CGameData::getInstance()->cityWarInfo) return false;
    constexpr bool isPvr = true;  // the format of the pictures
    ParseEncryption::getInstance()->ParseIMG("chengzhan1", isPvr);
    swallowTouches(this);
    content = Node::create();
    addChild(content);
    makeDefenceArmy();
    initWarUI();
    schedule(&CityWar::showTimes, 1);
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &CityWar::DefendLogUI, "cityWardefendhistorylog");
    center->addObserver(this, &CityWar::refused, "cmd_connecterrornotback");
    return true;
}

const CityWarAttribute& CityWar::war() {
    return *CGameData::getInstance()->cityWarInfo;
}

bool CityWar::hasOpponent() {
    return secondsUntil(war().opponent.expireTime) > 0;
}

// Creates the army that tells the collection and the card pop-up which cards defend the city.
void CityWar::makeDefenceArmy() {
    Master* player = CGameData::getInstance()->myMaster;
    player->cityWarArmy = owned(new Army);
    player->createArmy(war().watchTeam, player->cityWarArmy);
}

void CityWar::AcceptGuider(FunctionGuide* guider) {
    if (guider) guider->Init(this);
}

// --- Leaving

void CityWar::LeaveLayer(Ref*) {
    if (isCurrentGuide("invade")) SceneManager::getInctanse()->endThisNewBieGuide();
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}

void CityWar::openPopup(Node* opened, State nextState) {
    hideGuidesHand();
    state = nextState;
    popup = opened;
    addChild(opened, popupZ);
}

void CityWar::GoToTeamLayer(Ref*) {
    openPopup(CityTeam::create());
}

void CityWar::GoToShopLayer(Ref*) {
    openPopup(CityWarShop::create());
}

void CityWar::GoToLogLayer(Ref*) {
    hideGuidesHand();
    state = State::AwaitsLog;
    RequestData::getInstance()->send_DefendLogInfo();
}

void CityWar::DefendLogUI(Ref*) {
    if (!popup) openPopup(CityDefeneLog::create());
}

void CityWar::GoToFight(Ref*) {
    // `showTimes` would bring the panels back if the opponent's time ran out now.
    unschedule(&CityWar::showTimes);
    hideGuidesHand();
    continueWarGuide();
    auto* game = CGameData::getInstance();
    game->fightType = FightType::CityWar;
    game->cityWarInfo->warMode = WarMode::Attack;
    openTeamScreen();
}

// --- Searching

void CityWar::search() {
    if (m_isExiting) return;
    auto* game = CGameData::getInstance();
    if (game->myMaster->coin < war().refreshCoin) {
        // The guide's mask must not keep the player here, because they have to earn gold first.
        if (isCurrentGuide("invade")) MaskLayer::getInstance()->DetachMaskLayer();
        return CreateTIPLayer(format(textOf("key72"), game->myMaster->coin));  // "You have %d gold. This ..."
    }
    hideGuidesHand();
    const bool isFirstSearch = !opponentPanel;  // the guide asks for "Search", not for "Search again"
    if (isFirstSearch) continueWarGuide();
    exitLayer({this, &CityWar::SerachOppentUI});
}

void CityWar::SerachOppentUI(Ref*) {
    openPopup(CitySearch::create(), State::SearchesOpponent);
}

// If the server has refused to send an opponent or the log, closes the search and shows the panels again.
void CityWar::refused(Ref*) {
    const bool isOwnRequest = state == State::AwaitsLog || state == State::SearchesOpponent;
    if (!isOwnRequest) return;  // another pop-up has sent the request, and stays open
    if (popup) popup->removeFromParent();
    initWarUI();
}
