// Starts and ends tutorials. Most of them explain a screen when the player opens it for the first time.
// Before these, a new player fights eight scripted battles, each with its own tutorial.
//
// `RunScece` starts the tutorial of a new screen (`isGuideThis`) and shows it there (`newBieGuideThisLayer`).
// It ends after its last step (`DetachFlagUI`), or when the player leaves the screen (`endThisNewBieGuide`).
//
// These members of `CGameData` describe the state of a tutorial that explains a screen:
// - `guideFlags`: the tutorials that the player has not finished, as the server has sent them
// - `isFunctionGuide`: the next screen may start its tutorial. `enableGuide` sets it.
// - `guideFlagName`: the current tutorial; still set after its end, because the reply to the report needs it
// - `guideEndBlocked`: the tutorial has reached its last step, so leaving the screen does not end it again
#include <algorithm>
#include <utility>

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

// A tutorial that explains a screen. The server sends the name and a value for each tutorial that the player
// has not finished. Most tutorials may start as soon as there is a value. Others first have a low value,
// which the server raises when the player is ready.
struct Tutorial {
    const char* name;
    enum_Guider_State guider;
    std::vector<int> stages;  // the screens on which it can start
    int smallestValue = 1;    // the tutorial only starts if its flag has at least this value
};

const std::vector<Tutorial>& tutorialsOfScreens() {
    static const std::vector<Tutorial> tutorials{
        {"city", GuiderId::City, {Stage::CityHub, Stage::WorldMap}},
        {"opencity", GuiderId::OpenCity, {Stage::WorldMap}},
        {"cards", GuiderId::HandBook, {Stage::Handbook}},
        {"task", GuiderId::TaskLayer, {Stage::Tasks}},
        {"pvp", GuiderId::Pvp, {Stage::TeamFormation}},
        {"arena_pve", GuiderId::Arena, {Stage::ArenaEntrance, Stage::ArenaDraft}},
        {"arena_pvp", GuiderId::ArenaPvp, {Stage::ArenaEntrance, Stage::ArenaTicket}},
        {"invade", GuiderId::CityFight, {Stage::CityWar, Stage::TeamFormation}},
        {"charactor", GuiderId::MainUser, {Stage::Profile}},
        {"gacha", GuiderId::GachaCard, {Stage::CardDraw}},
        {"conquer", GuiderId::Conquer, {Stage::ConquestMap, Stage::TeamFormation, Stage::WorldMap}},
        {"challenge", GuiderId::Challenge, {Stage::CityHub}, /*smallestValue=*/6},
    };
    return tutorials;
}

// The team screen has several modes, and not every tutorial fits all of them.
bool fitsTeamScreen(const std::string& name, int armyMode) {
    if (name == "pvp") return armyMode == ArmyMode::Ladder;
    // This tutorial starts on the city war screen, which sets `guideFlagName`, and continues here.
    if (name == "invade") {
        return armyMode != ArmyMode::Arena && CGameData::getInstance()->guideFlagName == "invade";
    }
    return true;
}

bool canStart(const Tutorial& tutorial, int stage, int armyMode) {
    const bool isHere = std::ranges::count(tutorial.stages, stage) > 0;
    return isHere && (stage != Stage::TeamFormation || fitsTeamScreen(tutorial.name, armyMode));
}

// Returns the first unfinished tutorial in `guideFlags` that can start on this screen, or null.
const Tutorial* waitingTutorial(int stage, int armyMode) {
    for (const newBieMap& unfinished : CGameData::getInstance()->guideFlags) {
        for (const Tutorial& tutorial : tutorialsOfScreens()) {
            const bool isWaiting =
                unfinished.name == tutorial.name && unfinished.value >= tutorial.smallestValue;
            if (isWaiting && canStart(tutorial, stage, armyMode)) return &tutorial;
        }
    }
    return nullptr;
}

