// The matchmaking screen for duels. `HelperPVP` talks to the matchmaking server and posts a notification at
// each step. When an opponent has been found, the battle opens. If the player cancels the search, they return
// to the team screen.

#include "UI/Arena/pvpWaitLayer.h"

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

constexpr int rulesZ = 100000;
// The local storage key that says whether the player has read the rules.
constexpr const char* rulesReadKey = "pvpSM";
constexpr Vec2 fromTheRight{1334, 0};
constexpr int battleTag = 1;  // marks the action that opens the battle

constexpr float secondsUntilBattle = 2, secondsUntilReturn = 0.5f;
constexpr int secondsUntilComputerIfAlone = 4;  // long enough to look like a search
constexpr int secondsUntilEmptyMessage = 60;    // only in the Elite Arena, where the computer never steps in
constexpr int connectionTimeoutSeconds = 15;

bool isLadder() {
    return CGameData::getInstance()->fightType == FightType::Ladder;
}

// True if the connection to the duel server has been opened, even if it has closed since then.
bool wasEverConnected() {
    return HelperPVP::getInstance()->m_state != HelperPVP::Idle;
}

void closeConnection() {
    HelperPVP::getInstance()->close(true);
}

// Stores which kind of opponent is being searched for. If the connection closes during a search for another
// player, `HelperPVP` posts "cmd_pvpWaitStop", which runs `waitStop` and shows an error message.
enum class SearchFor { Nobody, Player, Computer };
void setSearch(SearchFor opponent) {
    auto* game = CGameData::getInstance();
    game->pvpWaiting = opponent == SearchFor::Player;
    game->isRealPvp = opponent == SearchFor::Player;
    game->isPvpAiFight = opponent == SearchFor::Computer;
}
bool isSearchingComputer() {
    return CGameData::getInstance()->isPvpAiFight;
}

// Stops the search for another player without an error message. To prevent the message, `setSearch` must run
// before `closeConnection`.
void stopSearchingPlayer(SearchFor next) {
    setSearch(next);
    closeConnection();
}

Vec2 placeOf(const Node* anchor) {
    return anchor ? anchor->getPosition() : Vec2();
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
    auto* game = CGameData::getInstance();
    const int secondsUntilComputer = isAlone ? secondsUntilComputerIfAlone : game->pvpBotWaitSeconds;
    const int variation = static_cast<int>(Random::arc4random() % 4) - 2;  // from -2 to 1
    m_botWaitTime = secondsUntilComputer + variation;
    RequestData::getInstance()->keepForResult();  // level and experience, for the screen after the duel
    game->pvpEndReceived = false;                 // despite its name, this says that the search is over
    addPanels();
    searchPlayer();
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
    if (phase == Phase::Found) return;
    stopSearchingPlayer(SearchFor::Nobody);  // otherwise the server could match another player with this one
}

void pvpWaitLayer::addPanels() {
    addGround();
    addPlayers();
    addBar();
}

void pvpWaitLayer::searchPlayer() {
    setSearch(SearchFor::Player);
    HelperPVP::getInstance()->connect();
}

// --- Drawing

void pvpWaitLayer::addGround() {
    ground = addBackground("pipei.csb");
    if (Node* ring = find(ground, "Image_PPQ")) {
        ring->runAction(forever(sequence(turnBy(1, 180), turnBy(1, 180))));
    }
    m_timeText = setText(ground, "Text_SJ", "00:00");
    setText(ground, "Text_TT", textOf(isLadder() ? "key788" : "key789"));  // "Ladder duel", "Elite Arena"
    setText(ground, "Text_PPZ", textOf("key790"));  // "Looking for somebody like you..."
    m_enemyAnchor = find(ground, "FileNode_3");
}

Node* pvpWaitLayer::addPlayerPanel(const char* file, const Master* player, Vec2 place) {
    Node* panel = addLayout(this, file);
    constexpr float nameWidth = 310;
    panel->setPosition(place);
    setText(panel, "sp_LVM", textOf("key705"));  // "Lv."
    setText(panel, "fnt_LV", std::to_string(player->lv));
    fitText(setText(panel, "Text_ZJMC", player->name), nameWidth);
    setPicture(panel, "Image_XX", portrait(player->picture));
    return panel;
}

void pvpWaitLayer::addPlayers() {
    const Master* player = CGameData::getInstance()->myMaster;
    const Vec2 own = markedPosition(ground, "FileNode_2");
    constexpr float panelWidth = 525;
    const Vec2 outside = own - Vec2(panelWidth, 0);
    leftShow(addPlayerPanel("wanjia.csb", player, outside), outside, own);

    unknownOpponent = addLayout(this, "difang.csb");
    const int otherPicture = player->picture != 0 ? 0 : 1;  // so that the two sides look different
    setPicture(unknownOpponent, "Image_XX", portrait(otherPicture));
    shaderColor(unknownOpponent, {0, 0, 0});
    rightShow(unknownOpponent, fromTheRight, placeOf(m_enemyAnchor));
}

void pvpWaitLayer::addBar() {
    Node* bar = addLayout(this, "fanhui.csb");
    dropTopBar(bar);
    m_backBtn = bindClick(bar, "bnt_FH", {this, &pvpWaitLayer::menuCallback}, Back);
    m_explainBtn = bindClick(bar, "btn_SM", {this, &pvpWaitLayer::menuCallback}, Rules);
    if (!KeyValueStore::getInstance()->getBool(rulesReadKey, false))
        playSpine("interface_shuomingtubiao_0", m_explainBtn.get(), {.loops = true});
}

// --- Waiting

