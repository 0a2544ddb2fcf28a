// The challenge rooms of a conquered city, on four floors. FloorChest.cpp contains the rules for the chest at
// the end of each floor.
#include "rules/Challenges.h"

#include <algorithm>

#include "rules/FloorChest.h"
#include "rules/Purse.h"
#include "rules/Tasks.h"

namespace {

constexpr const char* floorIds[] = {"1", "2", "3", "4"};
constexpr const char* firstFloor = floorIds[0];
constexpr const char* roomIds[] = {"1", "2", "3", "4", "5"};  // in the order in which they are unlocked
// The values of `Room::score` after a victory without and with the room's extra goal.
constexpr int scoreForVictory = 1, scoreForGoal = 2;

// --- The rooms of a floor

// Opens a floor and its first room, and locks all other rooms. Forgets all scores, so the player can earn the
// extra rewards again.
void resetRooms(Floor& floor) {
    floor.status = Floor::open;
    for (const char* room : roomIds) floor.rooms[room] = {};
    floor.rooms[roomIds[0]].status = Room::open;
}

// Locks the rooms of a floor again. A battle that is still running there can no longer be won.
void restartFloor(Turn& turn, const std::string& city, const std::string& floor) {
    resetRooms(turn.player.cities[city].floors[floor]);
    const Battle& battle = turn.player.battle;
    if (battle.type == Battle::challenge && battle.city == city && battle.floor == floor)
        turn.player.battle = {};
}

void openWithFullChest(Floor& floor, const Tables& tables) {
    resetRooms(floor);
    fillChest(floor, tables);
}

// --- The floors of a city

// True if the player has ever completed this floor. An opened chest counts as proof, because opening it locks
// the rooms again. If `refreshFloor` resets a floor before its chest was ever opened, the proof is lost.
bool wasCompleted(const Floor& floor) {
    return floor.status == Floor::completed || wasChestOpened(floor);
}

// True if the floor is the first one, or if the player has completed the floor before it.
bool isReachable(const City& city, const std::string& floorId) {
    const auto floor = city.floors.find(floorId);
    return floor == city.floors.begin() || wasCompleted(std::prev(floor)->second);
}

City& conqueredCity(Turn& turn, const std::string& id) {
    require(turn.player.isConquered(id), "This city is not yours yet.");
    return turn.player.cities[id];
}

// Returns the floor that a request names, with an up-to-date chest. The floor may be locked.
Floor& requestedFloor(Turn& turn) {
    City& city = conqueredCity(turn, turn.text("city_id"));
    const auto floor = city.floors.find(turn.text("floor"));
    require(floor != city.floors.end(), "This floor is still locked.");
    refillChest(floor->second, turn.tables, turn.now);
    return floor->second;
}

}  // namespace

void createFloors(City& city, const Tables& tables) {
    for (const char* floor : floorIds) city.floors[floor] = {};
    openWithFullChest(city.floors[firstFloor], tables);
}

Json floorsOf(const City& city, const Tables& tables, Seconds now) {
    constexpr int none = -1;  // the client's value for a missing score or time
    Json all = Json::object();
    for (auto [id, floor] : city.floors) {  // copied, because refilling changes the floor
        refillChest(floor, tables, now);
        Json rooms = Json::object();
        for (const auto& [number, room] : floor.rooms) {
            const int score = room.score > 0 ? room.score : none;
            rooms.set(number, Json::object({{"status", room.status}, {"score", score}}));
        }
        const Seconds refillAt = floor.status == Floor::locked ? none : floor.refill;
        all.set(id, Json::object({{"status", floor.status},
                                  {"remian_award_cnt", floor.claims},
                                  {"fresh_award_cnt_time", refillAt},
                                  {"rooms", rooms}}));
    }
    return all;
}

const Json& roomOf(const Tables& tables, const Battle& battle) {
    return tables["challenge_config"][battle.city][battle.floor]["rooms"][battle.room];
}

void requireOpenRoom(Turn& turn, const Battle& battle) {
    const City& city = conqueredCity(turn, battle.city);
    const auto floor = city.floors.find(battle.floor);
    require(floor != city.floors.end() && floor->second.status != Floor::locked,
            "This floor is still locked.");
    const auto room = floor->second.rooms.find(battle.room);
    require(room != floor->second.rooms.end() && room->second.status == Room::open, "This room is closed.");
}

bool completeRoom(Turn& turn, const Battle& battle, bool isGoalReached) {
    Floor& floor = turn.player.cities[battle.city].floors[battle.floor];
    Room& room = floor.rooms[battle.room];
    room.status = Room::passed;
    room.score = std::max(room.score, isGoalReached ? scoreForGoal : scoreForVictory);
    const auto next = floor.rooms.upper_bound(battle.room);  // the rooms are sorted by their ids
    if (next == floor.rooms.end()) {
        floor.status = Floor::completed;
    } else if (next->second.status == Room::locked) {
        next->second.status = Room::open;
    }
    const bool isExtraDue = isGoalReached && !room.isExtraPaid;
    if (isExtraDue) room.isExtraPaid = true;
    return isExtraDue;
}

// --- Requests

void unlockFloor(Turn& turn) {
    Floor& floor = requestedFloor(turn);
    require(floor.status == Floor::locked, "This floor is open already.");
    const City& city = turn.player.cities[turn.text("city_id")];
    require(isReachable(city, turn.text("floor")), "Finish the floor before it first.");
    if (turn.text("consume_type") == "diamond") {
        payDiamonds(turn, turn.tables.common("unlock_challenge_floor_diamond"));
    } else {
        payGold(turn, turn.tables.common("unlock_challenge_floor_coin"));
    }
    openWithFullChest(floor, turn.tables);
}

// This request names only the city, and always concerns the first floor. No screen of the client sends it.
void refreshFloor(Turn& turn) {
    conqueredCity(turn, turn.text("city_id"));
    payDiamonds(turn, turn.tables.common("refresh_challenge_floor_diamond"));
    restartFloor(turn, turn.text("city_id"), firstFloor);
}

void refreshRoom(Turn& turn) {
    Floor& floor = requestedFloor(turn);
    require(floor.status != Floor::locked, "This floor is still locked.");
    const auto room = floor.rooms.find(turn.text("room"));
    require(
        room != floor.rooms.end() && room->second.status == Room::passed && room->second.score < scoreForGoal,
        "This room needs no second try.");
    payDiamonds(turn, turn.tables.common("refresh_challenge_room_diamond"));
    room->second.status = Room::open;
}

// Players may look into the chest of a locked floor, too.
void showFloorAward(Turn& turn) {
    turn.data.set("award", nextReward(turn, requestedFloor(turn)));
}

void getFloorAward(Turn& turn) {
    Floor& floor = requestedFloor(turn);
    require(floor.status == Floor::completed, "Finish all rooms of this floor first.");
    require(floor.claims > 0, "This chest is empty for now.");
    const Json award = takeReward(turn, floor);
    restartFloor(turn, turn.text("city_id"), turn.text("floor"));
    give(turn, award);
    countDeed(turn, "chest_opened");
    turn.data.set("award", award);
}
