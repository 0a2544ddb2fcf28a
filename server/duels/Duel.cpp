// The messages of a duel. In each step, the server sends a message to both players, and the next step starts
// when both have answered. A fight has no answers: it lasts until the referee has found the winner.
//     step         message                      answer
//     readying     inf_readying_pvp             ans_readying_pvp
//     informing    inf_opponent_information     ans_opponent_information
//     fighting     inf_start_fight
//     over         inf_fight_result             ans_fight_result
#include "duels/Duel.h"

#include "duels/Board.h"

namespace {

// How many colours for new gems a device gets at the start, and each time that it asks for more.
constexpr std::size_t firstColours = 200, moreColours = 50;

constexpr Seconds answerTimeout = 10, loadingTimeout = 40;
// TCP repeats lost packets at growing intervals. A client that has lost the network for ten seconds may
// therefore be silent for twenty, so these timeouts are longer.
constexpr Seconds silenceTimeout = 25, resultTimeout = 30;

// The limits per player and second. There can be many frames, because the client asks for colours with one
// frame per falling gem. All other frames together need only about two thousand bytes.
constexpr int maxFrames = 200;
constexpr std::size_t maxBytes = 64 * 1024;

}  // namespace

Duel::Duel(Service& service, Player first, Player second, Events events)
    : service(service),
      sides{Side(std::move(first)), Side(std::move(second))},
      events(std::move(events)),
      referee(service.gameTables().common("pvp_max_round"),
              [this](int player) { return this->events.addDispute(sideOf(player).uid); }),
      stepStart(service.time().steady()) {
    for (int player : {0, 1}) send(player, "inf_readying_pvp");
}

const std::string& Duel::nameFor(int receiver, int player) {
    const Side& side = sideOf(player);
    return receiver == player ? side.uid : side.publicId;
}

void Duel::send(int to, const char* type, const Json& data) {
    Peer* peer = sideOf(to).peer;
    if (!peer) return;
    // Do not add the member "errormsg", not even an empty one: the client would drop the frame.
    const Json frame = Json::object(
        {{"msgtype", type}, {"timestamp", service.time().now()}, {"errorcode", 0}, {"data", data}});
    peer->send(frame.write(), type);
}

void Duel::receive(Peer& peer, const Json& frame, std::size_t length) {
    const int player = indexOf(peer);
    Side& side = sideOf(player);
    if (!countFrame(side, length)) {
        if (step == Step::fighting) return giveUp(peer);
        if (step != Step::over) peer.close();  // after the fight, the player still has to read the result
        return;
    }
    side.lastFrame = service.time().steady();
    handle(player, frame["msgtype"].text(), frame["data"]);
}

void Duel::handle(int player, const std::string& type, const Json& data) {
    if (type == "req_heart_beat") {
        sideOf(player).isLoading = false;  // the first heartbeat shows that the fight has loaded
        return send(player, "inf_heart_beat");
    }
    if (type == "req_random_sequence") {
        const Json sequence = nextColours(player, moreColours);
        return send(player, "inf_random_sequence", Json::object({{"sequence", sequence}}));
    }
    if (step == Step::fighting) {
        receiveInFight(player, type, data);
    } else {
        receiveAnswer(player, type);
    }
}

void Duel::receiveAnswer(int player, const std::string& type) {
    const auto [answer, startNext] = endOfStep();
    if (type != answer) return;
    sideOf(player).hasAnswered = true;
    if (sides[0].hasAnswered && sides[1].hasAnswered) (this->*startNext)();
}

Duel::EndOfStep Duel::endOfStep() const {
    switch (step) {
        case Step::readying: return {"ans_readying_pvp", &Duel::sendInformation};
        case Step::informing: return {"ans_opponent_information", &Duel::startFight};
        case Step::fighting: break;  // ends when the referee has found the winner
        case Step::over: return {"ans_fight_result", &Duel::closeBoth};
    }
    return {};
}

// Counts a WebSocket message. Returns false if the player has sent too much in this second.
bool Duel::countFrame(Side& side, std::size_t length) const {
    const Seconds now = service.time().steady();
    Traffic& traffic = side.traffic;
    if (traffic.second != now) traffic = {.second = now};
    ++traffic.frames;
    traffic.bytes += length;
    return traffic.frames <= maxFrames && traffic.bytes <= maxBytes;
}

void Duel::enter(Step next) {
    step = next;
    stepStart = service.time().steady();
}

void Duel::sendInformation() {
    enter(Step::informing);
    for (int player : {0, 1}) {
        sideOf(player).hasAnswered = false;
        send(player, "inf_opponent_information", sideOf(opponentOf(player)).information);
    }
}

