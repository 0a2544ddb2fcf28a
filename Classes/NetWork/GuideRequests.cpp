// Requests for the tutorials: a new player's scripted battles, and later the tutorials of single screens.
#include "CoreFight/Cards/Army.h"
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/NotificationCenter.h"

namespace {

// The steps of the tutorial: 0 to 7 are the scripted battles, the next one explains the team screen.
constexpr int lastScriptedBattle = 7, teamStep = 8, extraBattle = 9;

// The player's team in a scripted battle.
struct ScriptedTeam {
    std::vector<std::string> ids;
    std::vector<int> levels;
};
const std::vector<ScriptedTeam> scriptedTeams{
    {},  // the first battle uses the player's own team
    {{"2_card", "104_card"}, {15, 15}},
    {{"2_card", "104_card", "4_card"}, {1, 15, 1}},
    {{"3_card"}, {15}},
    {{"3_card", "4_card"}, {15, 15}},
    {{"106_card"}, {15}},
    {{"109_card", "2_card"}, {15, 15}},
    {{"106_card", "2_card", "3_card", "4_card"}, {15, 15, 15, 15}},
};

// The mask owns the team, because it outlives the screens of the tutorial.
void wearTeamOf(int step) {
    if (step <= 0 || step > lastScriptedBattle) return;
    const ScriptedTeam& team = scriptedTeams[static_cast<size_t>(step)];
    MaskLayer::getInstance()->dropScriptedTeam();
    Master* side = MaskLayer::getInstance()->tutorialMaster = owned(new Master);
    side->setArmy(owned(new Army));
    side->createArmy(team.ids, side->army, true, team.levels);
}

void startScriptedBattle() {
    constexpr int team = 0;
    CGameData::getInstance()->fightType = FightType::Conquest;
    RequestData::getInstance()->send_fightStart(team, "0");
}

}  // namespace

// Opens the player's first screen after the login.
void RequestData::gotoMianOrNewBie() {
    SceneManager* scenes = SceneManager::getInctanse();
    if (!scenes->m_isNewBie || scenes->m_newBieStep > extraBattle) {
        scenes->RunScece(Stage::Hub);
    } else if (scenes->m_newBieStep == teamStep) {
        CGameData::getInstance()->fightType = FightType::Conquest;
        scenes->m_armyMode = ArmyMode::Normal;
        scenes->RunScece(Stage::TeamFormation);
    } else {
        startScriptedBattle();
    }
}

// --- The scripted battles

void RequestData::send_NewBieStep(int step) {
    send(RequestKind::NewBieStep, RequestText().add("step", step).player());
}

void RequestData::gotoNextNewBiestep() {
    const SceneManager* scenes = SceneManager::getInctanse();
    const bool isBattleNext = scenes->m_isNewBie && scenes->m_newBieStep <= lastScriptedBattle;
    if (!isBattleNext) return post("cmd_endfight");  // shows the result of the last battle
    startScriptedBattle();
}

// The first battle starts at once. A story is shown before the others.
void RequestData::enterScriptedBattle() {
    SceneManager* scenes = SceneManager::getInctanse();
    const int step = scenes->m_newBieStep;
    const bool isFirst = step == 0;
    if (!isFirst) {
        wearTeamOf(step);
        scenes->m_nextStage = Stage::GuideStory;
    }
    CGameData::getInstance()->loadingToBattle = isFirst;
    scenes->RunScece(Stage::BattleLoading);
}

void RequestData::SetNewBieArmyTwo() {
    wearTeamOf(1);
}
void RequestData::SetNewBieArmyThree() {
    wearTeamOf(2);
}
void RequestData::SetNewBieArmyFour() {
    wearTeamOf(3);
}
void RequestData::SetNewBieArmyFive() {
    wearTeamOf(4);
}
void RequestData::SetNewBieArmySix() {
    wearTeamOf(5);
}
void RequestData::SetNewBieArmySeven() {
    wearTeamOf(6);
}
void RequestData::SetNewBieArmyEight() {
    wearTeamOf(7);
}

// --- Tutorials of single screens

void RequestData::send_NewBieEndFlag(const std::string& flag) {
    send(RequestKind::GuideFlagEnd, RequestText().add("flag", flag).player());
}

// After the last step of the city's tutorial, its screen chooses the capital. For all other tutorials,
// nothing is left to do.
void RequestData::pare_NewBieEndFlagBack(Json) {
    CGameData* game = CGameData::getInstance();
    const bool isAtLastStep = game->guideEndBlocked;
    if (!isAtLastStep) return;
    const std::string ended = std::exchange(game->guideFlagName, "");
    if (ended == "city") post("newbiesetmaincity");
}
