// Matchmaking. A client connects, asks for a duel, and waits until another player searches on the same path.
// The functions are in this order: enter, startSearch, pairGuests, beginDuel, leave.
//
// `Peer::close` does not call `leave` before the next event, so it is safe in loops over `guests`.
#include "duels/Duels.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "rules/Arena.h"
#include "rules/Enemies.h"
#include "rules/LadderDuels.h"
#include "rules/OpenBattle.h"
#include "rules/Teams.h"
#include "wire/Timeouts.h"

namespace {

// On the ladder, the grades of two players may differ by up to `maxDifference` at first, and by one more
// after every `secondsPerGrade`. After `untilAnyGrade`, any two players can meet, because the client soon
// offers a bot instead.
constexpr int maxDifference = 3;
constexpr Seconds secondsPerGrade = 5, untilAnyGrade = 12;
constexpr Seconds maxPause = 2;  // between two calls of `tick`

bool isArena(const Peer& peer) {
    return peer.path() == Duels::arenaPath;
}

// Gives all cards the level and favour of the arena, where the player's own upgrades do not count.
void useArenaLevels(Json& information, const Tables& tables) {
    const auto filled = [](std::size_t count, int value) { return Json(std::vector<int>(count, value)); };
    information.set("card_lv", filled(information["card_lv"].size(), tables.common("arena_card_lv")));
    information.set("card_favor",
                    filled(information["card_favor"].size(), tables.common("arena_card_favor")));
}

}  // namespace

Duels::Duels(Service& service) : service(service) {
    // Called when a client reports the result of a duel that is still running on this server.
    service.giveUpLadderDuel = [this](const std::string& uid) { giveUpLadderDuel(uid); };
}

void Duels::enter(Peer& peer) {
    guests[&peer].since = service.time().steady();
}

void Duels::receive(Peer& peer, const std::string& text) {
    const Json frame = Json::parse(text);
    const std::string& type = frame["msgtype"].text();
    const Guest& guest = guests[&peer];
    if (guest.duel) {
        guest.duel->receive(peer, frame, text.size());
    } else if (type == "req_pvp" && !guest.hasAsked()) {
        startSearch(peer, frame["data"]["uid"].text());
    } else if (type == "req_cancel_pvp") {
        peer.close();
    }
}

// --- Searching

void Duels::startSearch(Peer& peer, const std::string& uid) {
    if (!service.isPresent(uid)) return peer.close();
    endEarlierSearch(uid);  // this may end the player's arena run, so it comes before `mayDuel`
    const auto player = service.database().player(uid);
    if (!player || !mayDuel(*player, isArena(peer))) return peer.close();
    guests[&peer] = {.uid = uid,
                     .publicId = player->publicId,
                     .grade = player->ladder.grade,
                     .since = service.time().steady(),
                     .information = introduce(*player, isArena(peer))};
    confirmSearch(peer);
    pairGuests();
}

// Ends the earlier search or duel of a player who searches again, and closes the old connection. The new
// connection stays open, because it has no uid yet.
void Duels::endEarlierSearch(const std::string& uid) {
    for (auto& [peer, guest] : guests) {
        if (guest.uid != uid) continue;
        guest.stopSearching();
        leaveDuel(*peer);
        peer->close();
    }
}

bool Duels::mayDuel(const Player& player, bool isArena) const {
    if (isArena) return player.pvp.step == ArenaRun::fighting;
    const Tables& tables = service.gameTables();
    return player.lv >= tables.common("open_pvp_lv") && currentTeam(player).cards != Slots{} &&
           hasDuelStamina(player, tables, service.time().now());
}

Json Duels::introduce(const Player& player, bool isArena) const {
    Json information =
        describeTeam(player, isArena ? Team{player.pvp.order, player.pvp.flag} : currentTeam(player));
    if (isArena) useArenaLevels(information, service.gameTables());
    information.set("uid", player.publicId)
        .set("name", player.name)
        .set("lv", player.lv)
        .set("picture", player.picture)
        .set("capital", player.capital_city);
    return information;
}

// Tells the client that it has to wait for an opponent.
void Duels::confirmSearch(Peer& peer) {
    const Json reply = Json::object({{"msgtype", "rsp_pvp"},
                                     {"timestamp", service.time().now()},
                                     {"errorcode", 0},
                                     {"data", Json::object()}});
    peer.send(reply.write(), "rsp_pvp");
}

void Duels::pairGuests() {
    for (auto one = guests.begin(); one != guests.end(); ++one) {
        const auto other = std::find_if(std::next(one), guests.end(),
                                        [&](const auto& guest) { return canMeet(*one, guest); });
        if (other != guests.end()) beginDuel(*one->first, *other->first);
    }
}

