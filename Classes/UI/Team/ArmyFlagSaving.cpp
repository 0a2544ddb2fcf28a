// The requests of the team screen, and how it saves the team.
//
// Most actions first save the team:
// 1. `beginRequest` blocks the buttons and slots, and stores in `request` what the player wants to do: for
//    example start a battle or leave.
// 2. `save` sends the team.
// 3. `sendNewArmflagcallback` receives the reply and completes the action in `request`.
// 4. If the player stays on this screen, `endRequest` unblocks it.
#include <algorithm>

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
constexpr int timeoutTag = 1;

bool areAllTeamsEmpty() {
    const auto& teams = CGameData::getInstance()->myMaster->teams;
    return std::ranges::all_of(teams, [](const Army* team) { return team->cards.empty(); });
}

}  // namespace

// --- Requests

bool armyflaglayer::ignoresTaps() const {
    return request.blocksTaps || slotTouch;
}

// Blocks the buttons and slots until the reply, an error or the timeout. After the timeout, a late reply
// still completes the action, unless the action is a switch to another team or the player has started a new
// one.
void armyflaglayer::beginRequest(Action action) {
    request = {};
    request.action = action;
    request.blocksTaps = true;
    stopActionByTag(timeoutTag);
    auto* timeout = sequence(wait(timeoutSeconds), call([this] {
                                 request.blocksTaps = false;
                                 request.newTeam.reset();
                             }));
    timeout->setTag(timeoutTag);
    runAction(timeout);
}

void armyflaglayer::endRequest() {
    stopActionByTag(timeoutTag);
    request = {};
}

// Undoes everything that was changed for the refused request, so that the player can try again.
void armyflaglayer::refused(Ref*) {
    endRequest();
    lastSent = {};  // differs from every real team, so `saveWithoutWaiting` sends the team again
    markFlag();
}

// --- Saving

// Returns the team on the screen. If a challenge room has lent this team, returns the player's own team
// instead.
armyflaglayer::SavedTeam armyflaglayer::teamToSave() const {
    const Army* own = CGameData::getInstance()->myMaster->army;
    return {teamIndex, flagId, isTeamFromRoom ? Master::slotIds(own) : slots.ids()};
}

// Call this for every request that saves the team. Otherwise, `saveWithoutWaiting` saves it a second time.
const armyflaglayer::SavedTeam& armyflaglayer::rememberAsSent() {
    lastSent = teamToSave();
    return lastSent;
}

// Saves the team, even if it has not changed. The reply calls `sendNewArmflagcallback`.
void armyflaglayer::save() {
    storeTeam();
    sendTeam();
}

void armyflaglayer::sendTeam() {
    const SavedTeam& team = rememberAsSent();
    RequestData::getInstance()->send_newArmflag(team.number, team.flag, team.ids);
}

// Saves the team if it has changed. Does not wait for the reply, because the player is leaving the screen.
void armyflaglayer::saveWithoutWaiting() {
    const bool isLoggedIn = RequestData::getInstance()->isLoaded;
    if (!isLoggedIn || teamToSave() == lastSent) return;
    if (mode == ArmyMode::Arena) {
        if (!isArenaRunOver()) saveArena();
    } else if (!areAllTeamsEmpty()) {  // the server refuses empty teams
        sendTeam();
    }
}

// --- Another team or another flag

// Saves the team on the screen, and then switches to the team of this tab.
void armyflaglayer::chooseTeamcallback(Ref* tab) {
    const int wanted = static_cast<Node*>(tab)->getTag();
    if (ignoresTaps() || wanted == teamIndex) return;
    beginRequest(KeepEditing);
    request.newTeam = wanted;
    save();
}

// Changes the team's flag: in the arena at once, otherwise after the server has saved the team with its old
// flag (`showSavedChange`). The new flag is sent with the next request, at the latest when the player leaves
// the screen.
void armyflaglayer::chooseFlag(const std::string& cityId) {
    if (request.blocksTaps) return markFlag();  // the flag does not change
    if (mode == ArmyMode::Arena) {
        carryFlag(cityId);
        return showCardValues();
    }
    beginRequest(KeepEditing);
    request.newFlag = cityId;
    save();
}

// Gives a flag to the team. This changes the values of the cards, which the caller has to show.
void armyflaglayer::carryFlag(const std::string& cityId) {
    flagId = cityId;
    markFlag();
    storeFlag();
}

// Marks the current flag in the list of flags.
void armyflaglayer::markFlag() {
    if (flags) flags->confirm(flagId);
}

// Switches to another team, which has a flag of its own.
void armyflaglayer::switchTeam(int newTeam) {
    Master* player = CGameData::getInstance()->myMaster;
    teamIndex = newTeam;
    player->curTeamIndex = teamIndex;
    player->fightWithCurrentTeam();
    tabs.choose(teamIndex);
    readFlag();
    markFlag();
}

// --- The reply

// The server has saved the team, so the action that waits for it can go on.
void armyflaglayer::sendNewArmflagcallback(Ref*) {
    switch (request.action) {
        case KeepEditing: return showSavedChange();
        case Leave: return leaveAfterSaving();
        case Start: return startAfterSaving();
        default: return;
    }
}

void armyflaglayer::leaveAfterSaving() {
    if (CGameData::getInstance()->replayPending) {
        SceneManager::getInctanse()->RunScece(Stage::Replays);
    } else {
        exitLayer({this, &armyflaglayer::leaveSaved});
    }
}

// On the ladder, opens the search for an opponent. All other battles start with a request of their own, and
// the screen stays blocked until its reply calls `StartGame`.
void armyflaglayer::startAfterSaving() {
    if (mode != ArmyMode::Ladder) return;
    endRequest();
    waitForOpponent();
}

// Shows the other team or the new flag that the player has chosen.
void armyflaglayer::showSavedChange() {
    const Request saved = request;
    endRequest();
    if (saved.newTeam) {
        switchTeam(*saved.newTeam);
    } else if (slots.ids() != lastSent.ids) {
        // The reply contained the team as it was sent, but the player has moved a card since.
        storeTeam();
    }
    if (!saved.newFlag.empty()) carryFlag(saved.newFlag);
    showTeam();
}
