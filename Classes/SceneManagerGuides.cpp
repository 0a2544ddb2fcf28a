// Starts and ends tutorials. Most of them explain a screen when the player opens it for the first time.
// Before these, a new player fights eight scripted battles, each with its own tutorial.
#include <algorithm>

#include "CurrentGuide.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "Stages.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/NoviceGuideManager.h"
#include "UI/UIBaseLayer.h"

namespace {

// A tutorial that explains a screen. The server sends a value for each tutorial that the player has not
// finished. The tutorial starts if this value is greater than `above`.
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
    if (flag == "invade") {  // this tutorial starts on the city war screen and continues here
        return armyMode != ArmyMode::Arena && CGameData::getInstance()->guideFlagName == "invade";
    }
    return true;
}

// Returns the tutorial for this screen, or null. If several tutorials match, takes the first one in
// `guideFlags`.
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

// Returns the tutorial about the flag that a team carries, or null. On the team screen, it runs even if
// tutorials are switched off (`isFunctionGuide`).
const GuideRule* teamGuide(int armyMode) {
    static const GuideRule special{"team_index_special", 0, {}, GuiderId::ArenaFlag};
    static const GuideRule normal{"team_index_normal", 0, {}, GuiderId::NormalFlag};
    const GuideRule& rule = armyMode == ArmyMode::Arena ? special : normal;
    return CGameData::getInstance()->valueOfNewBieType(rule.flag) > rule.above ? &rule : nullptr;
}

}  // namespace

void startGuide(enum_Guider_State id) {
    endGuide();
    SceneManager::getInctanse()->m_guider = NoviceGuideManager::getInstance()->CreateNewBieGuider(id);
}

// The tutorial may be calling this function itself, so it stays alive until the end of the frame.
void endGuide() {
    FunctionGuide*& guider = SceneManager::getInctanse()->m_guider;
    MaskLayer::getInstance()->forget(guider);
    if (guider) guider->autorelease();
    guider = nullptr;
}

// --- Tutorials that explain a screen

// Starts the tutorial of this screen, if one is waiting. Returns false if there is none.
bool SceneManager::isGuideThis(int stage) {
    auto* game = CGameData::getInstance();
    const GuideRule* rule = game->isFunctionGuide ? waitingGuide(stage, m_armyMode) : nullptr;
    if (!rule && stage == Stage::TeamFormation) rule = teamGuide(m_armyMode);
    if (!rule) return false;
    game->guideFlagName = rule->flag;
    startGuide(rule->guider);
    return true;
}

// Shows the current tutorial on this screen.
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

// Ends the tutorial because the player has left its screen. At the last step, `guideEndBlocked` is set, and
// the tutorial ends by itself.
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

// Ends the tutorial and tells the server, so that it is never shown again.
void SceneManager::DetachFlagUI() {
    auto* game = CGameData::getInstance();
    game->isFunctionGuide = false;
    if (!game->guideFlagName.empty()) {
        game->setValueOfNewBieType(game->guideFlagName, 0);
        RequestData::getInstance()->send_NewBieEndFlag(game->guideFlagName);
    }
    initNewBie();
    endGuide();
}

// --- Scripted battles

// Starts the tutorial of the scripted battle that has just opened.
void SceneManager::initGuide() {
    const bool isBeforeFirstBattle = isLogin(m_curStage) || m_curStage == Stage::RoleCreation;
    if (!m_isNewBie || isBeforeFirstBattle) return;
    startGuide(
        static_cast<enum_Guider_State>(m_newBieStep));  // the first tutorials are those of these battles
    auto* screen = dynamic_cast<UIBaseLayer*>(m_curLayer.get());
    if (m_guider && screen) newBieGuideThisLayer(screen);
}

// A scripted battle is over. The reply to this request starts the next one.
void SceneManager::DetachUI(UIBaseLayer* screen) {
    ++m_newBieStep;
    RequestData::getInstance()->send_NewBieStep(m_newBieStep);
    std::erase_if(m_guideLayers, [&](const auto& guided) { return guided.get() == screen; });
    endGuide();
}
