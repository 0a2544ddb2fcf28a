// The challenge floors of a city. This file reads their descriptions from the table and looks up the player's
// progress.
#include "UI/CityConstruction/Challenge/ChallengeFloors.h"

#include "Parse/CGameData.h"
#include "Parse/Json.h"

namespace {

// Expects a room whose name and parameters the caller has checked. The city and floor fields stay
// unset here, because the room's own JSON is all this function sees.
ChallengeAttribute readRoom(Json json) {
    ChallengeAttribute room;
    json.get("name", room.roomName);
    json.get("stamina", room.stamina);
    json.get("enemy_nature", room.enemyNature);
    json.get("enemy_favor", room.enemyFavor);
    // The parameters of the room's script. The table contains all of them as strings, even the numbers.
    for (Json text : json["params"].items()) {
        // Dropping an entry moves the later ones up by one index. This matters because `lendTeam`
        // takes the first entries as card ids by position.
        if (text.isText()) room.params.push_back(text.text());
    }
    for (Json text : json["ext_term_desc"].items()) room.extTermDesc.push_back(text.text());
    // Each enemy is an array with the card id first and its level second.
    for (Json card : json["enemy"].items()) {
        const std::string id = card[0].text();
        const int level = card[1].number();
        room.enemy.push_back({.num = level, .type = id});
    }
    room.award = room.getChallengeAwardByJson(json["award"]);
    room.extAward = room.getChallengeAwardByJson(json["ext_award"]);
    return room;
}

// Skips rooms without a name or parameters.
std::map<std::string, ChallengeCustom> readChallengeFloors(const std::string& cityId) {
    std::map<std::string, ChallengeCustom> floors;
    for (auto [key, json] : CGameData::getInstance()->challengeConfig.json()[cityId].members()) {
        ChallengeCustom floor;
        floor.id = key;
        json.get("name", floor.name);
        json.get("picture", floor.picture);
        for (int number = 1; number <= roomsOnFloor; ++number) {
            const std::string roomKey = std::to_string(number);
            Json roomJson = json["rooms"][roomKey];
            // A skipped room leaves a gap instead of renumbering the others, so `describe` returns
            // null for it and `progress` reports it as locked.
            if (!roomJson["params"].isArray() || !roomJson["name"].isText()) continue;
            ChallengeAttribute room = readRoom(roomJson);
            room.cityId = cityId;
            room.customId = floor.id;
            room.customName = floor.name;
            floor.rooms.emplace(roomKey, std::move(room));
        }
        // The map builds its key before its value, so `floor.id` is copied before `floor` is moved
        // from.
        floors.emplace(floor.id, std::move(floor));
    }
    return floors;
}

}  // namespace

// Turns an index that counts from 0 into a key that counts from 1: index 0 becomes "1".
std::string challengeKey(int floorOrRoom) {
    return std::to_string(floorOrRoom + 1);
}

// The descriptions are read once, but progress is looked up through the pointer on each call, so
// `city` must outlive this object.
ChallengeFloors::ChallengeFloors(CurentCityData* city)
    : city(city), descriptions(readChallengeFloors(city->cityId)) {}

const ChallengeCustom* ChallengeFloors::describe(int floor) const {
    const auto found = descriptions.find(challengeKey(floor));
    return found == descriptions.end() ? nullptr : &found->second;
}

const ChallengeAttribute* ChallengeFloors::describe(int floor, int room) const {
    const ChallengeCustom* description = describe(floor);
    if (!description) return nullptr;
    const auto found = description->rooms.find(challengeKey(room));
    return found == description->rooms.end() ? nullptr : &found->second;
}

// The fallback is static because the function returns a reference, which must stay valid after the
// call.
const ChallengeUserData& ChallengeFloors::progress(int floor) const {
    static const ChallengeUserData locked;
    const auto found = city->challenges.find(challengeKey(floor));
    return found == city->challenges.end() ? locked : found->second;
}

// A status below `Locked`, or a room that the table does not describe, counts as locked with score
// 0.
ChallengeRoom ChallengeFloors::progress(int floor, int room) const {
    const auto& rooms = progress(floor).rooms;
    const auto found = rooms.find(challengeKey(room));
    const bool isKnown =
        found != rooms.end() && found->second.status >= ChallengeStatus::Locked && describe(floor, room);
    return isKnown ? found->second : ChallengeRoom{ChallengeStatus::Locked, 0};
}

// Searches from the last room down, so if rooms 1 and 3 are both open, the result is 3.
std::optional<int> ChallengeFloors::roomToShow(int floor) const {
    for (int room = roomsOnFloor - 1; room >= 0; --room) {
        if (progress(floor, room).status == ChallengeStatus::Open) return room;
    }
    // Checked after the loop, so an open room takes precedence over the first room of a passed
    // floor.
    if (progress(floor).status == ChallengeStatus::Passed) return 0;
    return {};
}
