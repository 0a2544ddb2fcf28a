#include "wire/Service.h"

#include "rules/Character.h"
#include "rules/Guides.h"

// The requests to "/test/...", with which tests control the server: they change players, the clock and the
// random numbers, and order errors.

namespace {

// Finds mistakes in a patch. Returns the path of the first value that is missing in the patched record,
// because there is no such member or it has another type. Returns "" if there is no mistake.
std::string missingIn(const Json& record, const Json& patch) {
    for (const auto& [name, value] : patch.members()) {
        if (value.isNull()) continue;
        const Json& stored = record[name];
        const std::string missing = missingIn(stored, value);
        if (!missing.empty()) return name + "/" + missing;
        const bool isContainer = value.isObject() || value.isList();
        const bool isStored = isContainer ? record.has(name) : value == stored;
        if (!isStored) return name;
    }
    for (std::size_t i = 0; i < patch.items().size(); ++i) {
        const std::string missing = missingIn(record[i], patch[i]);
        if (!missing.empty()) return std::to_string(i) + "/" + missing;
    }
    return "";
}

}  // namespace

std::string Service::control(const std::string& what, const Json& request) {
    Json result = Json::object();
    bool isKnown = true;
    if (what == "fault") {
        isKnown = orderedFaults.add(request);
    } else if (what == "clock") {
        if (request.has("set")) clock.set(request["set"].whole());
        clock.add(request["add"].whole());
        clock.jumpBy(request["jump"].whole());
        if (request["stop"].flag()) clock.stop();
        tick();
    } else if (what == "random") {
        dice.seed(static_cast<std::uint64_t>(request["seed"].whole()));
    } else if (what == "player") {
        result = controlPlayer(request);
    } else if (what == "crowd") {
        result = makeCrowd(request["count"].integer());
    } else if (what == "token") {
        tokens[request["openid"].text()] = request["token"].text();
    } else if (what == "seen") {
        result = std::exchange(received, Json::list());
    } else if (what == "reset") {
        reset();
    } else {
        isKnown = false;
    }
    return isKnown ? result.write() : R"({"error":"There is no such command."})";
}

// Returns a stored player. If the request contains "set", applies it as a merge patch first.
Json Service::controlPlayer(const Json& request) {
    if (!request.isObject()) return Json::object({{"error", "This is not a JSON object."}});
    auto player = store.player(request["uid"].text());
    if (!player) return Json::object({{"error", "There is no such player."}});
    Json state = toJson(*player);
    if (!request.has("set")) return state;
    if (!request["set"].isObject()) return Json::object({{"error", "\"set\" must be a JSON object."}});
    for (const auto& [id, card] : request["set"]["cards"].members()) {
        if (!tables.card(id)) return Json::object({{"error", "There is no card \"" + id + "\"."}});
    }
    const std::string& name = request["set"]["name"].text();
    if (!name.empty() && name != player->name && store.isNameTaken(name))
        return Json::object({{"error", "Somebody else has the name \"" + name + "\"."}});
    state.merge(request["set"]);
    player = toPlayer(state);
    const std::string missing = missingIn(toJson(*player), request["set"]);
    if (!missing.empty()) {
        const std::string error = "A player has no member \"" + missing + "\", or it cannot have this value.";
        return Json::object({{"error", error}});
    }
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
    player.ladder.duels = player.war.fights = 1;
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
    weekEnds = 0;
    tick();
}
