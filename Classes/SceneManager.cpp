#include "SceneManager.h"

#include <algorithm>

#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Stages.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/NoviceGuideManager.h"
#include "UI/UIBaseLayer.h"
#include "engine/base/Log.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Layouts.h"

namespace {

constexpr Vec2 battleGravity{0, -2000};

SceneManager* instance = nullptr;

// A tutorial that explains a screen. It starts if the value of the player's flag is greater than `above`.
struct GuideRule {
    const char* flag;
    int above;
    std::vector<int> stages;
    enum_Guider_State guider;
};

const std::vector<GuideRule>& guideRules() {
    static const std::vector<GuideRule> rules{
        {"city", 0, {Stage::CityHub, Stage::WorldMap}, GuiderId::City},
        {"opencity", 0, {Stage::WorldMap}, GuiderId::OpenCity},
        {"cards", 0, {Stage::Handbook}, GuiderId::HandBook},
        {"task", 0, {Stage::Tasks}, GuiderId::TaskLayer},
        {"pvp", 0, {Stage::TeamFormation}, GuiderId::Pvp},
        {"arena_pve", 0, {Stage::ArenaEntrance, Stage::ArenaDraft}, GuiderId::Arena},
        {"arena_pvp", 0, {Stage::ArenaEntrance, Stage::ArenaTicket}, GuiderId::ArenaPvp},
        {"invade", 0, {Stage::CityWar, Stage::TeamFormation}, GuiderId::CityFight},
        {"charactor", 0, {Stage::Profile}, GuiderId::MainUser},
        {"gacha", 0, {Stage::CardDraw}, GuiderId::GachaCard},
        {"conquer", 0, {Stage::ConquestMap, Stage::TeamFormation, Stage::WorldMap}, GuiderId::Conquer},
        {"challenge", 5, {Stage::CityHub}, GuiderId::Challenge},  // the server sends 6 to start this one
    };
    return rules;
}

// The team screen has several modes, and not every tutorial fits all of them.
bool fitsTeamScreen(const std::string& flag, int armyMode) {
    if (flag == "pvp") return armyMode == ArmyMode::Ladder;
    if (flag == "invade") {  // continues here if it has started on the screen of the city war
        return armyMode != ArmyMode::Arena && CGameData::getInstance()->guideFlagName == "invade";
    }
    return true;
}

// Returns the tutorial for this screen, or null. If there are several, the player's first flag decides.
const GuideRule* waitingGuide(int stage, int armyMode) {
    for (const newBieMap& flag : CGameData::getInstance()->guideFlags) {
        for (const GuideRule& rule : guideRules()) {
            bool isHere = std::ranges::count(rule.stages, stage) > 0;
            if (flag.name != rule.flag || flag.value <= rule.above || !isHere) continue;
            if (stage != Stage::TeamFormation || fitsTeamScreen(flag.name, armyMode)) return &rule;
        }
    }
    return nullptr;
}

// The team screen also has a tutorial about the flag. It runs even if `isFunctionGuide` is false.
const GuideRule* teamGuide(int armyMode) {
    static const GuideRule special{"team_index_special", 0, {}, GuiderId::ArenaFlag};
    static const GuideRule normal{"team_index_normal", 0, {}, GuiderId::NormalFlag};
    const GuideRule& rule = armyMode == ArmyMode::Arena ? special : normal;
    return CGameData::getInstance()->valueOfNewBieType(rule.flag) > rule.above ? &rule : nullptr;
}

bool isBattle(int stage) {
    return stage == Stage::Battle || stage == Stage::TestBattle;
}

bool isLogin(int stage) {
    return stage == Stage::Login || stage == Stage::Login2 || stage == Stage::Login3;
}

// Removes a battle before the next one is built, because battles share the skill manager and the pools of
// effects. The old battle may be calling this function, so it stays alive until the end of the frame.
void leaveBattleBefore(int next, Layer* screen) {
    if (!isBattle(next) || !dynamic_cast<PlayLayer*>(screen)) return;
    screen->retain();
    screen->autorelease();
    screen->removeFromParent();
}

// The screens of a fight, from the choice of the team to the story after the battle. All others end it.
bool belongsToFight(int stage) {
    constexpr int stages[] = {Stage::TeamFormation, Stage::BattleLoading,   Stage::GuideStory,
                              Stage::Battle,        Stage::TestBattle,      Stage::Victory,
                              Stage::Defeat,        Stage::StoryAfterStage, Stage::StoryAfterRoom};
    return std::ranges::count(stages, stage) > 0;
}

// Ends a tutorial. It may be calling this function itself, so it stays alive until the end of the frame.
void endGuide(FunctionGuide*& guider) {
    MaskLayer::getInstance()->forget(guider);
    if (guider) guider->autorelease();
    guider = nullptr;
}

void startGuide(FunctionGuide*& guider, int id) {
    endGuide(guider);
    guider = NoviceGuideManager::getInstance()->CreateNewBieGuider(static_cast<enum_Guider_State>(id));
}

void useTestData(bool isTestFight) {
    auto* game = CGameData::getInstance();
    game->isTestFight = isTestFight;
    if (isTestFight) {
        game->initTestData();
    } else {
        game->leaveTestData();
    }
}

}  // namespace