void Duel::startFight() {
    enter(Step::fighting);
    for (const Side& side : sides) events.started(side.uid);
    const int attacker = service.random().below(2);  // has the first turn
    referee.begin(attacker, stepStart);
    // The clients propose boards, too, but the server ignores them, because a player could propose one that
    // makes the first moves easy.
    const Json board = makeBoard(service.random());
    for (int player : {0, 1}) {
        sideOf(player).isLoading = true;
        send(player, "inf_start_fight",
             Json::object({{"attacker", nameFor(player, attacker)},
                           {"init_beads", board},
                           {"sequence", nextColours(player, firstColours)}}));
    }
}

// Returns the next colours for a player's new gems. Both players get the same colours in the same order, but
// each at their own pace.
Json Duel::nextColours(int player, std::size_t count) {
    std::size_t& nextColour = sideOf(player).nextColour;
    while (colours.size() < nextColour + count) colours.push_back(service.random().below(gemColours));
    const auto first = colours.begin() + static_cast<std::ptrdiff_t>(nextColour);
    nextColour += count;
    return std::vector<int>(first, first + static_cast<std::ptrdiff_t>(count));
}

void Duel::receiveInFight(int player, const std::string& type, const Json& data) {
    const Seconds now = service.time().steady();
    if (type == "req_cancel_pvp") return giveUp(*sideOf(player).peer);
    if (type == "req_fight_command" && referee.accept(player, data, now))
        send(opponentOf(player), "inf_fight_command", data);
    if (type == "req_end_fight") {
        const std::optional<int> winner = playerNamed(data["winner"].text(), player);
        referee.hearEnd(player, winner, data["end_reason"].text(), now);
    }
    if (const auto verdict = referee.verdict()) finish(*verdict);
}

// Returns the player that `id` stands for in messages from `sender`, or nothing if it is unknown.
std::optional<int> Duel::playerNamed(const std::string& id, int sender) {
    for (int player : {0, 1}) {
        if (id == nameFor(sender, player)) return player;
    }
    return std::nullopt;
}

void Duel::giveUp(const Peer& peer) {
    if (step == Step::fighting) finish({.winner = opponentOf(indexOf(peer)), .reason = duelEnds::gaveUp});
}

void Duel::leave(Peer& peer) {
    const int player = indexOf(peer);
    sideOf(player).peer = nullptr;
    switch (step) {
        case Step::readying:
        case Step::informing: enter(Step::over); return returnToSearch(sideOf(opponentOf(player)));
        case Step::fighting:
            return finish({.winner = opponentOf(player), .reason = duelEnds::lostConnection});
        case Step::over: return;  // the opponent may read the result until `resultTimeout`
    }
}

void Duel::tick() {
    if (step == Step::fighting) return checkFight();
    const Seconds passed = service.time().steady() - stepStart;
    if (step == Step::over && passed > resultTimeout) closeBoth();
    if (step != Step::over && passed > answerTimeout) cancel();
}

void Duel::checkFight() {
    // If both players have been silent for too long, the one who has been silent for longer loses.
    const int quieter = overdueSilence(sides[0]) > overdueSilence(sides[1]) ? 0 : 1;
    if (overdueSilence(sideOf(quieter)) > 0)
        return finish({.winner = opponentOf(quieter), .reason = duelEnds::lostConnection});
    referee.checkTime(service.time().steady());
    if (const auto verdict = referee.verdict()) finish(*verdict);
}

// Returns by how many seconds a player's silence exceeds the timeout. 0 or less means that there is still
// time.
Seconds Duel::overdueSilence(const Side& side) const {
    const Seconds now = service.time().steady();
    return side.isLoading ? now - stepStart - loadingTimeout : now - side.lastFrame - silenceTimeout;
}

void Duel::finish(Referee::Verdict verdict) {
    enter(Step::over);
    for (int player : {0, 1}) {
        Side& side = sideOf(player);
        side.hasAnswered = !side.peer;  // do not wait for a player who has left
        const bool hasWon = player == verdict.winner;
        Json result =
            Json::object({{"winner", nameFor(player, verdict.winner)}, {"end_reason", verdict.reason}});
        const Json update = events.ended(side.uid, hasWon);
        if (!update.empty()) result.set("update_userInfo", update);
        send(player, "inf_fight_result", result);
    }
}

// Cancels a duel in which a player does not answer. Players who have answered can look for another opponent.
void Duel::cancel() {
    enter(Step::over);
    for (Side& side : sides) {
        if (side.hasAnswered) {
            returnToSearch(side);
        } else if (side.peer) {
            side.peer->close();
        }
    }
}

// Releases a player from a duel that has not started. `Duels` then looks for another opponent.
void Duel::returnToSearch(Side& side) {
    if (!side.peer) return;
    Peer& peer = *side.peer;
    side.peer = nullptr;
    events.cancelled(peer);
}

void Duel::closeBoth() {
    for (Side& side : sides) {
        if (side.peer) side.peer->close();
    }
}
