#include "rules/Challenges.h"

#include <algorithm>

#include "rules/Purse.h"
#include "rules/Tasks.h"

namespace {

constexpr const char* rooms[] = {"1", "2", "3", "4", "5"};
constexpr const char* floors[] = {"1", "2", "3", "4"};
constexpr int scoreForVictory = 1, scoreForGoal = 2;  // `Room::score`

void openOnlyFirstRoom(Floor& floor) {
    floor.status = Floor::open;
    for (const char* room : rooms) floor.rooms[room] = {};
    floor.rooms["1"].status = Room::open;
}

void openFloor(Floor& floor, const Tables& tables) {
    openOnlyFirstRoom(floor);
    floor.claims = tables.common("challenge_award_cnt");
}

// Closes all rooms of a floor except the first. A battle that is still running there can no longer be won.
void restartFloor(Turn& turn, const std::string& city, const std::string& floor) {
    openOnlyFirstRoom(turn.player.cities[city].floors[floor]);
    const Battle& battle = turn.player.battle;
    if (battle.type == "challenge" && battle.city == city && battle.floor == floor) turn.player.battle = {};
}

Seconds refillTime(const Tables& tables) {
    return std::max(1, tables.common("refresh_challenge_award_cnt_hour")) * Seconds{3600};
}

// Adds the claims that have become available since the last call. The client does the same by itself.
void refill(Floor& floor, const Tables& tables, Seconds now) {
    if (floor.status == Floor::locked) return;
    floor.refill = std::min(floor.refill, now + refillTime(tables));  // in case the clock was ahead before
    while (floor.claims < tables.common("challenge_award_cnt") && floor.refill <= now) {
        ++floor.claims;
        floor.refill += refillTime(tables);
    }
}

// True if the player has ever completed this floor. Opening the chest closes the rooms again, but it also
// sets `refill`.
bool wasCompleted(const Floor& floor) {
    return floor.status == Floor::completed || floor.refill > 0;
}

City& conqueredCity(Turn& turn, const std::string& id) {
    require(turn.player.isConquered(id), "This city is not yours yet.");
    return turn.player.cities[id];
}

Floor& requestedFloor(Turn& turn, int leastStatus) {
    City& city = conqueredCity(turn, turn.text("city_id"));
    const auto floor = city.floors.find(turn.text("floor"));
    require(floor != city.floors.end() && floor->second.status >= leastStatus, "This floor is still locked.");
    refill(floor->second, turn.tables, turn.now);
    return floor->second;
}

// Returns the content of the floor's chest. Its card is drawn the first time, so that the player gets the
// card that was shown.
Json chestOf(Turn& turn, Floor& floor) {
    const std::string& city = turn.text("city_id");
    if (floor.boxCard.empty()) {
        std::vector<int> odds;
        for (const Json& chance : turn.tables.server("chests")["floor_card_odds"].items())
            odds.push_back(chance.integer());
        const int quality = turn.dice.weighted(odds);
        const auto ofCity = [&](const CardInfo& card) { return std::to_string(card.camp) == city; };
        auto cards =
            turn.tables.cards([&](const CardInfo& card) { return ofCity(card) && card.quality == quality; });
        if (cards.empty()) cards = turn.tables.cards(ofCity);
        floor.boxCard = turn.dice.pick(cards);
    }
    Json award = turn.tables["challenge_config"][city][turn.text("floor")]["_award"];
    if (!floor.boxCard.empty())
        addAward(award, Json::object({{"card", Json::list({Json::list({floor.boxCard, 1})})}}));
    return award;
}

}  // namespace

void openFloors(City& city, const Tables& tables) {
    for (const char* floor : floors) city.floors[floor] = {};
    openFloor(city.floors["1"], tables);
}

