#include <functional>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/HelperPVP.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "Tools/Settings.h"
#include "UI/Arena/pvpWaitLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Touch.h"

namespace {

constexpr const char* player = R"({"lv":20,"stamina":90,"cards":{"1_card":{"num":1},"2_card":{"num":1}},
    "teams":[{"cards":["1_card","2_card","",""],"flag":"0"}],"cur_team_index":0,"ladder":{"grade":14,"stars":1}})";

// A player on the ladder who finds no other player, so the computer takes the opponent's place.
class LadderTest : public SessionTest {
protected:
    static constexpr float secondsUntilComputer = 20, untilComputerHasCome = secondsUntilComputer + 2;

    void search() {
        logInAs({player});
        game->pvpBotWaitSeconds = static_cast<int>(secondsUntilComputer);
        game->arenaSubMode = 0;
        requests->send_checkPvp();
        play(1.5f);
        startSearch();
        ASSERT_TRUE(isShown("Ladder duel"));
    }
    static void startSearch() {
        tap(startButton);
        play(0.5f);
        if (isShown(okButton)) tap(okButton);
        play(1);
    }
    static bool isSearching() { return HelperPVP::getInstance()->m_state == HelperPVP::Searching; }
    void expectNoDuel() const { EXPECT_FALSE(game->isRealPvp || game->isPvpAiFight || game->pvpWaiting); }
    void fightComputer(Outcome outcome) {
        awaitBattle();
        play(6);
        defeat(outcome == Outcome::Victory ? game->enemyMaster->army : battle()->ownArmy);
        returnToTeam();
    }
};

TEST_F(LadderTest, DuelsAgainstTheComputerChangeStarsAndGrades) {
    search();
    play(secondsUntilComputer - 5);
    EXPECT_TRUE(game->isRealPvp);
    for (int i = 0; i < 14 && !isShown("wanjia2.csb"); ++i) play(0.5f);
    EXPECT_TRUE(game->isPvpAiFight && !game->isRealPvp);
    EXPECT_TRUE(isShown(game->enemyMaster->name));
    fightComputer(Outcome::Victory);
    EXPECT_EQ(std::pair(game->ladderGrade, game->ladderLightStar), std::pair(14, 2));
    EXPECT_EQ(stored()["cards"]["1_card"]["exp"].number(), 1) << "A hero who wins gains favour.";
    expectNoDuel();
    const struct {
        Outcome outcome;
        int grade, stars;  // after the duel; grade 1 is the best one
        const char* patchBefore = nullptr;
    } duels[] = {
        {Outcome::Defeat, 14, 1},
        {Outcome::Defeat, 14, 0},
        {Outcome::Defeat, 15, 2},
        {Outcome::Victory, 15, 3},
        {Outcome::Victory, 14, 1},
        {Outcome::Defeat, 10, 0,
         R"({"ladder":{"grade":10,"stars":0}})"},  // players never drop out of grade 10
        {Outcome::Defeat, 15, 0, R"({"ladder":{"grade":15,"stars":0}})"},  // the lowest grade
    };
    for (const auto& duel : duels) {
        if (duel.patchBefore) change(duel.patchBefore);
        startSearch();
        play(untilComputerHasCome);
        fightComputer(duel.outcome);
        EXPECT_EQ(std::pair(game->ladderGrade, game->ladderLightStar), std::pair(duel.grade, duel.stars));
        expectNoDuel();
    }
}

TEST_F(LadderTest, TheComputerWaitsWhileTheRulesAreOpen) {
    pvpWaitLayer::isAlone = true;  // otherwise, the computer does not wait for the player
    search();
    tap(rulesButton);
    play(untilComputerHasCome);
    EXPECT_TRUE(game->isRealPvp) << "The search goes on.";
    tap("Button_FH");
    play(10);
    EXPECT_EQ(stage(), Stage::Battle);
}

// Some networks, such as those of schools and hotels, block the connection for duels.
TEST_F(LadderTest, TheComputerReplacesAnUnreachableDuelServer) {
    Settings::current().socketServer = "ws://127.0.0.1:1";  // a closed port
    search();
    playWithoutReplies(1);
    EXPECT_EQ(HelperPVP::getInstance()->m_socket->isOpen(), false);
    EXPECT_TRUE(isShown("Looking for somebody like you...")) << "The search goes on.";
    play(untilComputerHasCome);
    fightComputer(Outcome::Victory);
    EXPECT_EQ(std::pair(game->ladderGrade, game->ladderLightStar), std::pair(14, 2));
}

TEST_F(LadderTest, ASearchCanBeCancelledAtAnyTime) {
    struct Phase {
        const char* what;
        std::function<void()> reach;
    };
    const Phase phases[] = {
        {"at once", [] {}},
        {"in the queue", [] { EXPECT_TRUE(until(isSearching)); }},
        {"after the server has refused a duel against the computer",
         [this] {
             spoil("api/pvp/start_botladder", refusal);
             play(untilComputerHasCome);
             tap("OK");
             play(1);
             EXPECT_TRUE(until(isSearching));
             EXPECT_TRUE(game->isRealPvp && game->pvpWaiting);
         }},
    };
    for (const Phase& phase : phases) {
        SCOPED_TRACE(phase.what);
        search();
        phase.reach();
        tap(barBackButton);
        play(1.5f);
        EXPECT_EQ(stage(), Stage::TeamFormation);
        EXPECT_TRUE(isShown(startButton));
        expectNoDuel();
    }
    // The player has too little stamina for a duel, so the server closes the connection.
    search();
    change(R"({"stamina":0})");
    HelperPVP::getInstance()->connect();
    EXPECT_TRUE(until([] { return isShown("The connection to the duel was lost."); }));
    tap("OK");
    play(1.5f);
    EXPECT_EQ(stage(), Stage::TeamFormation);
    expectNoDuel();

    search();
    phases[1].reach();
    SceneManager::getInctanse()->RunScece(Stage::Login);
    play(0.1f);
    EXPECT_FALSE(HelperPVP::getInstance()->m_socket) << "Other players could still be paired with this one.";
    expectNoDuel();
}

// The computer can take the opponent's place while the screen is closing.
TEST_F(LadderTest, ACancelledSearchCostsNoStamina) {
    logInAs({player});
    game->arenaSubMode = 0;
    for (int times = 0; times < 8; ++times) {
        game->pvpBotWaitSeconds = 1;
        requests->send_checkPvp();
        play(4);
        tap(startButton);
        play(0.5f);
        tap(okButton);
        play(0.4f);
        tap(barBackButton);
        play(2);
        ASSERT_EQ(stage(), Stage::TeamFormation);
        expectNoDuel();
    }
    EXPECT_GE(stored()["stamina"].number(), 90);
}

}  // namespace
