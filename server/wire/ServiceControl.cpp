// The requests to "/test/...", with which tests control a server: they change players, the clock and the
// random numbers, and cause faults on the network. Other servers do not accept these requests.
#include "rules/Battles.h"
#include "rules/NewPlayer.h"
#include "wire/Service.h"

namespace {

Json done() {
    return Json::object();
}

Json error(const std::string& message) {
    return Json::object({{"error", message}});
}

// Finds mistakes in a patch. Returns the path of the first value that the patched record does not contain,
// for example "war/cpu" for {"war": {"cpu": 5}}. Returns "" if there is none.
std::string firstNotStored(const Json& record, const Json& patch) {
    for (const auto& [name, value] : patch.members()) {
        if (value.isNull()) continue;  // this removes the member
        const std::string inside = firstNotStored(record[name], value);
        if (!inside.empty()) return name + "/" + inside;
        const bool isContainer = value.isObject() || value.isList();
        const bool isStored = isContainer ? record.has(name) : record[name] == value;
        if (!isStored) return name;
    }
    // In a list, checks only objects and nested lists. Plain values may have moved, because the server sorts
    // some lists.
    for (std::size_t i = 0; i < patch.items().size(); ++i) {
        const std::string inside = firstNotStored(record[i], patch[i]);
        if (!inside.empty()) return std::to_string(i) + "/" + inside;
    }
    return "";
}

}  // namespace

Json Service::control(const std::string& command, const Json& request) {
    if (command == "player") return controlPlayer(request);
    if (command == "crowd") return makeCrowd(request["count"].integer());
    if (command == "clock") return controlClock(request);
    if (command == "seen") return std::exchange(received, Json::list());  // everything since the last call
    if (command == "fault") return testFaults.add(request) ? done() : error("There is no such fault.");
    if (command == "random") {
        dice.seed(static_cast<std::uint64_t>(request["seed"].int64()));
        return done();
    }
    if (command == "token") {
        accounts.registerToken(request["openid"].text(), request["token"].text());
        return done();
    }
    if (command == "reset") {
        reset();
        return done();
    }
    return error("There is no such command.");
}

Json Service::controlClock(const Json& request) {
    if (request.has("set")) clock.set(request["set"].int64());
    clock.add(request["add"].int64());      // lets time pass
    clock.jumpBy(request["jump"].int64());  // acts as if somebody had set the clock of the machine
    if (request["stop"].flag()) clock.stop();
    tick();
    return done();
}

// Returns a stored player. If the request contains "set", changes the player first.
Json Service::controlPlayer(const Json& request) {
    if (!request.isObject()) return error("This is not a JSON object.");
    const auto player = store.player(request["uid"].text());
    if (!player) return error("There is no such player.");
    return request.has("set") ? patchPlayer(*player, request["set"]) : toJson(*player);
}

// Changes a player with a JSON merge patch. Returns the new state, or an error if the patch contains a
// mistake.
Json Service::patchPlayer(const Player& player, const Json& patch) {
    if (!patch.isObject()) return error("\"set\" must be a JSON object.");
    for (const auto& [id, card] : patch["cards"].members()) {
        if (!tables.card(id)) return error("There is no card \"" + id + "\".");
    }
    const std::string& name = patch["name"].text();
    if (!name.empty() && name != player.name && store.isNameTaken(name))
        return error("Somebody else has the name \"" + name + "\".");
    Json state = toJson(player);
    state.merge(patch);
    const Player changed = toPlayer(state);
    const std::string mistake = firstNotStored(toJson(changed), patch);
    if (!mistake.empty())
        return error("A player has no member \"" + mistake + "\", or it cannot have this value.");
    store.save(changed);
    return toJson(changed);
}

// Adds many players who seem to have played for weeks. Returns the uids of some of them.
Json Service::makeCrowd(int count) {
    Store::Transaction transaction(store);
    Player player = newPlayer(tables, clock.now());
    player.newbie_step = tutorialDone;
    player.lv = 20;
    player.coin = 1'000'000;
    // Players without duels and city wars get no reward at the end of the week.
    player.ladder.duels = player.war.fights = 1;
    for (const std::string& card : tables.cards([](const CardInfo&) { return true; }))
        player.cards[card].num = 2;
    constexpr std::size_t maxUids = 100;
    Json uids = Json::list();
    for (int i = 0; i < count; ++i) {
        player.war.cup = dice.between(0, 2000);
        store.create(player, "");  // gives `player` a new uid each time
        if (uids.size() < maxUids) uids.add(player.uid);
    }
    transaction.commit();
    return uids;
}

// Deletes all players and resets what tests have changed, except the random numbers.
void Service::reset() {
    store.clear();
    testFaults.clear();
    onlinePlayers.clear();
    accounts.forgetTokens();
    received = Json::list();
    clock.reset();
    endOfWeek = 0;  // as when the server starts, so that `tick` stores the end of the week
    tick();
}
