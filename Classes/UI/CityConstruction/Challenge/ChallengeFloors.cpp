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

ChallengeAttribute readRoom(Json json) {
    ChallengeAttribute room;
    json.get("name", room.roomName);
    json.get("stamina", room.stamina);
    json.get("enemy_nature", room.enemyNature);
    json.get("enemy_favor", room.enemyFavor);
    for (Json text : json["params"].items()) {
        if (text.isText()) room.params.push_back(text.text());
    }
    for (Json text : json["ext_term_desc"].items()) room.extTermDesc.push_back(text.text());
    for (Json one : json["enemy"].items()) room.enemy.push_back({one[1].number(), one[0].text()});
    room.award = room.getChallengeAwardByJson(json["award"]);
    room.extAward = room.getChallengeAwardByJson(json["ext_award"]);
    return room;
}

int statusOfRoom(const CurentCityData& city, const std::string& floorKey, int number) {
    const auto floor = city.challenges.find(floorKey);
    if (floor == city.challenges.end()) return ChallengeStatus::Locked;
    const auto room = floor->second.rooms.find(std::to_string(number));
    return room == floor->second.rooms.end() ? int{ChallengeStatus::Locked} : room->second.status;
}

// The first room of the first city lends the player a team, whose cards are all at level 1.
void lendTeam(const ChallengeAttribute& room) {
    auto* game = CGameData::getInstance();
    if (GuankaManager::getInstance()->levelId != "1_1_1" || room.params.size() < Army::slots) return;
    const std::vector<std::string> ids(room.params.begin(), room.params.begin() + Army::slots);
    for (const std::string& id : ids) game->lockedTeamSlots.push_back(id.empty() ? 0 : 1);
    game->specialMaster = owned(new Master);
    game->specialMaster->setArmy(owned(new Army));
    game->specialMaster->createArmy(ids, game->specialMaster->army, true, {1, 1, 1, 1});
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
    const int number = std::atoi(roomKey.c_str());
    game->presetCardIds = room.params;
    game->roomConditions = room.extTermDesc;
    game->challengeFloor = game->challengeCustomId = room.customId;
    game->challengeRoom = game->challengeRoomId = roomKey;
    game->fightType = FightType::ChallengeRoom;
    game->currentCityId = city.cityId;
    game->challengeStamina = room.stamina;
    city.lastChallenge = {false, room.customId, number - 1};

    const std::string level = format("%d_%s_%s", std::atoi(city.cityId.c_str()) + 1, room.customId, roomKey);
    auto* script = GuankaManager::getInstance();
    script->levelId = level;
    script->createGuanka(level);
    script->talkList =
        game->getTZTalkStringFromData(city.cityId, room.customId, roomKey, CityTalkChallenge::InFight);
    lendTeam(room);

    // Tells `WinLayer` whether a victory opens the next room or completes the floor.
    const bool isNextLocked =
        number < roomsOnFloor && statusOfRoom(city, room.customId, number + 1) <= ChallengeStatus::Locked;
    game->challengeFromRoom = statusOfRoom(city, room.customId, number) == ChallengeStatus::Open &&
                              (number == roomsOnFloor || isNextLocked);
    game->challengeLastRoomWon = false;
}
