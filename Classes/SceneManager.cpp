#include "SceneManager.h"

#include <algorithm>

#include "NetWork/NetworkManager.h"
#include "CoreFight/PlayLayer.h"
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
constexpr int cityGuideResumesAt = 3;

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

// Points regained since the last reply are the player's now; the clock of the next point moves on by as
// many, so that they are not added again.
void takeRegainedStamina() {
    auto* game = CGameData::getInstance();
    int regained = game->getNowStaminaRev();
    game->myMaster->stamina += regained;
    game->nextRecoverStaminaTime += regained * game->staminaRecoverGapMin * 60;
}

// Battles share the skill manager and the pools of effects: one leaves before the next is built. It may be
// the one that asks, so it lives on for this frame.
void leaveBattleBefore(int next, Layer* screen) {
    if ((next != Stage::Battle && next != Stage::TestBattle) || !dynamic_cast<PlayLayer*>(screen)) return;
    screen->retain();
    screen->autorelease();
    screen->removeFromParent();
}

// The step that ends a guide is one of the guider's own: it lives until that has returned.
void giveUp(FunctionGuide*& guider) {
    if (guider) guider->autorelease();
    guider = nullptr;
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
    delete instance;
    instance = nullptr;
}

void SceneManager::Init() {
    m_rootScene = Scene::create();
    Director::getInstance()->runScene(m_rootScene);
}

bool SceneManager::RunScece(enum_LyaerStage stage) {
    if (stage == Stage::Start) return RunScece(Stage::Updater);
    if (m_lastStage == Stage::Hub && stage == Stage::Hub) return false;

    if (stage < 0 || stage > Stage::GuideStory) {
        log("no screen for stage %d", static_cast<int>(stage));
        return false;
    }
    if (m_lastStage == Stage::Hub) takeRegainedStamina();
    log("gotoScene___________________%d", static_cast<int>(stage));
    bool isLogin = stage == Stage::Login || stage == Stage::Login2 || stage == Stage::Login3;
    if (isLogin) NetworkManager::getInstance()->forgetRequests();
    leaveBattleBefore(stage, m_curLayer);
    auto* game = CGameData::getInstance();
    game->isTestFight = stage == Stage::TestBattle;
    if (game->isTestFight) game->initTestData();
    Layer* screen = createStage(stage);
    if (!screen) {
        log("stage %d could not be built", static_cast<int>(stage));
        return false;
    }

    m_curLayer = screen;
    m_curStage = stage;
    auto* guided = dynamic_cast<UIBaseLayer*>(screen);
    if (isGuideThis(stage) && guided) {
        AttachUI(guided);
        AcceptUI(m_guider);
    }
    if (stage != Stage::BattleLoading) m_lastStage = stage;
    Layouts::forget();

    Scene* scene = stage == Stage::Battle ? Scene::createWithPhysics(battleGravity) : Scene::create();
    scene->addChild(screen);
    if (guided) guided->addKeyboard();
    Director::getInstance()->replaceScene(scene);
    return true;
}

bool SceneManager::isGuideThis(int stage) {
    auto* game = CGameData::getInstance();
    auto begin = [&](const std::string& flag, enum_Guider_State id) {
        game->guideFlagName = flag;
        m_guider = NoviceGuideManager::getInstance()->CreateNewBieGuider(id);
        return true;
    };
    if (game->isFunctionGuide) {
        for (const newBieMap& flag : game->guideFlags) {
            for (const GuideRule& rule : guideRules()) {
                bool isHere = std::find(rule.stages.begin(), rule.stages.end(), stage) != rule.stages.end();
                if (flag.name != rule.flag || flag.value <= rule.above || !isHere) continue;
                if (stage == Stage::TeamFormation && !fitsTeamScreen(flag.name, m_armyMode)) continue;
                if (flag.name == "city" && stage == Stage::CityHub) {
                    MaskLayer::getInstance()->guidePhase = cityGuideResumesAt;
                }
                return begin(rule.flag, rule.guider);
            }
        }
    }
    if (stage != Stage::TeamFormation) return false;
    bool isArena = m_armyMode == ArmyMode::Arena;
    const char* flag = isArena ? "team_index_special" : "team_index_normal";
    if (game->valueOfNewBieType(flag) <= 0) return false;
    return begin(flag, isArena ? GuiderId::ArenaFlag : GuiderId::NormalFlag);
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
    m_guider =
        NoviceGuideManager::getInstance()->CreateNewBieGuider(static_cast<enum_Guider_State>(m_newBieStep));
    auto* screen = dynamic_cast<UIBaseLayer*>(m_curLayer.get());
    if (!m_guider || !screen) return;
    AttachUI(screen);
    AcceptUI(m_guider);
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