// Returns the tutorial about the city flag that a team carries, or null if the player has finished it.
const Tutorial* cityFlagTutorial(int stage, int armyMode) {
    static const Tutorial inArena{"team_index_special", GuiderId::ArenaFlag, {Stage::TeamFormation}};
    static const Tutorial elsewhere{"team_index_normal", GuiderId::NormalFlag, {Stage::TeamFormation}};
    const Tutorial& tutorial = armyMode == ArmyMode::Arena ? inArena : elsewhere;
    const bool isWaiting =
        CGameData::getInstance()->valueOfNewBieType(tutorial.name) >= tutorial.smallestValue;
    return isWaiting && canStart(tutorial, stage, armyMode) ? &tutorial : nullptr;
}

// Returns the tutorial that starts on this screen, or null. Most tutorials only start if another screen has
// enabled them, but those about city flags always do.
const Tutorial* tutorialFor(int stage, int armyMode) {
    const bool isEnabled = CGameData::getInstance()->isFunctionGuide;
    const Tutorial* tutorial = isEnabled ? waitingTutorial(stage, armyMode) : nullptr;
    return tutorial ? tutorial : cityFlagTutorial(stage, armyMode);
}

}  // namespace

void startGuide(enum_Guider_State id) {
    endGuide();
    SceneManager::getInctanse()->m_guider = NoviceGuideManager::getInstance()->CreateNewBieGuider(id);
}

// The tutorial may be calling this function itself, so it stays alive until the end of the frame.
void endGuide() {
    FunctionGuide* ended = std::exchange(SceneManager::getInctanse()->m_guider, nullptr);
    if (!ended) return;
    MaskLayer::getInstance()->forget(ended);
    ended->autorelease();
}

// --- Tutorials that explain a screen

// Despite its name, starts the tutorial of this screen. Returns false if no tutorial is waiting.
bool SceneManager::isGuideThis(int stage) {
    const Tutorial* tutorial = tutorialFor(stage, m_armyMode);
    if (!tutorial) return false;
    CGameData::getInstance()->guideFlagName = tutorial->name;
    startGuide(tutorial->guider);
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

// Ends the tutorial because the player has left its screen.
void SceneManager::endThisNewBieGuide() {
    if (CGameData::getInstance()->guideEndBlocked) return;
    MaskLayer::getInstance()->guideStep = 0;
    MaskLayer::getInstance()->DetachMaskLayer();
    DetachFlagUI();
}

// Ends the tutorial and tells the server, so that it is never shown again.
void SceneManager::DetachFlagUI() {
    auto* game = CGameData::getInstance();
    game->isFunctionGuide = false;
    if (!game->guideFlagName.empty()) {
        game->setValueOfNewBieType(game->guideFlagName, 0);
        RequestData::getInstance()->send_NewBieEndFlag(game->guideFlagName);
        // `guideFlagName` stays set, because `pare_NewBieEndFlagBack` needs it.
    }
    initNewBie();
    endGuide();
}

// --- Scripted battles

// Starts the tutorial of the scripted battle that has just opened.
void SceneManager::initGuide() {
    const bool isBeforeFirstBattle = isLogin(m_curStage) || m_curStage == Stage::RoleCreation;
    if (!m_isNewBie || isBeforeFirstBattle) return;
    startGuide(static_cast<enum_Guider_State>(GuiderId::FightOne + m_newBieStep));
    auto* screen = dynamic_cast<UIBaseLayer*>(m_curLayer.get());
    if (m_guider && screen) newBieGuideThisLayer(screen);
}

// Ends a scripted battle. The reply to `send_NewBieStep` starts the next one.
void SceneManager::DetachUI(UIBaseLayer* screen) {
    ++m_newBieStep;
    RequestData::getInstance()->send_NewBieStep(m_newBieStep);
    std::erase_if(m_guideLayers, [&](const auto& guided) { return guided.get() == screen; });
    endGuide();
}
