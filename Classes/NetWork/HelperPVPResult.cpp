// How a duel ends. Normally, the battle reports the end (`reqFightEnd`) or the player gives up
// (`reqFightCancal`), and the server sends the result to both players (`FightEndBack`). A player who loses
// the connection before that loses the duel. In all cases, `endFight` then explains the result if necessary
// and leads to the result screen.
#include "NetWork/HelperPVP.h"
#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "Tools/MultiLanguageTools.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

namespace {

constexpr int messageZ = 2000;
constexpr float secondsForMessage = 2;
constexpr float secondsForSurrender = 15;  // how long the server may take to reply
// If a duel ends while the battle is still loading, the player first sees the battle for a few seconds.
constexpr float secondsBeforeResult = 4, secondsBeforeConnectionLoss = 3;

// The reasons for the end of a duel, as the server sends them.
constexpr const char* connectionLost = "network-error: msg is None";
constexpr const char* gaveUp = "cancel-fighting";
constexpr const char* turnTimedOut = "Too long time no-msg-in-or-out";
constexpr const char* lastRound = "reach_max_round";

}  // namespace

// True from the end of the search until the battle has been loaded. `pvpEndReceived` means this, despite its
// name.
bool HelperPVP::isBattleLoading() {
    return CGameData::getInstance()->pvpEndReceived;
}

// --- Requests

// Reports the winner to the duel server. If the duel already has a result, keeps it, and sends it to the game
// server again if that server has refused it.
void HelperPVP::reqFightEnd(bool iWon, const std::string& reason) {
    if (hasResult()) return sendRefusedResult();
    const auto* game = CGameData::getInstance();
    const std::string winner = iWon ? game->myMaster->uid : game->enemyMaster->uid;
    send("req_end_fight", RequestText().add("winner", winner).add("end_reason", reason));
}

// Gives up the duel, so that the opponent wins.
void HelperPVP::reqFightCancal() {
    if (hasResult()) return sendRefusedResult();
    hasGivenUp = true;
    send("req_cancel_pvp", {});
    if (!m_socket || !m_socket->isOpen()) return loseWithoutReply(gaveUp);
    // If the reply arrives first, this does nothing. If the next duel starts first, `connect` stops the
    // timer.
    callAfter(secondsForSurrender, [this] { loseWithoutReply(gaveUp); });
}

// --- Results

void HelperPVP::FightEndBack(Json data) {
    m_state = Over;
    // Apply the changes even if the duel already has a result, because the server has saved them.
    if (Json changes = data["update_userInfo"]) takeChanges(changes);
    if (!hasResult()) {
        const bool iWon = data["winner"].text() == CGameData::getInstance()->myMaster->uid;
        result = iWon ? Result::Victory : Result::Defeat;
        callAfter(isBattleLoading() ? secondsBeforeResult : 0,
                  [this, reason = data["end_reason"].text()] { endFight(reason); });
    }
    send("ans_fight_result", {});
}

// In the Elite Arena, the duel server also sends the player's rewards. On the ladder, they are in the reply
// to `send_PvpEnd`.
void HelperPVP::takeChanges(Json changes) {
    auto* game = CGameData::getInstance();
    RequestData::getInstance()->pare_userinfo(game->myMaster, changes, /*isUpdate=*/true);
    game->expGained = game->myMaster->exp;  // despite its name, `expGained` is the new total
}

// Called when the connection is lost before the result has arrived. Does nothing during a running battle,
// because the missing heartbeats end it after a while (`send_heartcheck`).
void HelperPVP::endWithoutServer() {
    const bool isSearching = CGameData::getInstance()->pvpWaiting;
    if (hasGivenUp) {
        loseWithoutReply(gaveUp);
    } else if (isBattleLoading()) {
        callAfter(secondsBeforeConnectionLoss, [this] { loseWithoutReply(connectionLost); });
    } else if (isSearching) {
        post("cmd_pvpWaitStop");  // ends the search
    }
}

void HelperPVP::loseWithoutReply(const char* reason) {
    if (hasResult()) return;
    result = Result::Defeat;
    endFight(reason);
}

// --- Showing the result

void HelperPVP::endFight(const std::string& reason) {
    CGameData::getInstance()->ladderFightWon = hasWon();
    CGameData::getInstance()->pvpEndReceived = false;
    const std::string message = messageFor(reason);
    if (message.empty()) return showResult();
    Scene* scene = Director::getInstance()->getRunningScene();
    if (scene) scene->addChild(TIPLayer::create(message, TIPLayer::Tip), messageZ);
    callAfter(secondsForMessage, [this] { showResult(); });
}

// Returns "" if the player already knows why the duel has ended: a team was defeated, or the player gave up.
// The server's text table has no key for a lost connection, so that text is translated by the game.
std::string HelperPVP::messageFor(const std::string& reason) const {
    if (reason == turnTimedOut) return textOf("key638");  // "Time is up. ..."
    if (reason == lastRound) return textOf("key640");     // "The last turn is over: ..."
    const bool hasLoserLeft = reason == connectionLost || reason == gaveUp;
    if (hasWon() && hasLoserLeft) return textOf("key639");  // "Your opponent has left the field. ..."
    return reason == connectionLost ? translated("Your connection timed out. You lost the duel.") : "";
}

// On the ladder, first reports the result to the game server, whose reply opens the result screen.
void HelperPVP::showResult() {
    if (CGameData::getInstance()->fightType == FightType::Ladder) return sendResult();
    post(hasWon() ? "cmd_fightWinLayer" : "cmd_fightLoseLayer");
}

void HelperPVP::sendResult() {
    auto* game = CGameData::getInstance();
    // Set this again, because `PlayLayer::quitDuel` sets it to false even if the player has already won.
    game->ladderFightWon = hasWon();
    RequestData::getInstance()->send_PvpEnd(game->ladderCityJeton, /*isBot=*/false, hasWon());
}

// --- A refused result
//
// The game server can refuse the result of a ladder duel. The battle then stays open, and the result is sent
// again after the player has closed the message box. In the Elite Arena, no result is sent.

// Runs after every refused request.
void HelperPVP::reportRefused(Ref*) {
    // Null if an app calls `PareJson` itself.
    const SentRequest* request = NetworkManager::getInstance()->answered();
    // `StartLoading` takes care of reports that are left over from the last session.
    const bool isLeftOver = request && request->isLeftOver;
    const bool isReport = RequestData::getInstance()->getcurrentIF() == RequestKind::PvpEnd && !isLeftOver;
    if (isReport && hasResult()) isReportRefused = true;
}

void HelperPVP::refusalRead(Ref*) {
    sendRefusedResult();
}

void HelperPVP::sendRefusedResult() {
    if (!isReportRefused) return;
    isReportRefused = false;
    sendResult();
}
