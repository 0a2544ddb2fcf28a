// Saves the team on the server and continues with the pending action.
#include <algorithm>
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/ScreenTools.h"
#include "UI/Team/armyflaglayer.h"

// Returns the player's own cards, even in a challenge room that lends them others. The flag is the same for
// both.
armyflaglayer::Team armyflaglayer::ownTeam() const {
    const Army* own = CGameData::getInstance()->myMaster->army;
    return {teamIndex, flagId, isSpecialTeam ? Master::slotIds(own) : slotIds()};
}

void armyflaglayer::save() {
    commitSlots();
    lastSaved = ownTeam();
    RequestData::getInstance()->send_newArmflag(lastSaved.number, lastSaved.flag, lastSaved.ids);
}

// Saves the team if it has changed. The player is leaving the screen, so nothing here handles the reply.
void armyflaglayer::saveWithoutWaiting() {
    auto* requests = RequestData::getInstance();
    const Team wanted = ownTeam();
    const bool isLoggedIn = requests->isLoaded;
    if (wanted == lastSaved || !isLoggedIn) return;
    if (mode == ArmyMode::Arena) {
        if (!isArenaRunOver()) saveArena(nullptr);
        return;
    }
    const auto& teams = CGameData::getInstance()->myMaster->teams;  // `commitSlots` keeps them up to date
    const bool hasNoCards = std::ranges::all_of(teams, [](const Army* one) { return one->cards.empty(); });
    if (hasNoCards) return;  // the server would refuse this: one team needs a card
    lastSaved = wanted;
    requests->send_newArmflag(lastSaved.number, lastSaved.flag, lastSaved.ids);
}

// Saves the shown team before the screen switches to another one. The reply calls `sendNewArmflagcallback`,
// as after every call of `save`.
void armyflaglayer::chooseTeamcallback(Ref* tab) {
    const int wanted = static_cast<Node*>(tab)->getTag();
    if (isTracking || isRequesting || wanted == requestedTab) return;
    beginRequest();
    pending = KeepEditing;
    requestedTab = wanted;
    save();
}

// Saves the team with its old flag. The team only takes the new flag when the reply has arrived, so that the
// screen and the server agree on the old one if the request fails. The next save sends the new flag, at the
// latest when the player leaves the screen.
void armyflaglayer::chooseFlag(const std::string& cityId) {
    if (isRequesting) {  // ignore the choice
        if (flags) flags->confirm(flagId);
        return;
    }
    chosenFlag = cityId;
    if (mode == ArmyMode::Arena) return carryChosenFlag();
    beginRequest();
    pending = KeepEditing;
    save();
}

// The team takes the chosen flag, which changes the values of its cards. Outside the arena, `showTeam`
// follows and updates them.
void armyflaglayer::carryChosenFlag() {
    flagId = std::exchange(chosenFlag, "");
    if (flags) flags->confirm(flagId);
    commitFlag();
    if (mode != ArmyMode::Arena) return;
    for (const auto& card : slots) {
        if (!card) continue;
        refreshForFlag(card);
        card->updateCardDataUI();
    }
}

// The server has saved the team, so the action in `pending` can go on.
void armyflaglayer::sendNewArmflagcallback(Ref*) {
    switch (pending) {
        case KeepEditing:
            endRequest();
            if (requestedTab != teamIndex) {
                switchTeam();
            } else if (slotIds() != lastSaved.ids) {
                commitSlots();  // the player has moved cards in the meantime
            }
            if (!chosenFlag.empty()) carryChosenFlag();
            showTeam();
            break;
        case Leave:
            if (CGameData::getInstance()->replayPending) {
                SceneManager::getInctanse()->RunScece(Stage::Replays);
            } else {
                exitLayer({this, &armyflaglayer::leaveSaved});
            }
            break;
        case Start:
            // Only on the ladder, the start button saves the team first. All other battles have a request of
            // their own, whose reply calls `StartGame`.
            if (mode != ArmyMode::Ladder) break;
            endRequest();
            waitForOpponent();
            break;
        default: break;
    }
}

// Shows the team of the requested tab. Its own flag replaces the one that the player has chosen for the team
// before.
void armyflaglayer::switchTeam() {
    Master* player = CGameData::getInstance()->myMaster;
    teamIndex = player->curTeamIndex = requestedTab;
    player->fightWithCurrentTeam();
    tabs.choose(teamIndex);
    chosenFlag.clear();
    flagId = player->army ? player->army->name : "0";
    if (flags) flags->confirm(flagId);
}

void armyflaglayer::leaveSaved(Ref*) {
    returnToPreviousScreen();
}

// Returns to the screen where the player chose the battle, and ends the guide that explains the team screen.
void armyflaglayer::returnToPreviousScreen() {
    auto* game = CGameData::getInstance();
    auto* scenes = SceneManager::getInctanse();
    const bool isTeamGuideWaiting = isGuideWaiting("team_index_normal");
    if (game->fightType != FightType::CityWar && isTeamGuideWaiting) scenes->endThisNewBieGuide();
    switch (game->fightType) {
        case FightType::ChallengeRoom: scenes->RunScece(Stage::Challenge); break;
        case FightType::CityWar:
            // The reply to `send_CityWarInfo` then ends the guide.
            if (isGuided("invade") || isTeamGuideWaiting) game->returnToCityWar = true;
            RequestData::getInstance()->send_CityWarInfo();
            break;
        case FightType::Ladder:
            if (isGuided("pvp")) scenes->endThisNewBieGuide();
            scenes->RunScece(Stage::Hub);
            break;
        default: scenes->RunScece(Stage::ConquestMap); break;
    }
}
