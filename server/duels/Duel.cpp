#include "duels/Duel.h"

#include "duels/Board.h"
#include "duels/DuelCommand.h"

namespace {

constexpr std::size_t firstColours = 200, moreColours = 50;
constexpr Seconds answerTime = 10, claimTime = 20, buildingTime = 40;
// Who has lost his line for a moment is heard again only after up to twice as long, and reads the result as
// late: what was lost is sent anew ever more seldom.
constexpr Seconds longestSilence = 25, readTime = 30;
constexpr Seconds turnTime = 90;         // without a word
constexpr Seconds longestThought = 180;  // whatever is said: the clock on the device leaves far less
constexpr int shortestFight = 6;         // turns, three of each; sooner nobody wins by his own word alone
constexpr int mostMistakes = 10;
// In a second. A board that falls asks for a colour with each gem; all that is said besides takes two
// thousand bytes, and the other one's line has to carry it.
constexpr int mostFrames = 200;
constexpr std::size_t mostBytes = 64 * 1024;

constexpr const char* normalEnd = "normal";
constexpr const char* lastRound = "reach_max_round";
constexpr const char* gaveUp = "cancel-fighting";
constexpr const char* lostLink = "network-error: msg is None";
constexpr const char* fellAsleep = "Too long time no-msg-in-or-out";

std::int64_t lifeOf(const Json& cards) {
    std::int64_t life = 0;
    for (const Json& card : cards.items()) life += card["c_hp"].integer();
    return life;
}

}  // namespace

Duel::Duel(Service& service, Player first, Player second, Outcome outcome)
    : service(service),
      sides{Side(std::move(first)), Side(std::move(second))},
      outcome(std::move(outcome)),
      since(service.time().steady()) {
    sendBoth("inf_readying_pvp");
}

void Duel::send(int to, const char* type, const Json& data) {
    Peer* peer = sides[static_cast<std::size_t>(to)].peer;
    if (!peer) return;
    // No "errormsg", not even an empty one: the client drops a frame that has it.
    const Json frame = Json::object(
        {{"msgtype", type}, {"timestamp", service.time().now()}, {"errorcode", 0}, {"data", data}});
    peer->send(frame.write(), type);
}

void Duel::hear(Peer& peer, const Json& frame, std::size_t length) {
    const std::string& type = frame["msgtype"].text();
    const Json& data = frame["data"];
    const int index = indexOf(peer);
    Side& side = sides[static_cast<std::size_t>(index)];
    if (floods(side, length)) {
        if (step == Step::fighting) return giveUp(peer);
        if (step != Step::over) peer.close();  // else he is still to read the result
        return;
    }
    // Silence counts from the first heartbeat on: until then the device builds its battle.
    if (side.heard > 0 || type == "req_heart_beat") side.heard = service.time().steady();
    if (type == "req_heart_beat") {
        send(index, "inf_heart_beat", Json::object());
    } else if (type == "req_random_sequence") {
        send(index, "inf_random_sequence", Json::object({{"sequence", nextColours(index, moreColours)}}));
    } else if (type == "ans_readying_pvp" && step == Step::readying) {
        if (answered(index, Step::informing)) inform();
    } else if (type == "ans_opponent_information" && step == Step::informing) {
        if (answered(index, Step::fighting)) begin();
    } else if (type == "ans_fight_result" && step == Step::over) {
        if (answered(index, Step::over)) closeBoth();
    } else if (step == Step::fighting) {
        if (type == "req_fight_command") play(index, data);
        if (type == "req_end_fight") claim(index, data);
        if (type == "req_cancel_pvp") giveUp(peer);
    }
}

bool Duel::floods(Side& side, std::size_t length) const {
    const Seconds now = service.time().steady();
    if (std::exchange(side.second, now) != now) side.frames = 0, side.bytes = 0;
    side.bytes += length;
    return ++side.frames > mostFrames || side.bytes > mostBytes;
}

void Duel::giveUp(const Peer& peer) {
    if (step == Step::fighting) finish(1 - indexOf(peer), gaveUp);
}

bool Duel::answered(int index, Step next) {
    sides[static_cast<std::size_t>(index)].hasAnswered = true;
    if (!sides[0].hasAnswered || !sides[1].hasAnswered) return false;
    sides[0].hasAnswered = sides[1].hasAnswered = false;
    step = next;
    since = service.time().steady();
    return true;
}

void Duel::inform() {
    send(0, "inf_opponent_information", sides[1].information);
    send(1, "inf_opponent_information", sides[0].information);
}

void Duel::begin() {
    for (const Side& side : sides) outcome.begins(side.uid);
    attacker = service.chance().below(2);
    turns.begin(attacker, since);
    lastCommand = since;
    const Json board = makeBoard(service.chance());  // who proposes one could choose it for his first moves
    for (int index : {0, 1}) {
        const Side& first = sides[static_cast<std::size_t>(attacker)];
        sides[static_cast<std::size_t>(index)].heard = 0;
        send(index, "inf_start_fight",
             Json::object({{"attacker", index == attacker ? first.uid : first.publicId},
                           {"init_beads", board},
                           {"sequence", nextColours(index, firstColours)}}));
    }
}

Json Duel::nextColours(int index, std::size_t count) {
    std::size_t& place = sides[static_cast<std::size_t>(index)].place;
    while (colours.size() < place + count) colours.push_back(service.chance().below(7));
    const auto first = colours.begin() + static_cast<std::ptrdiff_t>(place);
    place += count;
    return std::vector<int>(first, first + static_cast<std::ptrdiff_t>(count));
}

void Duel::play(int index, const Json& command) {
    if (!isPlayableCommand(command) || !turns.accept(index, command, service.time().steady()))
        return noteMistake(index);
    noteCommand(index, command);
    if (step == Step::fighting) send(1 - index, "inf_fight_command", command);
}

