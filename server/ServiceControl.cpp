/*
 * Picks one branch by `what`, which changes or reads the service's state, and answers with JSON
 * text; branches that set no result answer with an empty object.
 */
#include "Service.h"

// What tests may tell the server beside the game's own requests.

std::string Service::control(const std::string& what, const Json& request) {
    Json result = Json::object();
    bool isKnown = true;
    if (what == "fault") {
        // A false from `add` gives the same error as an unknown `what`.
        isKnown = ordered.add(request);
    } else if (what == "clock") {
        // Setting comes first, so that "add" counts from the new time.
        if (request.has("set")) clock.set(request["set"].whole());
        clock.add(request["add"].whole());
    } else if (what == "random") {
        dice.seed(static_cast<std::uint64_t>(request["seed"].whole()));
    } else if (what == "player") {
        result = controlPlayer(request);
    } else if (what == "token") {
        tokens[request["openid"].text()] = request["token"].text();
    } else if (what == "seen") {
        // Swaps in an empty list, so each entry is reported only once.
        result = std::exchange(seen, Json::list());
    } else if (what == "reset") {
        reset();
    } else {
        isKnown = false;
    }
    return isKnown ? result.write() : R"({"error":"There is no such wish."})";
}

// Returns the stored player, after laying "set" over him as a merge patch.
Json Service::controlPlayer(const Json& request) {
    auto player = store.player(request["uid"].text());
    // This error travels as a normal result, since `control` still counts the wish as known.
    if (!player) return Json::object({{"error", "There is no such player."}});
    Json state = toJson(*player);
    if (!request.has("set")) return state;
    state.merge(request["set"]);
    store.save(toPlayer(state));
    return state;
}

// Leaves `dice` alone, so a test that needs repeatable numbers has to send "random" again.
void Service::reset() {
    store.clear();
    ordered.clear();
    written.clear();
    lastSeen.clear();
    told.clear();
    tokens.clear();
    seen = Json::list();
    clock.reset();
}