void pvpWaitLayer::updataWaitTime(float) {
    const bool isReadingRules = rules.get() != nullptr;
    if (phase != Phase::Searching || (isAlone && isReadingRules)) return;
    ++m_waitSeconds;
    if (isLadder()) {
        replaceMissingPlayer();
    } else {
        if (m_waitSeconds == connectionTimeoutSeconds && !wasEverConnected())
            return closeConnection();  // `waitStop` then shows an error message
        if (m_waitSeconds == secondsUntilEmptyMessage)
            setText(ground, "Text_PPZ", translated("Nobody here yet. Come back later?"));
    }
    setText(ground, "Text_SJ", format("%02d:%02d", m_waitSeconds / 60, m_waitSeconds % 60));
}

// Lets the computer step in if no other player has been found in time. Asks again every minute, because the
// server may refuse. If `m_botWaitTime` is not a second of the minute, the computer never steps in.
void pvpWaitLayer::replaceMissingPlayer() {
    if (m_waitSeconds % 60 == m_botWaitTime) askForComputer();
}

// Asks the server for a computer opponent. The reply runs `readyToFight`.
void pvpWaitLayer::askForComputer() {
    stopSearchingPlayer(SearchFor::Computer);
    enableRules(false);
    RequestData::getInstance()->send_GetPVPAIPlayer();
}

// If the server refuses to send a computer opponent, the search for a player continues.
void pvpWaitLayer::refused(Ref*) {
    if (phase != Phase::Searching || !isSearchingComputer()) return;
    enableRules(true);
    searchPlayer();
}

void pvpWaitLayer::enableRules(bool isOn) {
    if (m_explainBtn) m_explainBtn->setTouchEnabled(isOn);
}

void pvpWaitLayer::menuCallback(Ref* sender) {
    switch (static_cast<Node*>(sender)->getTag()) {
        case Back:
            if (phase == Phase::Found) break;
            phase = Phase::Over;
            stopSearchingPlayer(SearchFor::Nobody);
            exitLayer({this, &pvpWaitLayer::exitCb});
            break;
        case Rules:
            KeyValueStore::getInstance()->setBool(rulesReadKey, true);
            m_explainBtn->removeAllChildren();  // the animation that points at the button
            rules = ExplainLayer::create(isLadder() ? ExplainLayer::Ladder : ExplainLayer::Arena);
            addChild(rules, rulesZ);
            break;
        default: break;
    }
}

// `HelperPVP` has found an opponent, and `readyToFight` is about to show them. If the rules opened now, they
// would hide the opponent.
void pvpWaitLayer::readyFightHideBack(Ref*) {
    enableRules(false);
    if (m_explainBtn) m_explainBtn->setVisible(false);
}

// The opponent has left before the battle, so `HelperPVP` is searching for another one.
void pvpWaitLayer::searchGoesOn(Ref*) {
    enableRules(true);
    if (m_explainBtn) m_explainBtn->setVisible(true);
}

// --- The end of the wait

// Shows the opponent, and then opens the battle. Called when `HelperPVP` has found a player, or when the
// reply to `askForComputer` has provided a computer opponent.
void pvpWaitLayer::readyToFight(Ref*) {
    if (phase != Phase::Searching) return;
    phase = Phase::Found;
    playSound("common_find_opponent_end.mp3");
    setText(ground, "Text_PPZ", textOf("key830"));  // "There is your opponent!"
    if (m_backBtn) m_backBtn->setTouchEnabled(false);
    if (unknownOpponent) {
        unknownOpponent->stopAllActions();  // it may still be sliding in
        unknownOpponent->runAction(moveTo(0.1f, fromTheRight));
    }
    auto* game = CGameData::getInstance();
    rightShow(addPlayerPanel("wanjia2.csb", game->enemyMaster, fromTheRight), fromTheRight,
              placeOf(m_enemyAnchor));
    game->pvpEndReceived = true;
    Action* leave = sequence(wait(secondsUntilBattle), call([this] {
                                 CGameData::getInstance()->pvpWaiting = false;
                                 exitLayer({this, &pvpWaitLayer::exitCb});
                             }));
    leave->setTag(battleTag);
    runAction(leave);
}

// The connection to the duel server could not be opened, or it has been lost. If it could not be opened, the
// search on the ladder continues, because the computer can still step in.
void pvpWaitLayer::waitStop(Ref*) {
    const bool isConnectionLost = wasEverConnected();
    if (!isConnectionLost && isLadder()) return;
    phase = Phase::Over;
    stopActionByTag(battleTag);
    // "The connection to the duel was lost."
    CreateTIPLayer(
        isConnectionLost ? textOf("key828") : translated("The Elite Arena cannot be reached from here."),
        {this, &pvpWaitLayer::exitCb}, TIPLayer::Ok, nullptr);
}

// Runs when the panels have slid out, or when the player has closed the message about a lost connection.
void pvpWaitLayer::exitCb(Ref*) {
    if (phase == Phase::Found) {
        openBattle();
    } else {
        returnToTeam();
    }
}

void pvpWaitLayer::openBattle() {
    RequestData::getInstance()->keepForResult();
    CGameData::getInstance()->loadingToBattle = true;
    SceneManager::getInctanse()->RunScece(Stage::BattleLoading);
}

void pvpWaitLayer::returnToTeam() {
    callAfter(secondsUntilReturn, [] {
        auto* scenes = SceneManager::getInctanse();
        scenes->m_armyMode = isLadder() ? ArmyMode::Ladder : ArmyMode::Arena;
        AudioManager::getInstance()->PlayBackgroundMusic("bgm_main.mp3");
        scenes->RunScece(Stage::TeamFormation);
    });
}
