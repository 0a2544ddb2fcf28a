#include "duels/Duel.h"

#include "duels/Board.h"
#include "duels/DuelCommand.h"

namespace {

constexpr std::size_t firstColours = 200, moreColours = 50;

constexpr Seconds answerTimeout = 10, claimTimeout = 20, loadingTimeout = 40;
// TCP repeats lost packets at growing intervals. A client that has lost the network for ten seconds may
// therefore be silent for twenty, so these timeouts are longer.
constexpr Seconds silenceTimeout = 25, resultTimeout = 30;
constexpr Seconds commandTimeout = 90;  // without any command
constexpr Seconds actionTimeout = 180;  // without a move or cast; the timer in the game is much shorter

constexpr int minTurns = 6;  // in a shorter fight, nobody wins just by claiming it
constexpr int maxMistakes = 10;
// What a player may send per second. The client asks for a new colour for each falling gem, so there may be
// many frames. All others need about two thousand bytes, which the opponent's connection has to carry, too.
constexpr int maxFrames = 200;
constexpr std::size_t maxBytes = 64 * 1024;

// Why a fight has ended. The client has a text for most of these reasons.
constexpr const char* normalEnd = "normal";
constexpr const char* lastRound = "reach_max_round";
constexpr const char* gaveUp = "cancel-fighting";  // also for cheating, because there is no text for it
constexpr const char* lostConnection = "network-error: msg is None";
constexpr const char* tookTooLong = "Too long time no-msg-in-or-out";

std::int64_t lifeOf(const Json& cards) {
    std::int64_t life = 0;
    for (const Json& card : cards.items()) life += card["c_hp"].integer();
    return life;
}

}  // namespace

Duel::Duel(Service& service, Player first, Player second, Events events)
    : service(service),
      sides{Side(std::move(first)), Side(std::move(second))},
      events(std::move(events)),
      stepStart(service.time().steady()) {
    for (int player : {0, 1}) send(player, "inf_readying_pvp");
}

void Duel::send(int to, const char* type, const Json& data) {
    Peer* peer = sideOf(to).peer;
    if (!peer) return;
    // The frame must not contain "errormsg", not even an empty one, because the client would drop it.
    const Json frame = Json::object(
        {{"msgtype", type}, {"timestamp", service.time().now()}, {"errorcode", 0}, {"data", data}});
    peer->send(frame.write(), type);
}

void Duel::receive(Peer& peer, const Json& frame, std::size_t length) {
    const std::string& type = frame["msgtype"].text();
    const int player = indexOf(peer);
    Side& side = sideOf(player);
    if (isFlooding(side, length)) {
        if (step == Step::fighting) return giveUp(peer);
        if (step != Step::over) peer.close();  // after the fight, the player still has to read the result
        return;
    }
    // Before the first heartbeat, the device is still loading the battle, which has its own timeout.
    if (side.lastFrame > 0 || type == "req_heart_beat") side.lastFrame = service.time().steady();
    if (type == "req_heart_beat") return send(player, "inf_heart_beat");
    if (type == "req_random_sequence") {
        const Json sequence = nextColours(player, moreColours);
        return send(player, "inf_random_sequence", Json::object({{"sequence", sequence}}));
    }
    if (step == Step::fighting) return receiveInFight(player, type, frame["data"]);
    if (type != awaitedAnswer()) return;
    side.hasAnswered = true;
    if (sides[0].hasAnswered && sides[1].hasAnswered) startNextStep();
}

// Counts a frame. True if the player has sent too much in this second.
bool Duel::isFlooding(Side& side, std::size_t length) const {
    const Seconds now = service.time().steady();
    if (side.second != now) {
        side.second = now;
        side.frames = 0;
        side.bytes = 0;
    }
    ++side.frames;
    side.bytes += length;
    return side.frames > maxFrames || side.bytes > maxBytes;
}

// Returns the message that both players have to send before the next step.
std::string_view Duel::awaitedAnswer() const {
    switch (step) {
        case Step::readying: return "ans_readying_pvp";
        case Step::informing: return "ans_opponent_information";
        case Step::over: return "ans_fight_result";
        case Step::fighting: break;
    }
    return "";
}

void Duel::startNextStep() {
    switch (step) {
        case Step::readying: return sendInformation();
        case Step::informing: return startFight();
        case Step::over: return closeBoth();
        case Step::fighting: break;
    }
}

void Duel::enter(Step next) {
    sides[0].hasAnswered = sides[1].hasAnswered = false;
    step = next;
    stepStart = service.time().steady();
}

