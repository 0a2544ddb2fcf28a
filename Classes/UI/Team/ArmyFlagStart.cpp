// The buttons of the team screen outside the arena: they start a battle, open the ranking of the ladder, or
// lead back to the previous screen.
//
// A battle starts in these steps:
// 1. `startOrWarn` checks the stamina, and asks for a confirmation if there is room for another card.
// 2. `StartGameBtnCB` checks the team and sends the request. On the ladder, this request only saves the team.
// 3. `StartGame` opens the battle when the reply has arrived. On the ladder, `sendNewArmflagcallback` opens
//    the search for an opponent instead (`waitForOpponent`).
//
// The arena also uses the functions of the third step.
#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/DataAnalysis.h"
#include "SceneManager.h"
#include "UI/Arena/pvpWaitLayer.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/Profile/RankUI.h"
#include "UI/ScreenTools.h"
#include "UI/Team/armyflaglayer.h"
#include "engine/base/Format.h"

namespace {

constexpr int popupZ = 100000;

// Tells the analysis service that the player has tapped the start button, even if no battle follows.
void reportMission() {
    constexpr int begins = 1;
    const auto* game = CGameData::getInstance();
    if (game->fightType == FightType::Conquest) {
        DataAnalysis::getInstance()->MissionState(
            begins, format("PVE_%s_%d", game->currentCityId, game->currentStage), "");
    } else if (game->fightType == FightType::Ladder) {
        DataAnalysis::getInstance()->MissionState(begins, "PVP", "");
    }
}

// --- Guides

// Ends the guide if the player has too little stamina for the battle. The guide blocks everything except the
// start button, so the player would be stuck. It starts over the next time the player comes here from the
// hub.
void endGuideWithoutBattle() {
    MaskLayer::getInstance()->DetachMaskLayer();
    CGameData::getInstance()->isFunctionGuide = false;
}

// True if the running guide has led the player to this battle, so the battle is its next step.
bool isGuideWaitingForBattle(bool isArena) {
    if (isCurrentGuide("invade")) return true;
    if (isArena) return isCurrentGuide("team_index_special");
    return isCurrentGuide("conquer") || isCurrentGuide("team_index_normal");
}

// True if a guide explains the team screen or has led the player there. It ends when they leave.
bool isGuideRunning(int fightType) {
    if (isGuideUnfinished("team_index_normal")) return true;
    if (fightType == FightType::CityWar) return isCurrentGuide("invade");
    return fightType == FightType::Ladder && isCurrentGuide("pvp");
}

// Returns to the screen where the player chose the battle, and ends the guide that explains the team screen.
void returnToPreviousScreen() {
    auto* game = CGameData::getInstance();
    auto* scenes = SceneManager::getInctanse();
    const bool endsGuide = isGuideRunning(game->fightType);
    if (game->fightType == FightType::CityWar) {
        if (endsGuide) game->returnToCityWar = true;  // the reply opens the city war and ends the guide
        return RequestData::getInstance()->send_CityWarInfo();
    }
    if (endsGuide) scenes->endThisNewBieGuide();
    switch (game->fightType) {
        case FightType::ChallengeRoom: scenes->RunScece(Stage::Challenge); break;
        case FightType::Ladder: scenes->RunScece(Stage::Hub); break;
        default: scenes->RunScece(Stage::ConquestMap); break;
    }
}

}  // namespace

void armyflaglayer::httpButtonClickCallback(Ref* button) {
    if (ignoresTaps()) return;
    playClick();
    switch (static_cast<Node*>(button)->getTag()) {
        case Start: startOrWarn(); break;
        case Leave:
            beginRequest(Leave);
            save();
            break;
        case ShowRanking:
            beginRequest(ShowRanking);
            RequestData::getInstance()->send_checkPvpRank();
            break;
        default: break;
    }
}

// --- Starting a battle