Json floorsOf(const City& city, const Tables& tables, Seconds now) {
    Json all = Json::object();
    for (auto [id, floor] : city.floors) {
        refill(floor, tables, now);
        Json roomList = Json::object();
        for (const auto& [number, room] : floor.rooms) {
            const int score = room.score > 0 ? room.score : -1;  // not passed yet
            roomList.set(number, Json::object({{"status", room.status}, {"score", score}}));
        }
        // On a locked floor, the chest does not refill.
        const Seconds refillAt = floor.status == Floor::locked ? -1 : floor.refill;
        all.set(id, Json::object({{"status", floor.status},
                                  {"remian_award_cnt", floor.claims},
                                  {"fresh_award_cnt_time", refillAt},
                                  {"rooms", roomList}}));
    }
    return all;
}

const Json& enterRoom(Turn& turn, const std::string& cityId, const std::string& floorId,
                      const std::string& roomId) {
    const City& city = conqueredCity(turn, cityId);
    const auto floor = city.floors.find(floorId);
    require(floor != city.floors.end() && floor->second.status != Floor::locked,
            "This floor is still locked.");
    const auto room = floor->second.rooms.find(roomId);
    require(room != floor->second.rooms.end() && room->second.status == Room::open, "This room is closed.");
    return turn.tables["challenge_config"][cityId][floorId]["rooms"][roomId];
}

bool passRoom(Turn& turn, const Battle& battle, bool isGoalReached) {
    Floor& floor = turn.player.cities[battle.city].floors[battle.floor];
    Room& room = floor.rooms[battle.room];
    room.status = Room::passed;
    room.score = std::max(room.score, isGoalReached ? scoreForGoal : scoreForVictory);
    const auto next = floor.rooms.upper_bound(battle.room);
    if (next == floor.rooms.end()) {
        floor.status = Floor::completed;
    } else if (next->second.status == Room::locked) {
        next->second.status = Room::open;
    }
    const bool isExtraDue = isGoalReached && !room.isExtraPaid;
    if (isExtraDue) room.isExtraPaid = true;
    return isExtraDue;
}

void unlockFloor(Turn& turn) {
    Floor& floor = requestedFloor(turn, Floor::locked);
    require(floor.status == Floor::locked, "This floor is open already.");
    auto& all = turn.player.cities[turn.text("city_id")].floors;
    const auto own = all.find(turn.text("floor"));
    require(own == all.begin() || wasCompleted(std::prev(own)->second), "Finish the floor before it first.");
    if (turn.text("consume_type") == "diamond") {
        payDiamonds(turn, turn.tables.common("unlock_challenge_floor_diamond"));
    } else {
        payGold(turn, turn.tables.common("unlock_challenge_floor_coin"));
    }
    openFloor(floor, turn.tables);
}

void refreshFloor(Turn& turn) {
    conqueredCity(turn, turn.text("city_id"));
    payDiamonds(turn, turn.tables.common("refresh_challenge_floor_diamond"));
    restartFloor(turn, turn.text("city_id"), "1");
}

void refreshRoom(Turn& turn) {
    Floor& floor = requestedFloor(turn, Floor::open);
    const auto room = floor.rooms.find(turn.text("room"));
    require(
        room != floor.rooms.end() && room->second.status == Room::passed && room->second.score < scoreForGoal,
        "This room needs no second try.");
    payDiamonds(turn, turn.tables.common("refresh_challenge_room_diamond"));
    room->second.status = Room::open;
    room->second.isExtraPaid = false;
}

void showFloorAward(Turn& turn) {
    turn.data.set("award", chestOf(turn, requestedFloor(turn, Floor::locked)));
}

void getFloorAward(Turn& turn) {
    Floor& floor = requestedFloor(turn, Floor::completed);
    require(floor.claims > 0, "This chest is empty for now.");
    if (floor.claims == turn.tables.common("challenge_award_cnt"))
        floor.refill = turn.now + refillTime(turn.tables);
    --floor.claims;
    const Json award = chestOf(turn, floor);
    floor.boxCard.clear();
    restartFloor(turn, turn.text("city_id"), turn.text("floor"));
    give(turn, award);
    countDeed(turn, "chest_opened");
    turn.data.set("award", award);
}
