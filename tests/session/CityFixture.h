#pragma once

#include "SessionTest.h"
#include "engine/base/Format.h"

// The player owns the first city, is conquering the second one and could open the third one.
inline constexpr const char* conqueror = R"({"lv":9,"coin":5000,"stamina":90,
    "cities":{"0":{"status":2,"cur_conquer":9,"jeton":500,"reputation_lv":3},"1":{"status":1,"cur_conquer":2}}})";

class CityFixture : public SessionTest {
protected:
    CityFixture() { logInAs({guidesSeen(), conqueror}); }

    // Skips the story before a battle, starts the battle and ends it at once.
    void fight(Outcome outcome) {
        skipStory(Stage::TeamFormation);
        startFight();
        finishFight(outcome);
    }
    void finishFight(Outcome outcome) {
        reportFight(outcome);
        seeResult(outcome);
    }
};
