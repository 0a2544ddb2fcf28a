// Prepares the fight in a challenge room, and stores what a victory opens. The `customId` of a room is the
// key of its floor. The keys of floors and rooms are numbers that count from 1.
#include "UI/CityConstruction/Challenge/ChallengeFight.h"

#include <cstdlib>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/CityConstruction/Challenge/ChallengeFloors.h"
#include "UI/CityConstruction/CityTalkChallenge.h"
#include "engine/base/Format.h"

namespace {

constexpr const char* scriptWithLentTeam = "1_1_1";  // the first room on the first floor of the first city

int numberOf(const std::string& key) {
    return std::atoi(key.c_str());
}

// Returns `Locked` for a room that does not exist.
int statusOfRoom(const CurentCityData& city, const std::string& floorKey, int number) {
    const auto floor = city.challenges.find(floorKey);
    if (floor == city.challenges.end()) return ChallengeStatus::Locked;
    const auto& rooms = floor->second.rooms;
    const auto room = rooms.find(std::to_string(number));
    if (room == rooms.end()) return ChallengeStatus::Locked;
    return room->second.status;
}

// Checks whether a victory in this room opens the next room or, in the last room, completes the floor.
bool victoryOpensSomething(const CurentCityData& city, const std::string& floorKey, int number) {
    if (statusOfRoom(city, floorKey, number) != ChallengeStatus::Open) return false;
    const int next = statusOfRoom(city, floorKey, number + 1);  // `Locked` after the last room
    // The server has not sent a status for `Unknown` rooms.
    return next == ChallengeStatus::Locked || next == ChallengeStatus::Unknown;
}

// Lends the player the four cards in the room's parameters, all at level 1. The player cannot replace them.
// When the player leaves the screens of this fight, `SceneManager` takes the team back.
void lendTeam(const ChallengeAttribute& room) {
    // If the table is incomplete, the player fights with their own team.
    if (room.params.size() < Army::slots) return;
    const std::vector<std::string> ids(room.params.begin(), room.params.begin() + Army::slots);
    auto* game = CGameData::getInstance();
    game->lockedTeamSlots.clear();
    for (const std::string& id : ids) game->lockedTeamSlots.push_back(id.empty() ? 0 : 1);

    game->specialMaster = owned(new Master);
    Master* lender = game->specialMaster;
    lender->setArmy(owned(new Army));
    lender->createArmy(ids, lender->army, /*isOwnSide=*/true, std::vector<int>(Army::slots, 1));
}

// Returns the script's name: the numbers of the city, the floor and the room. All count from 1, unlike city
// ids.
std::string scriptOf(const CurentCityData& city, const ChallengeAttribute& room, const std::string& roomKey) {
    return format("%d_%s_%s", numberOf(city.cityId) + 1, room.customId, roomKey);
}

// Loads a script with the room's rule, and the room's dialogue.
void loadScript(const std::string& id, const CurentCityData& city, const ChallengeAttribute& room,
                const std::string& roomKey) {
    auto* script = GuankaManager::getInstance();
    script->levelId = id;
    script->createGuanka(id);
    script->talkList = CGameData::getInstance()->getTZTalkStringFromData(city.cityId, room.customId, roomKey,
                                                                         CityTalkChallenge::InFight);
}

}  // namespace

void chooseRoom(CurentCityData& city, const ChallengeAttribute& room, const std::string& roomKey) {
    auto* game = CGameData::getInstance();
    game->fightType = FightType::ChallengeRoom;
    game->currentCityId = city.cityId;
    game->challengeFloor = room.customId;
    game->challengeRoom = roomKey;
    game->challengeStamina = room.stamina;
    game->presetCardIds = room.params;  // despite its name, all parameters of the room's script
    game->roomConditions = room.extTermDesc;
    const int number = numberOf(roomKey);
    game->challengeFromRoom = victoryOpensSomething(city, room.customId, number);

    // Copies for the challenge screen, because `challengeFloor` and `challengeRoom` are reset after the
    // fight.
    game->challengeCustomId = room.customId;
    game->challengeRoomId = roomKey;
    game->challengeLastRoomWon = false;
    city.lastChallenge = {.finished = false, .customId = room.customId, .roomIndex = number - 1};

    const std::string script = scriptOf(city, room, roomKey);
    loadScript(script, city, room, roomKey);
    if (script == scriptWithLentTeam) lendTeam(room);
}

void announceNextRoom() {
    auto* game = CGameData::getInstance();
    game->challengeLastRoomWon = game->challengeNextRoomOpen = false;
    const bool opensSomething = game->challengeFromRoom;
    if (game->fightType != FightType::ChallengeRoom || !opensSomething) return;
    const int room = numberOf(game->challengeRoomId);
    if (room == roomsOnFloor) {
        game->challengeLastRoomWon = true;
    } else {
        game->challengeNextRoomId = std::to_string(room + 1);
        game->challengeNextRoomOpen = true;
    }
}

Opened takeOpened(const std::string& floorKey, const std::string& shownRoomKey) {
    auto* game = CGameData::getInstance();
    if (game->challengeCustomId != floorKey) return Opened::Nothing;
    const bool isFloorCompleted = game->challengeLastRoomWon;
    const bool isRoomOpened = game->challengeNextRoomOpen && game->challengeNextRoomId == shownRoomKey;
    if (!isFloorCompleted && !isRoomOpened) return Opened::Nothing;
    game->challengeLastRoomWon = game->challengeNextRoomOpen = false;
    game->challengeCustomId = "";
    return isFloorCompleted ? Opened::Box : Opened::Room;
}
