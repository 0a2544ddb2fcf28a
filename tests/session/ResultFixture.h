#pragma once

#include "SceneManager.h"
#include "SessionTest.h"

// The screen after a victory or a defeat. The game has just read the server's reply to the end of the battle.
class ResultFixture : public SessionTest {
protected:
    // Logs in a new player and sets the game's state after a battle of this type.
    void prepareResult(int fightType) {
        constexpr int secondStage = 2;
        logInAs({R"({"lv":14,"stamina":50,"capital_city":"0",
                     "pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"],"win":2}})",
                 withCity("0", CityStatus::Conquered),
                 withCity("1", CityStatus::BeingConquered, secondStage)});
        game->fightType = fightType;
        game->currentCityId = "1";
        game->currentStage = 1;
        game->arenaSubMode = ArenaOpponent::Computer;
        game->fightRewardItems = {gold(wonGold)};
        game->lvBefore = game->myMaster->lv;
    }
    static itemMap gold(int amount) { return {.name = "coin", .count = amount, .kind = "coin"}; }
    static itemMap card(const char* id) { return {.name = id, .count = 1, .kind = "card"}; }

    static void openResult(Outcome outcome) {
        SceneManager::getInctanse()->RunScece(outcome == Outcome::Victory ? Stage::Victory : Stage::Defeat);
    }
    // Skips the animations, or leaves the screen if they are over.
    static void touch() {
        constexpr float secondsToReact = 0.05f;
        Input::touch(0, engine::TouchPhase::Began, besideButtons);
        Input::touch(0, engine::TouchPhase::Ended, besideButtons);
        play(secondsToReact);
    }
    // Waits for the box about the player's new level and closes it.
    static void closeNewLevel() {
        constexpr float secondsUntilBoxReacts = 2, secondsUntilScreenReacts = 0.7f;
        awaitShown(newLevel);
        play(secondsUntilBoxReacts);
        touch();
        EXPECT_FALSE(isShown(newLevel));
        play(secondsUntilScreenReacts);
    }
    static bool isResultOpen() { return stage() == Stage::Victory || stage() == Stage::Defeat; }
    static void awaitNextScreen(int expected) {
        playUntil([] { return !isResultOpen() && stage() != Stage::BattleLoading; });
        EXPECT_EQ(stage(), expected);
    }

    static constexpr int wonGold = 250;
    static constexpr const char* newLevel = "A new level!";
};
