#include "UI/CityConstruction/Challenge/ChallengeFloors.h"

#include <cstdlib>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "UI/CityConstruction/CityTalkChallenge.h"
#include "engine/base/Format.h"

namespace {

constexpr const char* roomWithLentTeam = "1_1_1";  // the first room of the first city

ChallengeAttribute readRoom(Json json) {
    ChallengeAttribute room;
    json.get("name", room.roomName);
    json.get("stamina", room.stamina);
    json.get("enemy_nature", room.enemyNature);
    json.get("enemy_favor", room.enemyFavor);
    for (Json text : json["params"].items()) {
        if (text.isText()) room.params.push_back(text.text());  // even numbers are texts here
    }
    for (Json text : json["ext_term_desc"].items()) room.extTermDesc.push_back(text.text());
    for (Json card : json["enemy"].items()) {
        room.enemy.push_back({.num = card[1].number(), .type = card[0].text()});  // its level and its id
    }
    room.award = room.getChallengeAwardByJson(json["award"]);
    room.extAward = room.getChallengeAwardByJson(json["ext_award"]);
    return room;
}

// Returns `Locked` for a room that does not exist.
int statusOfRoom(const CurentCityData& city, const std::string& floorKey, int number) {
    const auto floor = city.challenges.find(floorKey);
    if (floor == city.challenges.end()) return ChallengeStatus::Locked;
    const auto room = floor->second.rooms.find(std::to_string(number));
    return room == floor->second.rooms.end() ? int{ChallengeStatus::Locked} : room->second.status;
}

// True if a victory in this room opens the next one or, after the last one, completes the floor.
bool isFurthestRoom(const CurentCityData& city, const std::string& floorKey, int number) {
    return statusOfRoom(city, floorKey, number) == ChallengeStatus::Open &&
           statusOfRoom(city, floorKey, number + 1) <= ChallengeStatus::Locked;  // or `Unknown`
}

// Lends the player the team in the room's parameters. All its cards are at level 1, and the player cannot
// replace them. When the player leaves the screens of this fight, `CGameData::leaveFight` takes the team
// back.
void lendTeam(const ChallengeAttribute& room) {
    if (room.params.size() < Army::slots) return;
    const std::vector<std::string> ids(room.params.begin(), room.params.begin() + Army::slots);
    auto* game = CGameData::getInstance();
    game->lockedTeamSlots.clear();
    for (const std::string& id : ids) game->lockedTeamSlots.push_back(id.empty() ? 0 : 1);

    Master* lender = game->specialMaster = owned(new Master);
    lender->setArmy(owned(new Army));
    constexpr bool isOwnSide = true;
    lender->createArmy(ids, lender->army, isOwnSide, std::vector<int>(Army::slots, 1));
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
            Json one = json["rooms"][roomKey];
            if (!one["params"].isArray() || !one["name"].isText()) continue;
            ChallengeAttribute room = readRoom(one);
            room.cityId = cityId;
            room.customId = floor.id;
            room.customName = floor.name;
            floor.rooms.emplace(roomKey, std::move(room));
        }
        floors.emplace(floor.id, std::move(floor));
    }
    return floors;
}

void chooseRoom(CurentCityData& city, const ChallengeAttribute& room, const std::string& roomKey) {
    auto* game = CGameData::getInstance();
    const std::string& floorKey = room.customId;
    const int number = std::atoi(roomKey.c_str());

    game->fightType = FightType::ChallengeRoom;
    game->currentCityId = city.cityId;
    game->challengeFloor = floorKey;
    game->challengeRoom = roomKey;
    game->challengeStamina = room.stamina;
    game->presetCardIds = room.params;
    game->roomConditions = room.extTermDesc;

    // The room's script. Its id starts with the number of the city, which counts from 1.
    const std::string level = format("%d_%s_%s", std::atoi(city.cityId.c_str()) + 1, floorKey, roomKey);
    auto* script = GuankaManager::getInstance();
    script->levelId = level;
    script->createGuanka(level);
    script->talkList =
        game->getTZTalkStringFromData(city.cityId, floorKey, roomKey, CityTalkChallenge::InFight);
    if (level == roomWithLentTeam) lendTeam(room);

    // After a victory, `WinLayer` and the challenge screen find out from these which room or box has opened.
    // Unlike `challengeFloor` and `challengeRoom`, these ids are still set when the fight is over.
    game->challengeFromRoom = isFurthestRoom(city, floorKey, number);
    game->challengeLastRoomWon = false;
    game->challengeCustomId = floorKey;
    game->challengeRoomId = roomKey;
    city.lastChallenge = {.finished = false, .customId = floorKey, .roomIndex = number - 1};
}
