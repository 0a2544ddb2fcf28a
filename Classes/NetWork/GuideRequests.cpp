// Requests for the tutorials: a new player's scripted battles, and later the tutorials that explain a screen.
//
// Each scripted battle runs through these functions:
//
// 1. `requestScriptedBattle` sends the request, after the login or after the previous battle.
// 2. The reply calls `enterScriptedBattle`, which creates the player's team and opens the loading screen.
// 3. At the end of the battle, `SceneManager` increases `m_newBieStep` and reports it (`send_NewBieStep`).
// 4. The reply to that calls `gotoNextNewBiestep`, which requests the next battle.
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

// The steps of the tutorial: 0 to 7 are the scripted battles, 8 explains the team screen, and 9 is one more
// battle, for which no team is prescribed.
constexpr int lastScriptedBattle = GuiderId::FightEight, teamStep = 8, extraBattle = 9;

struct ScriptedCard {
    std::string id;
    int level;
};
// The player's team in each scripted battle.
const std::vector<ScriptedCard> scriptedTeams[lastScriptedBattle + 1]{
    {},  // the first battle uses the player's own team
    {{"2_card", 15}, {"104_card", 15}},
    {{"2_card", 1}, {"104_card", 15}, {"4_card", 1}},
    {{"3_card", 15}},
    {{"3_card", 15}, {"4_card", 15}},
    {{"106_card", 15}},
    {{"109_card", 15}, {"2_card", 15}},
    {{"106_card", 15}, {"2_card", 15}, {"3_card", 15}, {"4_card", 15}},
};

// Creates the player's team for a scripted battle. `MaskLayer` owns it until the end of the battle, because
// that layer outlives the screens of the tutorial.
void createScriptedTeam(int step) {
    if (step <= 0 || step > lastScriptedBattle) return;
    std::vector<std::string> ids;
    std::vector<int> levels;
    for (const auto& [id, level] : scriptedTeams[step]) {
        ids.push_back(id);
        levels.push_back(level);
    }
    auto* owner = MaskLayer::getInstance();
    owner->dropScriptedTeam();
    owner->tutorialMaster = owned(new Master);
    Master* side = owner->tutorialMaster;
    side->setArmy(owned(new Army));
    side->createArmy(ids, side->army, /*isOwnSide=*/true, levels);
}

void requestScriptedBattle() {
    CGameData::getInstance()->fightType = FightType::Conquest;
    RequestData::getInstance()->send_fightStart(/*teamIndex=*/0, /*flagId=*/"0");
}

}  // namespace

// Opens the player's first screen after the login.
void RequestData::gotoMianOrNewBie() {
    SceneManager* scenes = SceneManager::getInctanse();
    const bool hasFinished = !scenes->m_isNewBie || scenes->m_newBieStep > extraBattle;
    if (hasFinished) {
        scenes->RunScece(Stage::Hub);
    } else if (scenes->m_newBieStep == teamStep) {
        CGameData::getInstance()->fightType = FightType::Conquest;
        scenes->m_armyMode = ArmyMode::Normal;
        scenes->RunScece(Stage::TeamFormation);
    } else {
        requestScriptedBattle();
    }
}

// --- The scripted battles

void RequestData::send_NewBieStep(int step) {
    send(RequestKind::NewBieStep, RequestText().add("step", step).addPlayer());
}

void RequestData::gotoNextNewBiestep() {
    const SceneManager* scenes = SceneManager::getInctanse();
    const bool isBattleNext = scenes->m_isNewBie && scenes->m_newBieStep <= lastScriptedBattle;
    if (!isBattleNext) return post("cmd_endfight");  // shows the result of the last battle
    requestScriptedBattle();
}

// Opens the first battle directly, and each later battle after its story.
void RequestData::enterScriptedBattle() {
    SceneManager* scenes = SceneManager::getInctanse();
    const int step = scenes->m_newBieStep;
    const bool isFirst = step == 0;
    if (!isFirst) {
        createScriptedTeam(step);
        scenes->m_nextStage = Stage::GuideStory;
    }
    CGameData::getInstance()->loadingToBattle = isFirst;
    scenes->RunScece(Stage::BattleLoading);
}

// --- Tutorials that explain a screen

void RequestData::send_NewBieEndFlag(const std::string& flag) {
    send(RequestKind::GuideFlagEnd, RequestText().add("flag", flag).addPlayer());
}

// Runs when the server has recorded the end of a tutorial. If the player has completed the tutorial about
// cities, tells the open city's screen to make this city the capital.
void RequestData::pare_NewBieEndFlagBack(Json) {
    CGameData* game = CGameData::getInstance();
    const bool isAtLastStep = game->guideEndBlocked;  // false if the player has left the screen instead
    if (!isAtLastStep) return;
    const bool isCityTutorial = game->guideFlagName == "city";
    game->guideFlagName.clear();
    if (isCityTutorial) post("newbiesetmaincity");
}

// --- Functions for apps that use the game as a library
//
// In these names, battles are numbered from one, but steps from zero.

void RequestData::SetNewBieArmyTwo() {
    createScriptedTeam(1);
}
void RequestData::SetNewBieArmyThree() {
    createScriptedTeam(2);
}
void RequestData::SetNewBieArmyFour() {
    createScriptedTeam(3);
}
void RequestData::SetNewBieArmyFive() {
    createScriptedTeam(4);
}
void RequestData::SetNewBieArmySix() {
    createScriptedTeam(5);
}
void RequestData::SetNewBieArmySeven() {
    createScriptedTeam(6);
}
void RequestData::SetNewBieArmyEight() {
    createScriptedTeam(7);
}