void Duel::sendInformation() {
    enter(Step::informing);
    send(0, "inf_opponent_information", sides[1].information);
    send(1, "inf_opponent_information", sides[0].information);
}

void Duel::startFight() {
    enter(Step::fighting);
    for (const Side& side : sides) events.started(side.uid);
    attacker = service.random().below(2);
    turns.begin(attacker, stepStart);
    lastCommand = stepStart;
    // The clients propose boards, too, but a player could choose one that helps in the first moves.
    const Json board = makeBoard(service.random());
    const Side& first = sideOf(attacker);
    for (int player : {0, 1}) {
        sideOf(player).lastFrame = 0;
        send(player, "inf_start_fight",
             Json::object({{"attacker", player == attacker ? first.uid : first.publicId},
                           {"init_beads", board},
                           {"sequence", nextColours(player, firstColours)}}));
    }
}

Json Duel::nextColours(int player, std::size_t count) {
    std::size_t& nextColour = sideOf(player).nextColour;
    while (colours.size() < nextColour + count) colours.push_back(service.random().below(gemColours));
    const auto first = colours.begin() + static_cast<std::ptrdiff_t>(nextColour);
    nextColour += count;
    return std::vector<int>(first, first + static_cast<std::ptrdiff_t>(count));
}

void Duel::receiveInFight(int player, const std::string& type, const Json& data) {
    if (type == "req_fight_command") play(player, data);
    if (type == "req_end_fight") claimEnd(player, data);
    if (type == "req_cancel_pvp") finish(1 - player, gaveUp);
}

// Checks a command and passes it on to the opponent, unless it ends the fight.
void Duel::play(int player, const Json& command) {
    const Seconds now = service.time().steady();
    if (!isPlayableCommand(command) || !turns.accept(player, command, now)) return countMistake(player);
    lastCommand = now;
    const std::string& name = command["command"].text();
    if (name == duelCommands::report) readReport(player, command);
    // A defeated player cannot take the turn, so the opponent's last action has not ended the fight.
    if (name == duelCommands::takeTurn) opponentOf(player).mayHaveWon = false;
    if (isAction(command)) noteAction(player);
    if (step == Step::fighting) send(1 - player, "inf_fight_command", command);
}

void Duel::countMistake(int player) {
    Side& side = sideOf(player);
    ++side.mistakes;
    if (side.mistakes >= maxMistakes) finish(1 - player, gaveUp);
}

void Duel::readReport(int player, const Json& report) {
    Side &own = sideOf(player), &other = opponentOf(player);
    // The names are from the view of the device that receives the report: "EnMy..." are the sender's cards.
    own.life = own.reportedLife = lifeOf(report["EnMyCSDArray"]);
    other.life = lifeOf(report["MyCSDArray"]);
    if (own.firstReportedLife == 0) own.firstReportedLife = own.reportedLife;
    if (other.life > 0) own.mayHaveWon = false;
    if (own.life > 0) other.mayHaveWon = false;
}

// Notes that a player has made a move or cast a skill. This may end the fight.
void Duel::noteAction(int player) {
    Side &own = sideOf(player), &other = opponentOf(player);
    own.mayHaveWon = true;
    own.claimedAt = 0;  // a player who still acts has not won yet
    if (turns.isTooSlow(player)) return finish(1 - player, tookTooLong);
    if (other.claimedAt == 0) return;
    // The opponent claims to have won, but this player still acts. Early in the fight, the claim is surely
    // false.
    const bool isClaimFalse = turns.count() < minTurns;
    finish(isClaimFalse ? player : settleDispute(player), normalEnd);
}

// Handles a player's message that the fight is over.
void Duel::claimEnd(int player, const Json& data) {
    const std::string &winner = data["winner"].text(), &reason = data["end_reason"].text();
    if (reason == lastRound) {
        const bool isLastRound = turns.count() >= service.gameTables().common("pvp_max_round");
        if (!isLastRound) return countMistake(player);
        return finish(healthierPlayer(), lastRound);
    }
    if (reason != normalEnd) return;
    if (winner == opponentOf(player).publicId)
        return finish(1 - player, normalEnd);  // a player who admits a defeat is believed
    if (winner == sideOf(player).uid) claimVictory(player);
}

// Notes that a player claims to have won. The opponent's device shows the same fight a few seconds later, so
// the server waits until it agrees, contradicts, or is silent for too long (see `checkFight`).
void Duel::claimVictory(int player) {
    Side& own = sideOf(player);
    if (own.claimedAt > 0) return;
    own.claimedAt = service.time().steady();
    if (opponentOf(player).claimedAt > 0) finish(settleDispute(healthierPlayer()), normalEnd);
}

