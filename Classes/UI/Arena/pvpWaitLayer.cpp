#include "UI/Arena/pvpWaitLayer.h"

#include <utility>

#include "NetWork/HelperPVP.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "Tools/AudioManager.h"
#include "UI/HelpUILayer/ExplainLayer.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"
#include "engine/io/KeyValueStore.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Widget.h"

namespace {

constexpr int rulesZ = 100000, arenaRules = 0, ladderRules = 1;
constexpr const char* rulesSeen = "pvpSM";
constexpr Vec2 fromTheRight{1334, 0}, middle{0.5f, 0.5f};
constexpr float panelWidth = 525, nameWidth = 310;

// Seconds
constexpr float untilBattle = 2, untilReturn = 0.5f;
constexpr int untilComputerIfAlone = 4;  // long enough to look like a search
constexpr int untilEmptyMessage = 60;    // in the Elite Arena, where the computer never replaces a player
constexpr int connectionTimeout = 15;

bool hasConnected() {
    return HelperPVP::getInstance()->m_state != HelperPVP::Idle;
}

std::string portrait(int picture) {
    return portraitOfPlayer("zhujue_0%d_1.png", picture);
}

}  // namespace

pvpWaitLayer* pvpWaitLayer::create() {
    return make<pvpWaitLayer>();
}

bool pvpWaitLayer::init() {
    if (!Layer::init()) return false;
    AudioManager::getInstance()->PlayBackgroundMusic("bgm_find_opponent.mp3");
    const int average = isAlone ? untilComputerIfAlone : CGameData::getInstance()->pvpBotWaitSeconds;
    m_botWaitTime = average + static_cast<int>(Random::arc4random() & 3) - 2;
    initCsbAndReqData();
    swallowTouches(this);
    schedule(&pvpWaitLayer::updataWaitTime, 1);
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &pvpWaitLayer::readyToFight, "cmd_pvpreadytofight");
    center->addObserver(this, &pvpWaitLayer::waitStop, "cmd_pvpWaitStop");
    center->addObserver(this, &pvpWaitLayer::readyFightHideBack, "cmd_pvpreadyfighthideback");
    center->addObserver(this, &pvpWaitLayer::searchGoesOn, "cmd_pvpsearchgoeson");
    center->addObserver(this, &pvpWaitLayer::refused, "cmd_connecterrornotback");
    return true;
}

void pvpWaitLayer::onExit() {
    UIBaseLayer::onExit();
    unschedule(&pvpWaitLayer::updataWaitTime);
    if (m_isReady) return;
    HelperPVP::getInstance()->close(true);  // otherwise the server could match another player with this one
    auto* game = CGameData::getInstance();
    game->isRealPvp = game->isPvpAiFight = game->pvpWaiting = false;
}

void pvpWaitLayer::initCsbAndReqData() {
    beginSearch();
    addGround();
    addPlayers();
    addBar();
}

void pvpWaitLayer::beginSearch() {
    RequestData::getInstance()->keepForResult();
    auto* game = CGameData::getInstance();
    game->pvpEndReceived = false;
    game->pvpWaiting = game->isRealPvp = true;
    HelperPVP::getInstance()->connect();
}

// --- Drawing

void pvpWaitLayer::addGround() {
    ground = bgActNodeCreate("pipei.csb", true);
    addChild(ground);
    if (Node* ring = find(ground, "Image_PPQ")) {
        ring->runAction(forever(sequence(turnBy(1, 180), turnBy(1, 180))));
    }
    m_timeText = setText(ground, "Text_SJ", "00:00");
    setText(ground, "Text_TT", textOf(CGameData::getInstance()->arenaSubMode != 0 ? "key789" : "key788"));
    setText(ground, "Text_PPZ", textOf("key790"));
    ownPlace = find(ground, "FileNode_2");
    m_enemyAnchor = find(ground, "FileNode_3");
}

Node* pvpWaitLayer::addPlayerPanel(const char* file, const Master* player, Vec2 place) {
    Node* panel = addLayout(this, file);
    panel->setPosition(place);
    setText(panel, "sp_LVM", textOf("key705"));
    setText(panel, "fnt_LV", std::to_string(player->lv));
    fitText(setText(panel, "Text_ZJMC", player->name), nameWidth);
    setPicture(panel, "Image_XX", portrait(player->picture));
    return panel;
}

// Until an opponent has been found, their panel shows a black portrait.
void pvpWaitLayer::addPlayers() {
    const Master* player = CGameData::getInstance()->myMaster;
    const Vec2 own = ownPlace ? ownPlace->getPosition() : Vec2();
    const Vec2 outside = own - Vec2(panelWidth, 0);
    leftShow(addPlayerPanel("wanjia.csb", player, outside), outside, own);

    Node* unknown = addLayout(this, "difang.csb");
    setPicture(unknown, "Image_XX", portrait(player->picture != 0 ? 0 : 1));
    shaderColor(unknown, {0, 0, 0});
    rightShow(unknown, fromTheRight, m_enemyAnchor ? m_enemyAnchor->getPosition() : Vec2());
}

void pvpWaitLayer::addBar() {
    Node* bar = addLayout(this, "fanhui.csb");
    topShow(bar, {0, 846}, {0, 750}, true);
    m_backBtn = bindClick(bar, "bnt_FH", {this, &pvpWaitLayer::menuCallback}, Back);
    m_explainBtn = bindClick(bar, "btn_SM", {this, &pvpWaitLayer::menuCallback}, Rules);
    if (!m_explainBtn || KeyValueStore::getInstance()->getBool(rulesSeen, false)) return;
    Spine* hint = CREATE_CARD_SPINE("interface_shuomingtubiao_0", m_explainBtn, middle);
    if (!hint) return;
    const Size size = m_explainBtn->getContentSize();
    hint->setPosition(size.width / 2, size.height / 2);
    hint->setAnimation(0, "animation", true);
}