void Duel::noteMistake(int index) {
    if (++sides[static_cast<std::size_t>(index)].mistakes >= mostMistakes) finish(1 - index, gaveUp);
}

void Duel::noteCommand(int index, const Json& command) {
    Side &own = sides[static_cast<std::size_t>(index)], &other = sides[static_cast<std::size_t>(1 - index)];
    const std::string& name = command["command"].text();
    lastCommand = service.time().steady();
    if (name == "CMD_MoveActionOver") {
        own.life = own.ownLife = lifeOf(command["EnMyCSDArray"]);
        if (own.firstOwnLife == 0) own.firstOwnLife = own.ownLife;
        other.life = lifeOf(command["MyCSDArray"]);
        if (other.life > 0) own.hasStruck = false;
        if (own.life > 0) other.hasStruck = false;
    }
    if (name == "CMD_SetTurnStage") other.hasStruck = false;  // whoever is beaten takes no turn
    if (!isAction(command)) return;
    own.hasStruck = true;
    own.claimed = 0;
    if (turns.hasDawdled(index)) return finish(1 - index, fellAsleep);
    // Who can still act was not beaten; later in the fight that is one word against the other.
    if (other.claimed > 0) finish(turns.count() < shortestFight ? index : believed(index), normalEnd);
}

// Whoever names the other the winner is believed. Who names himself waits for the other's word: the device
// that replays is some seconds behind.
void Duel::claim(int index, const Json& data) {
    Side &own = sides[static_cast<std::size_t>(index)], &other = sides[static_cast<std::size_t>(1 - index)];
    const std::string &winner = data["winner"].text(), &reason = data["end_reason"].text();
    if (reason == lastRound) {
        return turns.count() >= service.rules().common("pvp_max_round") ? finish(stronger(), lastRound)
                                                                        : noteMistake(index);
    }
    if (reason != normalEnd) return;
    if (winner == other.publicId) return finish(1 - index, normalEnd);
    if (winner != own.uid || own.claimed > 0) return;
    own.claimed = service.time().steady();
    if (other.claimed > 0) finish(believed(stronger()), normalEnd);
}

// By his own word, and late enough in the fight.
bool Duel::isNearDefeat(const Side& side) const {
    return turns.count() >= shortestFight && 2 * side.ownLife < side.firstOwnLife;
}

// More life left wins; with equal lives the one who moved second.
int Duel::stronger() const {
    if (sides[0].life != sides[1].life) return sides[0].life > sides[1].life ? 0 : 1;
    return 1 - attacker;
}

// Who wins where word stands against word, since nobody but the two has seen the fight. A liar comes here in
// each duel, an honest player only by meeting him: whoever was here more often is not believed.
int Duel::believed(int otherwise) {
    const int first = outcome.disputed(sides[0].uid), second = outcome.disputed(sides[1].uid);
    return first == second ? otherwise : first < second ? 0 : 1;
}

void Duel::leave(Peer& peer) {
    const int index = indexOf(peer);
    sides[static_cast<std::size_t>(index)].peer = nullptr;
    if (step == Step::fighting) return finish(1 - index, lostLink);
    if (step == Step::over) return;
    sides[static_cast<std::size_t>(1 - index)].hasAnswered = true;  // it is not for him that it fails
    fail();
}

void Duel::tick() {
    const Seconds now = service.time().steady();
    if (step == Step::fighting) return watchFight();
    if (step != Step::over && now - since > answerTime) return fail();
    if (step == Step::over && now - since > readTime) closeBoth();
}

// Seconds beyond what is allowed; 0 and less is no silence.
Seconds Duel::silenceOf(const Side& side) const {
    const Seconds now = service.time().steady();
    return side.heard > 0 ? now - side.heard - longestSilence : now - since - buildingTime;
}

// Who wins when nobody goes on.
int Duel::wakeful() {
    const int idler = turns.idler();
    return idler == DuelTurns::nobody ? believed(stronger()) : 1 - idler;
}

void Duel::watchFight() {
    const Seconds now = service.time().steady();
    const int quieter = silenceOf(sides[0]) > silenceOf(sides[1]) ? 0 : 1;
    if (silenceOf(sides[static_cast<std::size_t>(quieter)]) > 0) return finish(1 - quieter, lostLink);
    for (int index : {0, 1}) {
        Side& side = sides[static_cast<std::size_t>(index)];
        if (side.claimed == 0 || now - side.claimed <= claimTime) continue;
        // A true last blow comes after the last word that the other one lives.
        if (side.hasStruck && isNearDefeat(sides[static_cast<std::size_t>(1 - index)]))
            return finish(index, normalEnd);
    }
    if (now - lastCommand > turnTime || now - turns.lastAction() > longestThought)
        finish(wakeful(), fellAsleep);
}

void Duel::finish(int winner, const char* reason) {
    step = Step::over;
    since = service.time().steady();
    const Side& won = sides[static_cast<std::size_t>(winner)];
    for (int index : {0, 1}) {
        Side& side = sides[static_cast<std::size_t>(index)];
        side.hasAnswered = !side.peer;
        Json result =
            Json::object({{"winner", index == winner ? won.uid : won.publicId}, {"end_reason", reason}});
        const Json update = outcome.ends(side.uid, index == winner);
        if (!update.empty()) result.set("update_userInfo", update);
        send(index, "inf_fight_result", result);
    }
}

// Before the fight. Whoever has answered is there and can meet somebody else.
void Duel::fail() {
    step = Step::over;
    for (Side& side : sides) {
        if (!side.peer) continue;
        if (side.hasAnswered) {
            outcome.fails(*std::exchange(side.peer, nullptr));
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