SceneManager* SceneManager::getInctanse() {
    if (!instance) {
        instance = new SceneManager;
        instance->Init();
    }
    return instance;
}

void SceneManager::ReleaseSceneManager() {
    if (instance) endGuide(instance->m_guider);
    delete instance;
    instance = nullptr;
}

void SceneManager::Init() {
    m_rootScene = Scene::create();
    Director::getInstance()->runScene(m_rootScene);
}

// --- Screens

bool SceneManager::RunScece(enum_LyaerStage stage) {
    if (m_lastStage == Stage::Hub && stage == Stage::Hub) return false;
    log("gotoScene___________________%d", static_cast<int>(stage));
    if (stage == Stage::Start) return RunScece(Stage::Updater);
    if (!isStage(stage)) {
        log("there is no such screen");
        return false;
    }

    CGameData::getInstance()->takeRegainedStamina();
    CGameData::getInstance()->beginNewDay();
    leaveCurrent(stage);
    useTestData(stage == Stage::TestBattle);

    Layer* screen = createStage(stage);
    m_curLayer = screen;
    m_curStage = stage;
    auto* baseScreen = dynamic_cast<UIBaseLayer*>(screen);  // null for the login and the updater
    const bool hasGuide = isGuideThis(stage);
    if (hasGuide && baseScreen) newBieGuideThisLayer(baseScreen);
    if (stage != Stage::BattleLoading) m_lastStage = stage;
    Layouts::forget();

    Scene* scene = isBattle(stage) ? Scene::createWithPhysics(battleGravity) : Scene::create();
    scene->addChild(screen);
    if (baseScreen) baseScreen->addKeyboard();
    Director::getInstance()->replaceScene(scene);
    return true;
}

void SceneManager::openFromReply(enum_LyaerStage stage) {
    if (m_nextStage != AfterResult) {
        RunScece(stage);
        return;
    }
    m_nextStage = stage;  // the loading screen opens it
    RunScece(Stage::BattleLoading);
}

void SceneManager::leaveCurrent(int next) {
    if (isLogin(next)) {
        NetworkManager::getInstance()->forgetRequests();
        RequestData::getInstance()->isLoginReply = false;  // the loading may have been interrupted
        initNewBie();
        endGuide(m_guider);
    }
    leaveBattleBefore(next, m_curLayer);
    if (!belongsToFight(next)) leaveFight();
}

void SceneManager::leaveFight() {
    CGameData::getInstance()->leaveFight();
    *GuankaManager::getInstance() = GuankaManager();
    m_armyMode = ArmyMode::Normal;
    m_nextStage = NoNextStage;
}

// --- Tutorials that explain a screen

bool SceneManager::isGuideThis(int stage) {
    auto* game = CGameData::getInstance();
    const GuideRule* rule = game->isFunctionGuide ? waitingGuide(stage, m_armyMode) : nullptr;
    if (!rule && stage == Stage::TeamFormation) rule = teamGuide(m_armyMode);
    if (!rule) return false;
    game->guideFlagName = rule->flag;
    startGuide(m_guider, rule->guider);
    return true;
}

void SceneManager::newBieGuideThisLayer(UIBaseLayer* screen) {
    AttachUI(screen);
    AcceptUI(m_guider);
}

void SceneManager::AttachUI(UIBaseLayer* screen) {
    initNewBie();
    m_guideLayers.push_back(screen);
}

void SceneManager::AcceptUI(FunctionGuide* guider) {
    UIBaseLayer* screen = m_guideLayers.empty() ? nullptr : m_guideLayers.front().get();
    if (guider && screen) screen->AcceptGuider(guider);
}

void SceneManager::initNewBie() {
    m_guideLayers.clear();
}

void SceneManager::endThisNewBieGuide() {
    if (CGameData::getInstance()->guideEndBlocked) return;
    auto* mask = MaskLayer::getInstance();
    mask->guideStep = 0;
    mask->DetachMoveHand();
    mask->DetachClickHand();
    mask->DetachDialogue();
    mask->DetachMaskLayer();
    DetachFlagUI();
}

void SceneManager::DetachFlagUI() {
    auto* game = CGameData::getInstance();
    game->isFunctionGuide = false;
    if (!game->guideFlagName.empty()) {
        game->setValueOfNewBieType(game->guideFlagName, 0);
        RequestData::getInstance()->send_NewBieEndFlag(game->guideFlagName);
    }
    initNewBie();
    endGuide(m_guider);
}

// --- Scripted battles

void SceneManager::initGuide() {
    const bool isBeforeFirstBattle = isLogin(m_curStage) || m_curStage == Stage::RoleCreation;
    if (!m_isNewBie || isBeforeFirstBattle) return;
    startGuide(m_guider, m_newBieStep);
    auto* screen = dynamic_cast<UIBaseLayer*>(m_curLayer.get());
    if (m_guider && screen) newBieGuideThisLayer(screen);
}

void SceneManager::DetachUI(UIBaseLayer* screen) {
    ++m_newBieStep;
    RequestData::getInstance()->send_NewBieStep(m_newBieStep);
    std::erase_if(m_guideLayers, [&](const auto& guided) { return guided.get() == screen; });
    endGuide(m_guider);
}
