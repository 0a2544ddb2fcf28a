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

// The step after the scripted battles explains the team screen.
constexpr int lastScriptedBattle = 7, teamStep = 8, extraBattle = 9;

}  // namespace

// Opens the player's first screen after the login.
void RequestData::gotoMianOrNewBie() {
    SceneManager* scenes = SceneManager::getInctanse();
    if (!scenes->m_isNewBie) {
        scenes->RunScece(Stage::Hub);
        return;
    }
    CGameData::getInstance()->fightType = FightType::Conquest;
    if (scenes->m_newBieStep == teamStep) {
        scenes->m_armyMode = ArmyMode::Normal;
        scenes->RunScece(Stage::TeamFormation);
    } else if (scenes->m_newBieStep <= extraBattle) {
        send_fightStart(0, "0");
    }
}

// --- The scripted battles

void RequestData::send_NewBieStep(int step) {
    send(RequestKind::NewBieStep, RequestText().add("step", step).player());
}

void RequestData::gotoNextNewBiestep() {
    const SceneManager* scenes = SceneManager::getInctanse();
    if (!scenes->m_isNewBie || scenes->m_newBieStep > lastScriptedBattle) {
        post("cmd_endfight");
        return;
    }
    CGameData::getInstance()->fightType = FightType::Conquest;
    send_fightStart(0, "0");
}

// The first battle starts at once, with the player's own team. The others have teams of their own, and a
// story is shown before them.
void RequestData::enterScriptedBattle() {
    SceneManager* scenes = SceneManager::getInctanse();
    int step = scenes->m_newBieStep;
    switch (step) {
        case 1: SetNewBieArmyTwo(); break;
        case 2: SetNewBieArmyThree(); break;
        case 3: SetNewBieArmyFour(); break;
        case 4: SetNewBieArmyFive(); break;
        case 5: SetNewBieArmySix(); break;
        case 6: SetNewBieArmySeven(); break;
        case 7: SetNewBieArmyEight(); break;
        default: break;
    }
    CGameData::getInstance()->loadingToBattle = step == 0;
    if (step != 0) scenes->m_nextStage = Stage::GuideStory;
    scenes->RunScece(Stage::BattleLoading);
}

void RequestData::wearScriptedTeam(const std::vector<std::string>& ids, const std::vector<int>& levels) {
    MaskLayer::getInstance()->dropScriptedTeam();
    Master* side = MaskLayer::getInstance()->tutorialMaster = owned(new Master);
    side->setArmy(owned(new Army));
    side->createArmy(ids, side->army, true, levels);
}

void RequestData::SetNewBieArmyTwo() {
    wearScriptedTeam({"2_card", "104_card"}, {15, 15});
}
void RequestData::SetNewBieArmyThree() {
    wearScriptedTeam({"2_card", "104_card", "4_card"}, {1, 15, 1});
}
void RequestData::SetNewBieArmyFour() {
    wearScriptedTeam({"3_card", "", "", ""}, {15, 15, 15, 15});
}
void RequestData::SetNewBieArmyFive() {
    wearScriptedTeam({"3_card", "4_card", "", ""}, {15, 15, 15, 15});
}
void RequestData::SetNewBieArmySix() {
    wearScriptedTeam({"106_card", "", "", ""}, {15, 15, 15, 15});
}
void RequestData::SetNewBieArmySeven() {
    wearScriptedTeam({"109_card", "2_card", "", ""}, {15, 15, 15, 15});
}
void RequestData::SetNewBieArmyEight() {
    wearScriptedTeam({"106_card", "2_card", "3_card", "4_card"}, {15, 15, 15, 15});
}

// --- Tutorials of single screens

void RequestData::send_NewBieEndFlag(const std::string& flag) {
    send(RequestKind::GuideFlagEnd, RequestText().add("flag", flag).player());
}

// After the city's tutorial, its screen chooses the capital. For all other tutorials, nothing is left to do.
void RequestData::pare_NewBieEndFlagBack(Json) {
    CGameData* game = CGameData::getInstance();
    if (!game->guideEndBlocked) return;
    std::string ended = std::exchange(game->guideFlagName, "");
    if (ended == "city") post("newbiesetmaincity");
}