bool Duels::canMeet(const Entry& one, const Entry& other) const {
    const auto& [onePeer, oneGuest] = one;
    const auto& [otherPeer, otherGuest] = other;
    if (!oneGuest.isSearching() || !otherGuest.isSearching() || onePeer->path() != otherPeer->path())
        return false;
    if (isArena(*onePeer)) return true;  // the arena has no grades
    const Seconds longerWait = service.time().steady() - std::min(oneGuest.since, otherGuest.since);
    if (longerWait >= untilAnyGrade) return true;
    return std::abs(oneGuest.grade - otherGuest.grade) <= maxDifference + longerWait / secondsPerGrade;
}

// --- Duels

// Closes a connection if the player's record was deleted or damaged during the search.
bool Duels::closeIfPlayerIsGone(Peer& peer) {
    Guest& guest = guests[&peer];
    if (service.database().player(guest.uid)) return false;
    guest.stopSearching();
    peer.close();
    return true;
}

void Duels::beginDuel(Peer& one, Peer& other) {
    const bool isOneGone = closeIfPlayerIsGone(one), isOtherGone = closeIfPlayerIsGone(other);
    if (isOneGone || isOtherGone) return;  // a player who still exists keeps searching
    const auto playerAt = [this](Peer& peer) {
        const Guest& guest = guests[&peer];
        return Duel::Player{
            .peer = &peer, .uid = guest.uid, .publicId = guest.publicId, .information = guest.information};
    };
    duels.push_back(std::make_unique<Duel>(service, playerAt(one), playerAt(other), eventsOf(isArena(one))));
    guests[&one].duel = guests[&other].duel = duels.back().get();
}

Duel::Events Duels::eventsOf(bool isArena) {
    return {.started = [=, this](const std::string& uid) { startFight(uid, isArena); },
            .ended = [=, this](const std::string& uid, bool isWon) { return endFight(uid, isArena, isWon); },
            .addDispute = [this](const std::string& uid) { return addDispute(uid); },
            .cancelled = [this](Peer& peer) { searchAgain(peer); }};
}

// Closes a battle that the player has left open on another device. A ladder duel also costs stamina.
void Duels::startFight(const std::string& uid, bool isArena) {
    service.change(uid, isArena ? loseOpenBattle : beginLadderDuel);
}

// Returns the changes to the player that are sent with the result.
Json Duels::endFight(const std::string& uid, bool isArena, bool isWon) {
    const auto countResult = isArena ? endEliteDuel : endLadderDuel;
    const Json update = service.change(uid, [=](Turn& turn) { countResult(turn, isWon); });
    return isArena ? update : Json();  // after a ladder duel, the client sends a request for the changes
}

// Counts a dispute and returns the number of earlier ones. The referee believes the player with fewer
// disputes.
int Duels::addDispute(const std::string& uid) {
    int earlier = 0;
    service.change(uid, [&](Turn& turn) {
        int& disputes = turn.player.counts["duels_disputed"];
        earlier = disputes;
        ++disputes;
    });
    return earlier;
}

// Continues the search of a player whose opponent has left before the fight. The earlier waiting time still
// counts. `leaveDuel` deletes the duel later.
void Duels::searchAgain(Peer& peer) {
    guests[&peer].duel = nullptr;
    confirmSearch(peer);
}

void Duels::giveUpLadderDuel(const std::string& uid) {
    for (const auto& [peer, guest] : guests) {
        // A late report of a ladder duel must not end an arena duel.
        if (guest.uid == uid && guest.duel && !isArena(*peer)) return guest.duel->giveUp(*peer);
    }
}

// --- Leaving

void Duels::leave(Peer& peer) {
    leaveDuel(peer);
    guests.erase(&peer);
}

// Removes a player from their duel, if there is one, and deletes all duels that both players have left.
void Duels::leaveDuel(Peer& peer) {
    Duel* duel = std::exchange(guests[&peer].duel, nullptr);
    if (duel) duel->leave(peer);
    std::erase_if(duels, [](const auto& one) { return one->isDeserted(); });
}

// --- Regular work

void Duels::tick() {
    // Skips the timeouts after a pause, for example because the server has packed a large file. The players
    // would seem to be silent, because their latest messages have not been read yet.
    const Seconds now = service.time().steady();
    const bool wasPaused = now - lastTick > maxPause;
    lastTick = now;
    if (wasPaused) return;
    for (const auto& duel : duels) duel->tick();
    for (const auto& [peer, guest] : guests) {
        if (!guest.hasAsked() && now - guest.since > timeouts::duelRequest) peer->close();
    }
    pairGuests();
}
