#pragma once

#include "SessionTest.h"

// The player owns the first city, is conquering the second one and could open the third one.
inline constexpr const char* conqueror = R"({"lv":9,"coin":5000,"stamina":90,
    "cities":{"0":{"status":2,"cur_conquer":9,"jeton":500,"reputation_lv":3},"1":{"status":1,"cur_conquer":2}}})";

class CityFixture : public SessionTest {
protected:
    CityFixture() { logInAs({guidesSeen(), conqueror}); }

    // Skips the story before the battle, starts the battle and ends it at once.
    void fight(Outcome outcome) {
        skipStory(Stage::TeamFormation);
        startFight();
        endFight(outcome);
    }
    void endFight(Outcome outcome) {
        const bool won = outcome == Outcome::Victory;
        game->isFightWin = won;
        requests->send_fightEnd(won, false);
        settle();
        open(won ? Stage::Victory : Stage::Defeat);
        for (int i = 0; i < 40 && (stage() == Stage::Victory || stage() == Stage::Defeat); ++i) {
            const char* button =
                isShown(closeGiftButton) ? closeGiftButton : "OK";  // closes a new hero or an award
            isShown(button) ? tap(button) : tap(Vec2(30, 30));
            play(0.3f);
        }
        play(1);
    }
};
