#pragma once

#include <string>

#include "CityFixture.h"

inline constexpr const char *lockedRoom = "{}", *openRoom = R"({"status":1})",
                            *passedRoom = R"({"status":2})";
// The player has won, but missed the room's bonus. The room can be reopened for another attempt.
inline constexpr const char* roomWithoutBonus = R"({"status":2,"score":1})";

struct Floor {
    ChallengeStatus::Value status = ChallengeStatus::Open;
    const char* firstRoom = openRoom;
    int claims = 3;  // how many more times the box can be opened before the player has to wait
};

// A player on the first floor of the first city's challenge. Each floor has five rooms, one battle in each,
// and a reward box for all five.
class ChallengeFixture : public CityFixture {
protected:
    // Logs in a new player and opens the first floor. `patch` changes the player's record first.
    void enter(const Floor& first, const std::string& patch = "{}") {
        const long nextClaim = game->getTimeStampStr() + 3600;
        const std::string firstFloor =
            format(R"({"status":%d,"claims":%d,"refill":%ld,"rooms":{"1":%s,"2":{},"3":{},"4":{},"5":{}}})",
                   first.status, first.claims, nextClaim, first.firstRoom);
        const std::string floors = R"({"1":)" + firstFloor + R"(,"2":{},"3":{},"4":{}})";
        logInAs(
            {guidesSeen(), conqueror, R"({"diamond":100,"cities":{"0":{"floors":)" + floors + "}}}", patch});
        openCity("0", Stage::CityHub);
        tap(challengeButton);
        awaitStage(Stage::Challenge);
        letPanelsSlideIn();
    }
    void winRoom() {
        std::string bonus = "Bonus: " + textIn(bonusText);
        if (isShown(secondBonusText)) bonus += "\n" + textIn(secondBonusText);
        tap(fightRoomButton);
        skipStory(Stage::TeamFormation);
        EXPECT_TRUE(isShown(bonus)) << "The team screen repeats the conditions: " << bonus;
        fight(Outcome::Victory);
        skipStory(Stage::Challenge);
        letPanelsSlideIn();
    }
    ChallengeUserData& floor() { return game->getTargetIndexCurentCityData("0")->challenges.at("1"); }
    // One digit for each room of the floor: 0 locked, 1 open, 2 passed.
    std::string rooms() {
        std::string statuses;
        for (const auto& [number, room] : floor().rooms) statuses += std::to_string(room.status);
        return statuses;
    }
};
