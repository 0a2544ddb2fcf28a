// The requests of the team screen, and how it saves the team.
//
// `beginRequest` blocks the buttons and slots, and stores in `pending` how the screen continues after the
// reply: with a battle, with the previous screen, or with the next change to the team. `endRequest` releases
// the screen, and `refused` also undoes the change.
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
#include "engine/scene/Actions.h"

namespace {

constexpr float timeoutSeconds = 24;
constexpr int timeoutTag = 24;

}  // namespace

// --- Requests

void armyflaglayer::beginRequest(Action next) {
    pending = next;
    blockScreen();
}

// Blocks the buttons and slots until the server replies or refuses, or until the timeout if it does neither.
// The timeout keeps `pending`, so a late reply still continues with this action.
void armyflaglayer::blockScreen() {
    isRequesting = true;
    stopActionByTag(timeoutTag);
    auto* timeout = sequence(wait(timeoutSeconds), call([this] {
                                 isRequesting = false;
                                 requestedTab = teamIndex;
                             }));
    timeout->setTag(timeoutTag);
    runAction(timeout);
}

void armyflaglayer::endRequest() {
    stopActionByTag(timeoutTag);
    isRequesting = false;
    pending = Nothing;
}

// Undoes everything that was changed for the refused request, so that the player can try again.
void armyflaglayer::refused(Ref*) {
    endRequest();
    lastSent = {};  // no team equals this one, so `saveWithoutWaiting` will send the team again
    requestedTab = teamIndex;
    chosenFlag.clear();
    if (flags) flags->confirm(flagId);
}

// --- Saving

// Returns the player's own cards, even in a challenge room that lends them others. The flag is the same for
// both.
armyflaglayer::Team armyflaglayer::ownTeam() const {
    const Army* own = CGameData::getInstance()->myMaster->army;
    return {teamIndex, flagId, isTeamFromRoom ? Master::slotIds(own) : slotIds()};
}

// Sends the team, even if it has not changed. The reply calls `sendNewArmflagcallback`.
void armyflaglayer::save() {
    commitSlots();
    lastSent = ownTeam();
    RequestData::getInstance()->send_newArmflag(lastSent.number, lastSent.flag, lastSent.ids);
}

// Sends the team if it has changed. The player is leaving the screen, so nothing here handles the reply.
void armyflaglayer::saveWithoutWaiting() {
    auto* requests = RequestData::getInstance();
    const Team current = ownTeam();
    const bool isLoggedIn = requests->isLoaded;
    if (current == lastSent || !isLoggedIn) return;
    if (mode == ArmyMode::Arena) {
        if (!isArenaRunOver()) saveArena(nullptr);
        return;
    }
    const auto& teams = CGameData::getInstance()->myMaster->teams;
    const bool areAllTeamsEmpty =
        std::ranges::all_of(teams, [](const Army* one) { return one->cards.empty(); });
    if (areAllTeamsEmpty) return;  // the server refuses this: at least one team needs a card
    lastSent = current;
    requests->send_newArmflag(lastSent.number, lastSent.flag, lastSent.ids);
}

// --- Another team or another flag

// Saves the team on the screen, and then switches to the team of this tab.
void armyflaglayer::chooseTeamcallback(Ref* tab) {
    const int wanted = static_cast<Node*>(tab)->getTag();
    if (isTracking || isRequesting || wanted == requestedTab) return;
    beginRequest(KeepEditing);
    requestedTab = wanted;
    save();
}

// Saves the team with its old flag, and gives it the new flag when the reply has arrived. The next request
// contains the new flag, at the latest when the player leaves the screen. If the server refuses the first
// request, the team keeps its old flag, here and on the server.
void armyflaglayer::chooseFlag(const std::string& cityId) {
    if (isRequesting) {  // ignore the choice
        if (flags) flags->confirm(flagId);
        return;
    }
    chosenFlag = cityId;
    if (mode == ArmyMode::Arena) return carryChosenFlag();
    beginRequest(KeepEditing);
    save();
}

// Gives the chosen flag to the team, which changes the values of its cards. Outside the arena, the caller
// then shows these values with `showTeam`.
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

// Shows the team of the requested tab. Its own flag replaces the flag that the player has chosen for the
// previous team.
void armyflaglayer::switchTeam() {
    Master* player = CGameData::getInstance()->myMaster;
    teamIndex = player->curTeamIndex = requestedTab;
    player->fightWithCurrentTeam();
    tabs.choose(teamIndex);
    chosenFlag.clear();
    flagId = player->army ? player->army->name : "0";
    if (flags) flags->confirm(flagId);
}

// --- The reply

// The server has saved the team, so the action in `pending` can go on.
void armyflaglayer::sendNewArmflagcallback(Ref*) {
    switch (pending) {
        case KeepEditing:
            endRequest();
            if (requestedTab != teamIndex) {
                switchTeam();
            } else if (slotIds() != lastSent.ids) {
                // The player was already dragging a card when they chose the flag, and has dropped it since.
                // `showTeam` reads the army, so store the new order there.
                commitSlots();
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
            // The ladder saves the team before it searches for an opponent. All other battles start with a
            // request of their own, whose reply calls `StartGame`.
            if (mode != ArmyMode::Ladder) break;
            endRequest();
            waitForOpponent();
            break;
        default: break;
    }
}
