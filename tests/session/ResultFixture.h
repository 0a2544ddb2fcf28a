#pragma once

#include "SceneManager.h"
#include "SessionTest.h"

// The screen after a victory or a defeat. The game has just read the server's reply to the end of the battle.
class ResultFixture : public SessionTest {
protected:
    // Logs in a new player and sets what the game knows after a battle of this type.
    void prepareResult(int fightType) {
        logInAs({R"({"lv":14,"stamina":50,"capital_city":"0",
            "cities":{"0":{"status":2,"cur_conquer":9},"1":{"status":1,"cur_conquer":2}},
            "pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"],"win":2}})"});
        game->fightType = fightType;
        game->currentCityId = "1";
        game->currentStage = 1;
        game->arenaSubMode = ArenaOpponent::Computer;
        game->fightRewardItems = {gold(250)};
        game->lvBefore = game->myMaster->lv;
    }
    static itemMap gold(int amount) { return {"coin", amount, ""}; }

    static void openResult(Outcome outcome) {
        SceneManager::getInctanse()->RunScece(outcome == Outcome::Victory ? Stage::Victory : Stage::Defeat);
    }
    // Skips the animations. If they are over, it leaves the screen.
    static void touch() {
        Input::touch(0, engine::TouchPhase::Began, besideButtons);
        Input::touch(0, engine::TouchPhase::Ended, besideButtons);
        play(0.05f);
    }
    static bool isResultOpen() { return stage() == Stage::Victory || stage() == Stage::Defeat; }
    static void awaitNextScreen(int expected) {
        playUntil([] { return !isResultOpen() && stage() != Stage::BattleLoading; });
        EXPECT_EQ(stage(), expected);
    }
};
