#include "wire/Service.h"

#include "rules/Character.h"
#include "rules/Guides.h"

// What tests may tell the server beside the game's own requests.

namespace {

// The first thing in a patch that the patched record does not say: a name or a value that it cannot hold.
std::string lostIn(const Json& patch, const Json& record) {
    for (const auto& [name, wish] : patch.members()) {
        const Json& kept = record[name];
        const std::string deeper = lostIn(wish, kept);
        if (!deeper.empty()) return name + "/" + deeper;
        const bool isPlain = !wish.isNull() && !wish.isObject() && !wish.isList();
        if (!wish.isNull() && (isPlain ? wish != kept : !record.has(name))) return name;
    }
    for (std::size_t i = 0; i < patch.items().size(); ++i) {
        const std::string deeper = lostIn(patch[i], record[i]);
        if (!deeper.empty()) return std::to_string(i) + "/" + deeper;
    }
    return "";
}

}  // namespace

std::string Service::control(const std::string& what, const Json& request) {
    Json result = Json::object();
    bool isKnown = true;
    if (what == "fault") {
        isKnown = ordered.add(request);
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
    if (!request.isObject()) return Json::object({{"error", "This is no JSON."}});
    auto player = store.player(request["uid"].text());
    if (!player) return Json::object({{"error", "There is no such player."}});
    Json state = toJson(*player);
    if (!request.has("set")) return state;
    if (!request["set"].isObject()) return Json::object({{"error", "A player is changed by an object."}});
    for (const auto& [id, card] : request["set"]["cards"].members()) {
        if (!tables.card(id)) return Json::object({{"error", "There is no card \"" + id + "\"."}});
    }
    const std::string& name = request["set"]["name"].text();
    if (!name.empty() && name != player->name && store.isNameTaken(name))
        return Json::object({{"error", "Somebody else has the name \"" + name + "\"."}});
    state.merge(request["set"]);
    player = toPlayer(state);
    const std::string lost = lostIn(request["set"], toJson(*player));
    if (!lost.empty()) return Json::object({{"error", "A player cannot have this \"" + lost + "\"."}});
    store.save(*player);
    return state;
}

// So many players who have been here for weeks, and the uids of a hundred of them.
Json Service::makeCrowd(int count) {
    Store::Transaction transaction(store);
    Player player = newPlayer(tables, clock.now());
    player.newbie_step = guidedBattlesAreOver;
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
    ordered.clear();
    present.clear();
    tokens.clear();
    seen = Json::list();
    clock.reset();
    weekEnds = 0;
    tick();
}