// True if the player's own reports make a defeat plausible: the fight is long enough, and less than half of
// the initial life is left.
bool Duel::isNearDefeat(const Side& side) const {
    return turns.count() >= minTurns && 2 * side.reportedLife < side.firstReportedLife;
}

// Returns the player with more life, or the one who moved second if both have the same.
int Duel::healthierPlayer() const {
    if (sides[0].life != sides[1].life) return sides[0].life > sides[1].life ? 0 : 1;
    return 1 - attacker;
}

// Returns the winner of a fight in which the two devices contradict each other, and counts the dispute for
// both players. Liars have such disputes in every duel, honest players only when they meet a liar. The player
// with fewer disputes in the past therefore wins. If both have the same number, `otherwise` wins.
int Duel::settleDispute(int otherwise) {
    const int first = events.disputed(sides[0].uid), second = events.disputed(sides[1].uid);
    if (first == second) return otherwise;
    return first < second ? 0 : 1;
}

void Duel::giveUp(const Peer& peer) {
    if (step == Step::fighting) finish(1 - indexOf(peer), gaveUp);
}

void Duel::leave(Peer& peer) {
    const int player = indexOf(peer);
    sideOf(player).peer = nullptr;
    if (step == Step::fighting) return finish(1 - player, lostConnection);
    if (step == Step::over) return;
    opponentOf(player).hasAnswered = true;  // it is not the opponent's fault that the duel is cancelled
    cancel();
}

void Duel::tick() {
    if (step == Step::fighting) return checkFight();
    const Seconds passed = service.time().steady() - stepStart;
    if (step == Step::over && passed > resultTimeout) closeBoth();
    if (step != Step::over && passed > answerTimeout) cancel();
}

// Ends the fight if a player has disappeared, if a claimed victory is believed, or if nobody continues.
void Duel::checkFight() {
    const Seconds now = service.time().steady();
    const int quieter = overdueSilence(sides[0]) > overdueSilence(sides[1]) ? 0 : 1;
    if (overdueSilence(sideOf(quieter)) > 0) return finish(1 - quieter, lostConnection);
    for (int player : {0, 1}) {
        const Side& side = sideOf(player);
        const bool isUncontradicted = side.claimedAt > 0 && now - side.claimedAt > claimTimeout;
        if (isUncontradicted && side.mayHaveWon && isNearDefeat(opponentOf(player)))
            return finish(player, normalEnd);
    }
    const bool isStuck = now - lastCommand > commandTimeout || now - turns.lastAction() > actionTimeout;
    if (isStuck) finish(winnerOfSilence(), tookTooLong);
}

// Returns by how many seconds a player's silence exceeds the timeout. 0 or less means that there is still
// time.
Seconds Duel::overdueSilence(const Side& side) const {
    const Seconds now = service.time().steady();
    const bool isLoading = side.lastFrame == 0;
    return isLoading ? now - stepStart - loadingTimeout : now - side.lastFrame - silenceTimeout;
}

// Returns the winner if neither player continues.
int Duel::winnerOfSilence() {
    const int idlePlayer = turns.idlePlayer();
    if (idlePlayer == DuelTurns::nobody) return settleDispute(healthierPlayer());
    return 1 - idlePlayer;
}

void Duel::finish(int winner, const char* reason) {
    enter(Step::over);
    const Side& winningSide = sideOf(winner);
    for (int player : {0, 1}) {
        Side& side = sideOf(player);
        side.hasAnswered = !side.peer;  // the other player must not wait for somebody who has left
        const bool isWon = player == winner;
        Json result = Json::object(
            {{"winner", isWon ? winningSide.uid : winningSide.publicId}, {"end_reason", reason}});
        const Json update = events.ended(side.uid, isWon);
        if (!update.empty()) result.set("update_userInfo", update);
        send(player, "inf_fight_result", result);
    }
}

// Cancels a duel that has not started. Players who have answered can look for another opponent.
void Duel::cancel() {
    step = Step::over;
    for (Side& side : sides) {
        if (!side.peer) continue;
        if (side.hasAnswered) {
            Peer& peer = *side.peer;
            side.peer = nullptr;
            events.cancelled(peer);
        } else {
            side.peer->close();
        }
    }
}

void Duel::closeBoth() {
    for (Side& side : sides) {
        if (side.peer) side.peer->close();
    }
}
