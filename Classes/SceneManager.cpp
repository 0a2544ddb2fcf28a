// Switches between the screens. `RunScece` ends everything that belongs to the old screen, builds the new one
// and starts its tutorial (`SceneManagerGuides.cpp`).
#include "SceneManager.h"

#include <algorithm>
#include <utility>

#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/PlayLayer.h"
#include "CurrentGuide.h"
#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Stages.h"
#include "UI/UIBaseLayer.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Layouts.h"

namespace {

constexpr Vec2 battleGravity{0, -2000};

SceneManager* instance = nullptr;

bool isBattle(int stage) {
    return stage == Stage::Battle || stage == Stage::TestBattle;
}

// Removes a battle before the next one is built, because battles share the skill manager and the pools of
// effects. The old battle may be calling this function, so it stays alive until the end of the frame.
void leaveBattleBefore(int next, Layer* screen) {
    if (!isBattle(next) || !dynamic_cast<PlayLayer*>(screen)) return;
    screen->retain();
    screen->autorelease();
    screen->removeFromParent();
}

// True for the screens of a fight, from the choice of the team to the story after the battle. Opening any
// other screen ends the fight, which also resets `m_nextStage`.
bool belongsToFight(int stage) {
    constexpr int stages[] = {Stage::TeamFormation, Stage::BattleLoading,   Stage::GuideStory,
                              Stage::Battle,        Stage::TestBattle,      Stage::Victory,
                              Stage::Defeat,        Stage::StoryAfterStage, Stage::StoryAfterRoom};
    return std::ranges::count(stages, stage) > 0;
}

// Lends the player the cards and tables of the test battle, or takes them back if the player still has them.
void useTestData(bool isTestFight) {
    auto* game = CGameData::getInstance();
    game->isTestFight = isTestFight;
    if (isTestFight) {
        game->initTestData();
    } else {
        game->leaveTestData();
    }
}

// If a tutorial is waiting for this screen, starts it. The login and the updater have none.
void startTutorial(int stage, Layer* screen) {
    auto* scenes = SceneManager::getInctanse();
    auto* baseScreen = dynamic_cast<UIBaseLayer*>(screen);
    const bool hasStarted = scenes->isGuideThis(stage);
    if (hasStarted && baseScreen) scenes->newBieGuideThisLayer(baseScreen);
}

// The state of a fight, without its cards and its board. At first, that of a fight that has not begun.
struct Fight {
    FightState state;
    GuankaManager room;
    int armyMode = ArmyMode::Normal, nextStage = SceneManager::NoNextStage;
};

// Replaces the state of the current fight, which `other` then contains.
void swapFight(Fight& other) {
    auto* scenes = SceneManager::getInctanse();
    std::swap(static_cast<FightState&>(*CGameData::getInstance()), other.state);
    std::swap(*GuankaManager::getInstance(), other.room);
    std::swap(scenes->m_armyMode, other.armyMode);
    std::swap(scenes->m_nextStage, other.nextStage);
}

// Replaces the old screen with the new one.
void show(int stage, Layer* screen) {
    Scene* scene = isBattle(stage) ? Scene::createWithPhysics(battleGravity) : Scene::create();
    scene->addChild(screen);
    if (auto* baseScreen = dynamic_cast<UIBaseLayer*>(screen)) baseScreen->addKeyboard();
    Director::getInstance()->replaceScene(scene);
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
    if (instance) endGuide();
    delete instance;
    instance = nullptr;
}

void SceneManager::Init() {
    m_rootScene = Scene::create();
    Director::getInstance()->runScene(m_rootScene);
}

// --- Screens

// Opens a screen. Returns false if the hub is already open, if there is no such screen or if it cannot be
// built. The old screen then stays open.
bool SceneManager::RunScece(enum_LyaerStage stage) {
    const bool isHubOpen = m_lastStage == Stage::Hub && stage == Stage::Hub;
    if (isHubOpen) return false;
    log("gotoScene___________________%d", static_cast<int>(stage));
    if (stage == Stage::Start) return RunScece(Stage::Updater);
    if (!isStage(stage)) {
        log("there is no such screen");
        return false;
    }

    // Every new screen shows the current stamina and the offers of the day.
    CGameData::getInstance()->takeRegainedStamina();
    CGameData::getInstance()->beginNewDay();

    // The new screen reads the state of the game while it is being built, so all changes come first.
    const bool endsFight = !belongsToFight(stage);
    Fight endedFight;
    if (endsFight) swapFight(endedFight);  // the next fight begins with a new state
    leaveCurrent(stage);
    useTestData(stage == Stage::TestBattle);
    Layer* screen = createStage(stage);
    if (!screen) {
        log("the screen could not be built");
        if (endsFight) swapFight(endedFight);  // it continues
        post("cmd_connecterrornotback");       // unlocks the old screen and slides its panels back in
        return false;
    }
    m_curLayer = screen;
    m_curStage = stage;  // before the tutorial starts, because its first step depends on the screen
    startTutorial(stage, screen);
    if (stage != Stage::BattleLoading) m_lastStage = stage;
    Layouts::forget();  // frees the parsed layout files
    show(stage, screen);
    return true;
}

// After a battle, the result screen sets `m_nextStage` to `AfterResult` and sends a request. The reply
// chooses the next screen, which opens after the loading screen.
void SceneManager::openFromReply(enum_LyaerStage stage) {
    if (m_nextStage == AfterResult) {
        m_nextStage = stage;
        RunScece(Stage::BattleLoading);
    } else {
        RunScece(stage);
    }
}

void SceneManager::leaveCurrent(int next) {
    if (isLogin(next)) {
        NetworkManager::getInstance()->forgetRequests();
        RequestData::getInstance()->isLoaded = false;
        RequestData::getInstance()->isLoginReply = false;  // the loading may have been interrupted
        initNewBie();
        endGuide();
    }
    leaveBattleBefore(next, m_curLayer);
}