// --- Waiting

void pvpWaitLayer::updataWaitTime(float) {
    if (isAlone && rules) return;
    ++m_waitSeconds;
    const bool isLadder = CGameData::getInstance()->fightType == FightType::Ladder;
    if (isLadder && m_waitSeconds % 60 == m_botWaitTime) askForComputer();
    if (!isLadder && m_waitSeconds == connectionTimeout && !hasConnected())
        return HelperPVP::getInstance()->close(true);
    if (!isLadder && m_waitSeconds == untilEmptyMessage) {
        setText(ground, "Text_PPZ", translated("Nobody here yet. Come back later?"));
    }
    setText(ground, "Text_SJ", format("%02d:%02d", m_waitSeconds / 60, m_waitSeconds % 60));
}

void pvpWaitLayer::askForComputer() {
    auto* game = CGameData::getInstance();
    game->pvpWaiting = game->isRealPvp = false;
    game->isPvpAiFight = true;
    HelperPVP::getInstance()->close(true);
    allowRules(false);
    RequestData::getInstance()->send_GetPVPAIPlayer();
}

void pvpWaitLayer::allowRules(bool on) {
    if (m_explainBtn) m_explainBtn->setTouchEnabled(on);
}

// If the server refuses to send a computer opponent, the search for a player continues.
void pvpWaitLayer::refused(Ref*) {
    auto* game = CGameData::getInstance();
    if (m_isReady || m_isExiting || !game->isPvpAiFight) return;
    game->isPvpAiFight = false;
    game->pvpWaiting = game->isRealPvp = true;
    HelperPVP::getInstance()->connect();
}

void pvpWaitLayer::menuCallback(Ref* sender) {
    auto* game = CGameData::getInstance();
    switch (static_cast<Node*>(sender)->getTag()) {
        case Back:
            if (m_isReady) break;
            unschedule(&pvpWaitLayer::updataWaitTime);  // it could still request a computer opponent
            game->pvpWaiting = false;
            HelperPVP::getInstance()->close(true);
            game->isRealPvp = false;
            exitLayer({this, &pvpWaitLayer::exitCb});
            break;
        case Rules:
            KeyValueStore::getInstance()->setBool(rulesSeen, true);
            m_explainBtn->removeAllChildren();
            rules = ExplainLayer::create(game->arenaSubMode != 0 ? arenaRules : ladderRules);
            addChild(rules, rulesZ);
            break;
        default: break;
    }
}

void pvpWaitLayer::readyFightHideBack(Ref*) {
    allowRules(false);
    if (m_explainBtn) m_explainBtn->setVisible(false);
}

void pvpWaitLayer::searchGoesOn(Ref*) {
    allowRules(true);
    if (m_explainBtn) m_explainBtn->setVisible(true);
}

// --- The end of the wait

void pvpWaitLayer::readyToFight(Ref*) {
    if (m_isReady || m_isExiting) return;
    AudioManager::getInstance()->PlaySound("common_find_opponent_end.mp3", false);
    unschedule(&pvpWaitLayer::updataWaitTime);
    setText(ground, "Text_PPZ", textOf("key830"));
    if (m_backBtn) m_backBtn->setTouchEnabled(false);
    if (Node* unknown = getRightNode()) {
        unknown->stopAllActions();  // it may still be sliding in
        unknown->runAction(moveTo(0.1f, fromTheRight));
    }
    auto* game = CGameData::getInstance();
    rightShow(addPlayerPanel("wanjia2.csb", game->enemyMaster, fromTheRight), fromTheRight,
              m_enemyAnchor ? m_enemyAnchor->getPosition() : Vec2());
    game->pvpEndReceived = m_isReady = true;
    runAction(sequence(wait(untilBattle), call([this] {
                           CGameData::getInstance()->pvpWaiting = false;
                           exitLayer({this, &pvpWaitLayer::exitCb});
                       })));
}

// Called when the connection to the duel server could not be opened or has been closed. Without a connection,
// the search on the ladder continues, because the computer can still replace the opponent.
void pvpWaitLayer::waitStop(Ref*) {
    const bool wasConnected = hasConnected();
    if (!wasConnected && CGameData::getInstance()->fightType == FightType::Ladder) return;
    unschedule(&pvpWaitLayer::updataWaitTime);
    m_isReady = false;
    CreateTIPLayer(
        wasConnected ? textOf("key828") : translated("The Elite Arena cannot be reached from here."),
        {this, &pvpWaitLayer::exitCb}, TIPLayer::Ok, nullptr);
}

void pvpWaitLayer::exitCb(Ref*) {
    auto* game = CGameData::getInstance();
    if (m_isReady) {
        RequestData::getInstance()->keepForResult();
        game->loadingToBattle = true;
        SceneManager::getInctanse()->RunScece(Stage::BattleLoading);
        return;
    }
    runAction(sequence(wait(untilReturn), call([game] {
                           auto* scenes = SceneManager::getInctanse();
                           scenes->m_armyMode = game->arenaSubMode != 0 ? ArmyMode::Arena : ArmyMode::Ladder;
                           AudioManager::getInstance()->PlayBackgroundMusic("bgm_main.mp3");
                           scenes->RunScece(Stage::TeamFormation);
                       })));
}