void armyflaglayer::startOrWarn() {
    reportMission();
    const Master* player = CGameData::getInstance()->myMaster;
    if (staminaCost > player->stamina) {
        endGuideWithoutBattle();
        return tellTooLittleStamina();
    }
    const bool isGuidedStart = isGuideEnabled("conquer") && !hasGuidedStart;
    if (couldAddCard() && !isGuidedStart) {
        // "Your team has room for more cards. Fight anyway?"
        return CreateTIPLayer(textOf("key650"), {this, &armyflaglayer::startAnyway}, TIPLayer::CancelAndOk);
    }
    StartGameBtnCB();
    if (isGuidedStart) {
        hasGuidedStart = true;
        continueGuide("conquer");  // last, so that the battle does not wait for the guide's request
    }
}

void armyflaglayer::tellTooLittleStamina() {
    CreateTIPLayer(translated("体力不足！"));  // "Not enough stamina!"
}

// True if a slot is empty although the player owns another card. False for an empty team, which cannot fight.
bool armyflaglayer::couldAddCard() const {
    int cardsInTeam = 0, ownCardsInTeam = 0;
    for (size_t slot = 0; slot < TeamSlots::count; ++slot) {
        if (!slots.cardIn(slot)) continue;
        ++cardsInTeam;
        const bool isLent = isSlotLocked(slot);
        if (!isLent) ++ownCardsInTeam;
    }
    int allOwnCards = 0;
    for (const CardSprite* card : CGameData::getInstance()->myMaster->cards) allOwnCards += card->num;
    const bool hasRoom = cardsInTeam < static_cast<int>(TeamSlots::count);
    return cardsInTeam > 0 && hasRoom && allOwnCards > ownCardsInTeam;
}

void armyflaglayer::startAnyway(Ref*) {
    StartGameBtnCB();
}

void armyflaglayer::StartGameBtnCB() {
    beginRequest(Start);
    storeTeam();  // before `requestBattle`, whose request takes the cards from the army
    if (slots.cards().empty() && !isTeamFromRoom) {
        endRequest();
        return CreateTIPLayer(translated("请先选择英雄上阵!"));  // "Choose a card for your team first."
    }
    if (mode != ArmyMode::Ladder) return requestBattle();
    save();
    if (isCurrentGuide("pvp")) continueGuide("pvp");
}

// Asks the server for a battle that is not on the ladder. The request also saves the player's own team.
void armyflaglayer::requestBattle() {
    auto* game = CGameData::getInstance();
    auto* requests = RequestData::getInstance();
    if (isTeamFromRoom) {
        game->fightCardIds = slots.ids();
    } else {
        rememberAsSent();
    }
    game->isRealPvp = false;
    if (game->fightType == FightType::CityWar) {
        const int history = game->cityWarInfo ? game->cityWarInfo->historyIndex : 0;
        return requests->send_CityWarFightStart(teamIndex, flagId, history);
    }
    requests->send_fightStart(teamIndex, flagId);
}

// The server has prepared the battle, in the arena or elsewhere.
void armyflaglayer::StartGame(Ref*) {
    // If the reply was late, the player may already have tapped on the back button.
    if (request.action == Leave) return returnToPreviousScreen();
    if (request.action != Start && request.action != ArenaFight) return;
    if (isGuideWaitingForBattle(mode == ArmyMode::Arena)) MaskLayer::getInstance()->MaskCallbackTarget();
    CGameData::getInstance()->loadingToBattle = true;
    SceneManager::getInctanse()->RunScece(Stage::BattleLoading);
}

// Opens the search for an opponent, for duels on the ladder and in the arena.
void armyflaglayer::waitForOpponent() {
    const bool isLadder = mode == ArmyMode::Ladder;
    HelperPVP::getInstance()->setUrlPath(isLadder);
    addChild(pvpWaitLayer::create(), popupZ + 1);
}

// --- The ranking

// Called when the ranking has arrived, and again when the player has closed it. Its button is hidden in the
// meantime.
void armyflaglayer::rankShow(Ref*) {
    endRequest();
    if (!rankButton) return;
    const bool opens = rankButton->isVisible();
    rankButton->setVisible(!opens);
    if (opens) addChild(RankUI::create(), popupZ);
}

// --- Leaving

void armyflaglayer::leaveSaved(Ref*) {
    returnToPreviousScreen();
}
