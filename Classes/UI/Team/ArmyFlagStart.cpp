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
#include <algorithm>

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

// True if the running guide has led the player to this battle, so the battle is its next step.
bool isGuideWaitingForBattle(bool isArena) {
    if (isCurrentGuide("invade")) return true;
    if (isArena) return isCurrentGuide("team_index_special");
    return isCurrentGuide("conquer") || isCurrentGuide("team_index_normal");
}

}  // namespace

void armyflaglayer::httpButtonClickCallback(Ref* button) {
    if (isTracking || isRequesting) return;
    playClick();
    switch (static_cast<Node*>(button)->getTag()) {
        case Start: return startOrWarn();
        case Leave: beginRequest(Leave); return save();
        case ShowRanking: beginRequest(ShowRanking); return RequestData::getInstance()->send_checkPvpRank();
        default: return;
    }
}

// --- Starting a battle

void armyflaglayer::startOrWarn() {
    reportMission();
    const Master* player = CGameData::getInstance()->myMaster;
    if (staminaCost > player->stamina) {
        // While the guide runs, the player can only tap on this button. They have to wait for new stamina, so
        // the guide ends. It starts over when they come from the hub again.
        MaskLayer::getInstance()->DetachMaskLayer();
        CGameData::getInstance()->isFunctionGuide = false;
        return tellTooLittleStamina();
    }
    if (isGuideEnabled("conquer") && isFirstGuidedStart) {
        isFirstGuidedStart = false;
        startAnyway(nullptr);  // first, because the battle would have to wait for the guide's own request
        return continueGuide("conquer");
    }
    if (couldAddCard()) {
        // "Your team has room for more cards. Fight anyway?"
        return CreateTIPLayer(textOf("key650"), {this, &armyflaglayer::startAnyway}, TIPLayer::CancelAndOk);
    }
    startAnyway(nullptr);
}

void armyflaglayer::tellTooLittleStamina() {
    CreateTIPLayer(translated("体力不足！"));
}

// True if a slot is empty although the player owns another card. False for an empty team, which cannot fight.
bool armyflaglayer::couldAddCard() const {
    int cardsInTeam = 0, ownCardsInTeam = 0;
    for (size_t slot = 0; slot < slotCount; ++slot) {
        if (!slots[slot]) continue;
        ++cardsInTeam;
        const bool isLent = isSlotLocked(slot);
        if (!isLent) ++ownCardsInTeam;
    }
    int allOwnCards = 0;
    for (const CardSprite* card : CGameData::getInstance()->myMaster->cards) allOwnCards += card->num;
    const bool hasRoom = cardsInTeam < static_cast<int>(slotCount);
    return cardsInTeam > 0 && hasRoom && allOwnCards > ownCardsInTeam;
}

void armyflaglayer::startAnyway(Ref*) {
    beginRequest(Start);
    StartGameBtnCB();
}

void armyflaglayer::StartGameBtnCB() {
    storeTeam();
    const bool isTeamEmpty =
        std::ranges::none_of(slots, [](const auto& card) { return card.get() != nullptr; });
    if (isTeamEmpty && !isTeamFromRoom) {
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
        game->fightCardIds = slotIds();
    } else {
        lastSent = ownTeam();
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
    // The reply was so late that the player has tapped on the back button in the meantime.
    if (pending == Leave) return returnToPreviousScreen();
    if (pending != Start && pending != ArenaFight) return;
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

// Returns to the screen where the player chose the battle, and ends the guide that explains the team screen.
void armyflaglayer::returnToPreviousScreen() {
    auto* game = CGameData::getInstance();
    auto* scenes = SceneManager::getInctanse();
    const bool isTeamGuideWaiting = isGuideUnfinished("team_index_normal");
    if (game->fightType == FightType::CityWar) {
        // The reply opens the city war, which also ends the guide if `returnToCityWar` is set.
        if (isCurrentGuide("invade") || isTeamGuideWaiting) game->returnToCityWar = true;
        return RequestData::getInstance()->send_CityWarInfo();
    }
    if (isTeamGuideWaiting) scenes->endThisNewBieGuide();
    switch (game->fightType) {
        case FightType::ChallengeRoom: scenes->RunScece(Stage::Challenge); break;
        case FightType::Ladder:
            if (isCurrentGuide("pvp")) scenes->endThisNewBieGuide();
            scenes->RunScece(Stage::Hub);
            break;
        default: scenes->RunScece(Stage::ConquestMap); break;
    }
}
