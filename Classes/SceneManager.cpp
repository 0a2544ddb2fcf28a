#include "SceneManager.h"

#include <algorithm>
#include <utility>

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

// A guide that waits for its screen: the flag's value must lie above `above`.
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
        {"challenge", 5, {Stage::CityHub}, GuiderId::Challenge},
    };
    return rules;
}

// The team screen serves several modes, and not every guide fits each.
bool fitsTeamScreen(const std::string& flag, int armyMode) {
    if (flag == "pvp") return armyMode == ArmyMode::Ladder;
    if (flag == "invade")
        return armyMode != ArmyMode::Arena && CGameData::getInstance()->guideFlagName == "invade";
    return true;
}

// The guide of the player's first flag that waits for this screen; null when there is none.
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

// The team screen explains itself, whether guides are on or not.
const GuideRule* teamGuide(int armyMode) {
    static const GuideRule special{"team_index_special", 0, {}, GuiderId::ArenaFlag};
    static const GuideRule normal{"team_index_normal", 0, {}, GuiderId::NormalFlag};
    const GuideRule& rule = armyMode == ArmyMode::Arena ? special : normal;
    return CGameData::getInstance()->valueOfNewBieType(rule.flag) > rule.above ? &rule : nullptr;
}

bool isBattle(int stage) {
    return stage == Stage::Battle || stage == Stage::TestBattle;
}

// Battles share the skill manager and the pools of effects: one leaves before the next is built. It may be
// the one that asks, so it lives on for this frame.
void leaveBattleBefore(int next, Layer* screen) {
    if (!isBattle(next) || !dynamic_cast<PlayLayer*>(screen)) return;
    screen->retain();
    screen->autorelease();
    screen->removeFromParent();
}

// From choosing a fight to the story after it; every other screen ends it.
bool belongsToFight(int stage) {
    constexpr int stages[] = {Stage::TeamFormation, Stage::BattleLoading,   Stage::GuideStory,
                              Stage::Battle,        Stage::TestBattle,      Stage::Victory,
                              Stage::Defeat,        Stage::StoryAfterStage, Stage::StoryAfterRoom};
    return std::ranges::count(stages, stage) > 0;
}

// The step that ends a guide is one of the guider's own: it lives until that has returned.
void giveUp(FunctionGuide*& guider) {
    MaskLayer::getInstance()->forget(guider);
    if (guider) guider->autorelease();
    guider = nullptr;
}

void replace(FunctionGuide*& guider, int id) {
    giveUp(guider);
    guider = NoviceGuideManager::getInstance()->CreateNewBieGuider(static_cast<enum_Guider_State>(id));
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
    if (instance) giveUp(instance->m_guider);
    delete instance;
    instance = nullptr;
}

void SceneManager::Init() {
    m_rootScene = Scene::create();
    Director::getInstance()->runScene(m_rootScene);
}

bool SceneManager::RunScece(enum_LyaerStage stage) {
    if (m_lastStage == Stage::Hub && stage == Stage::Hub) return false;
    log("gotoScene___________________%d", static_cast<int>(stage));
    if (stage == Stage::Start) return RunScece(Stage::Updater);
    if (!isStage(stage)) {
        log("there is no such screen");
        return false;
    }

    auto* game = CGameData::getInstance();
    game->takeRegainedStamina();
    game->beginNewDay();
    endWhatStops(stage);
    bool wasTestFight = std::exchange(game->isTestFight, stage == Stage::TestBattle);
    game->isTestFight ? game->initTestData() : game->leaveTestData();
    Layer* screen = createStage(stage);
    if (!screen) {
        log("the screen could not be built");
        game->isTestFight = wasTestFight;
        return false;
    }

    m_curLayer = screen;
    m_curStage = stage;
    auto* guided = dynamic_cast<UIBaseLayer*>(screen);
    if (isGuideThis(stage) && guided) newBieGuideThisLayer(guided);
    if (stage != Stage::BattleLoading) m_lastStage = stage;
    Layouts::forget();

    Scene* scene = isBattle(stage) ? Scene::createWithPhysics(battleGravity) : Scene::create();
    scene->addChild(screen);
    if (guided) guided->addKeyboard();
    Director::getInstance()->replaceScene(scene);
    return true;
}

void SceneManager::endWhatStops(int next) {
    if (next == Stage::Login || next == Stage::Login2 || next == Stage::Login3) {
        NetworkManager::getInstance()->forgetRequests();
        RequestData::getInstance()->isLoginReply = false;  // a loading that was broken off
        initNewBie();
        giveUp(m_guider);
    }
    leaveBattleBefore(next, m_curLayer);
    if (!belongsToFight(next)) leaveFight();
}

void SceneManager::leaveFight() {
    CGameData::getInstance()->leaveFight();
    *GuankaManager::getInstance() = GuankaManager();
    m_armyMode = ArmyMode::Normal;
    m_nextStage = -2;
}

bool SceneManager::isGuideThis(int stage) {
    auto* game = CGameData::getInstance();
    const GuideRule* rule = game->isFunctionGuide ? waitingGuide(stage, m_armyMode) : nullptr;
    if (!rule && stage == Stage::TeamFormation) rule = teamGuide(m_armyMode);
    if (!rule) return false;
    game->guideFlagName = rule->flag;
    replace(m_guider, rule->guider);
    return true;
}

void SceneManager::initNewBie() {
    m_guideLayers.clear();
}

void SceneManager::AttachUI(UIBaseLayer* screen) {
    initNewBie();
    m_guideLayers.push_back(screen);
}

void SceneManager::AcceptUI(FunctionGuide* guider) {
    if (!guider) return;
    auto screens = m_guideLayers;
    for (UIBaseLayer* screen : screens) {
        if (screen) screen->AcceptGuider(guider);
    }
}

void SceneManager::initGuide() {
    if (!m_isNewBie || m_curStage == Stage::Login || m_curStage == Stage::Login2 ||
        m_curStage == Stage::RoleCreation) {
        return;
    }
    replace(m_guider, m_newBieStep);
    auto* screen = dynamic_cast<UIBaseLayer*>(m_curLayer.get());
    if (m_guider && screen) newBieGuideThisLayer(screen);
}

void SceneManager::DetachUI(UIBaseLayer* screen) {
    ++m_newBieStep;
    RequestData::getInstance()->send_NewBieStep(m_newBieStep);
    std::erase_if(m_guideLayers, [&](const auto& guided) { return guided.get() == screen; });
    giveUp(m_guider);
}

void SceneManager::DetachFlagUI() {
    auto* game = CGameData::getInstance();
    game->isFunctionGuide = false;
    if (!game->guideFlagName.empty()) {
        game->setValueOfNewBieType(game->guideFlagName, 0);
        RequestData::getInstance()->send_NewBieEndFlag(game->guideFlagName);
    }
    initNewBie();
    giveUp(m_guider);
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

void SceneManager::newBieGuideThisLayer(UIBaseLayer* screen) {
    AttachUI(screen);
    AcceptUI(m_guider);
}
