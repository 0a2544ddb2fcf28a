// Reads the challenge floors of a city and their rooms from the configuration.
#include "UI/CityConstruction/Challenge/ChallengeFloors.h"

#include "Parse/CGameData.h"
#include "Parse/Json.h"

namespace {

ChallengeAttribute readRoom(Json json) {
    ChallengeAttribute room;
    json.get("name", room.roomName);
    json.get("stamina", room.stamina);
    json.get("enemy_nature", room.enemyNature);
    json.get("enemy_favor", room.enemyFavor);
    for (Json text : json["params"].items()) {  // of the room's script; numbers are also stored as texts
        if (text.isText()) room.params.push_back(text.text());
    }
    for (Json text : json["ext_term_desc"].items()) room.extTermDesc.push_back(text.text());
    for (Json card : json["enemy"].items()) {
        const std::string id = card[0].text();
        const int level = card[1].number();
        room.enemy.push_back({.num = level, .type = id});
    }
    room.award = room.getChallengeAwardByJson(json["award"]);
    room.extAward = room.getChallengeAwardByJson(json["ext_award"]);
    return room;
}

}  // namespace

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
            if (!roomJson["params"].isArray() || !roomJson["name"].isText()) continue;
            ChallengeAttribute room = readRoom(roomJson);
            room.cityId = cityId;
            room.customId = floor.id;
            room.customName = floor.name;
            floor.rooms.emplace(roomKey, std::move(room));
        }
        floors.emplace(floor.id, std::move(floor));
    }
    return floors;
}
