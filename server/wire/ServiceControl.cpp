// The requests to "/test/...", with which tests control the server: they change players, the clock and the
// random numbers, and order errors.
#include "rules/Character.h"
#include "rules/Guides.h"
#include "wire/Service.h"

namespace {

Json error(const std::string& message) {
    return Json::object({{"error", message}});
}

// Finds mistakes in a patch. Returns the path of the first value that the patched record does not have,
// because there is no such member or it has another type. Returns "" if there is no mistake.
std::string missingIn(const Json& record, const Json& patch) {
    for (const auto& [name, value] : patch.members()) {
        if (value.isNull()) continue;  // this removes the member
        const std::string missing = missingIn(record[name], value);
        if (!missing.empty()) return name + "/" + missing;
        const bool isContainer = value.isObject() || value.isList();
        const bool isStored = isContainer ? record.has(name) : record[name] == value;
        if (!isStored) return name;
    }
    // Plain values in lists are not checked, because the server sorts some of these lists.
    for (std::size_t i = 0; i < patch.items().size(); ++i) {
        const std::string missing = missingIn(record[i], patch[i]);
        if (!missing.empty()) return std::to_string(i) + "/" + missing;
    }
    return "";
}

}  // namespace

std::string Service::control(const std::string& command, const Json& request) {
    Json result = Json::object();
    if (command == "fault") {
        if (!orderedFaults.add(request)) result = error("There is no such fault.");
    } else if (command == "clock") {
        if (request.has("set")) clock.set(request["set"].int64());
        clock.add(request["add"].int64());
        clock.jumpBy(request["jump"].int64());
        if (request["stop"].flag()) clock.stop();
        tick();
    } else if (command == "random") {
        dice.seed(static_cast<std::uint64_t>(request["seed"].int64()));
    } else if (command == "player") {
        result = controlPlayer(request);
    } else if (command == "crowd") {
        result = makeCrowd(request["count"].integer());
    } else if (command == "token") {
        tokens[request["openid"].text()] = request["token"].text();
    } else if (command == "seen") {
        result = std::exchange(received, Json::list());
    } else if (command == "reset") {
        reset();
    } else {
        result = error("There is no such command.");
    }
    return result.write();
}

// Returns a stored player. If the request contains "set", applies it as a merge patch first.
Json Service::controlPlayer(const Json& request) {
    if (!request.isObject()) return error("This is not a JSON object.");
    auto player = store.player(request["uid"].text());
    if (!player) return error("There is no such player.");
    Json state = toJson(*player);
    if (!request.has("set")) return state;
    const Json& patch = request["set"];
    if (!patch.isObject()) return error("\"set\" must be a JSON object.");
    for (const auto& [id, card] : patch["cards"].members()) {
        if (!tables.card(id)) return error("There is no card \"" + id + "\".");
    }
    const std::string& name = patch["name"].text();
    if (!name.empty() && name != player->name && store.isNameTaken(name))
        return error("Somebody else has the name \"" + name + "\".");
    state.merge(patch);
    player = toPlayer(state);
    const std::string missing = missingIn(toJson(*player), patch);
    if (!missing.empty())
        return error("A player has no member \"" + missing + "\", or it cannot have this value.");
    store.save(*player);
    return state;
}

// Adds many players who seem to have played for weeks. Returns the uids of the first hundred.
Json Service::makeCrowd(int count) {
    Store::Transaction transaction(store);
    Player player = newPlayer(tables, clock.now());
    player.newbie_step = tutorialDone;
    player.lv = 20;
    player.coin = 1'000'000;
    player.ladder.duels = player.war.fights = 1;  // so that the end of the week changes all of them
    for (const std::string& card : tables.cards([](const CardInfo&) { return true; }))
        player.cards[card].num = 2;
    Json uids = Json::list();
    for (int i = 0; i < count; ++i) {
        player.war.cup = dice.between(0, 2000);
        store.create(player, "");
        if (uids.size() < 100) uids.add(player.uid);
    }
    transaction.commit();
    return uids;
}

void Service::reset() {
    store.clear();
    orderedFaults.clear();
    present.clear();
    tokens.clear();
    received = Json::list();
    clock.reset();
    endOfWeek = 0;
    tick();
}
