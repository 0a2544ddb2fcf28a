#pragma once

#include <map>
#include <optional>
#include <string>

#include "Parse/GameRecords.h"

constexpr int challengeFloors = 4, roomsOnFloor = 5;

// Returns the key of a floor or room in requests, replies and tables. Keys start at "1", numbers at 0.
std::string challengeKey(int floorOrRoom);

// The challenge floors of a city: their descriptions from the table, and the player's progress from the last
// reply.
class ChallengeFloors {
public:
    ChallengeFloors() = default;
    explicit ChallengeFloors(CurentCityData* city);

    // Null if the table does not contain this floor or room.
    const ChallengeCustom* describe(int floor) const;
    const ChallengeAttribute* describe(int floor, int room) const;

    // Returns a locked floor or room if the server or the table does not know this one.
    const ChallengeUserData& progress(int floor) const;
    ChallengeRoom progress(int floor, int room) const;

    // Returns the last open room, or the first room if the player has passed all of them. If the floor is
    // locked, returns nothing.
    std::optional<int> roomToShow(int floor) const;

private:
    RefPtr<CurentCityData> city;
    std::map<std::string, ChallengeCustom> descriptions;
};
