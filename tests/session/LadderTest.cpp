// Searching for a duel on the ladder without other players. After a while, the computer takes the opponent's
// place.
#include "NetWork/HelperPVP.h"
#include "SessionTest.h"
#include "Tools/Settings.h"
#include "UI/Arena/pvpWaitLayer.h"
#include "engine/base/Format.h"

namespace {

// The player has one star on the ladder.
constexpr const char* player = R"({"lv":20,"stamina":90,"cards":{"1_card":{"num":1},"2_card":{"num":1}},
    "teams":[{"cards":["1_card","2_card","",""],"flag":"0"}],"cur_team_index":0,"ladder":{"grade":14,"stars":1}})";

// Three flags tell where a duel stands. While the game looks for a person, isRealPvp and
// pvpWaiting are set. Once the computer steps in, isPvpAiFight is set and isRealPvp is cleared.
// After the duel or a cancelled search, all three are false.
class LadderTest : public SessionTest {
protected:
    // The game shifts the wait by -2 to 1 seconds, so the computer comes after 18 to 21 seconds.
    // Waiting for 20 + 2 = 22 seconds therefore covers the latest case.
    static constexpr int secondsUntilComputer = 20, tolerance = 2;  // The game varies this time a little.

    // The flag is static and would outlive the test, so it is reset here, even if an expectation
    // has failed.
    ~LadderTest() override { pvpWaitLayer::isAlone = false; }

    void openLadderTeam() {
        constexpr int noArena = 0;
        game->arenaSubMode = noArena;
        requests->send_checkPvp();
        awaitShown(startButton);
    }
    void search() {
        logInAs({player});
        game->pvpBotWaitSeconds = secondsUntilComputer;
        openLadderTeam();
        pressSearch();
    }
    static void pressSearch() {
        pressStart();
        awaitShown("Ladder duel");
    }
    static void waitForComputer() { play(secondsUntilComputer + tolerance); }
    // Ends on the team screen again, so a test can call pressSearch() for the next duel without
    // opening that screen anew.
    void fightComputer(Outcome outcome) {
        awaitBattle();
        endBattle(outcome);
        returnToTeam();
    }
    void expectSearchForPlayer() const {
        EXPECT_TRUE(game->isRealPvp);
        EXPECT_TRUE(game->pvpWaiting);
        EXPECT_FALSE(game->isPvpAiFight);
    }
    void expectNoDuel() const {
        EXPECT_FALSE(game->isRealPvp);
        EXPECT_FALSE(game->isPvpAiFight);
        EXPECT_FALSE(game->pvpWaiting);
    }
};

// --- Duels against the computer

TEST_F(LadderTest, TheComputerTakesThePlaceOfAMissingOpponent) {
    constexpr const char* opponentPanel = "wanjia2.csb";
    // 20 - 5 = 15 seconds, which is earlier than the shortest possible wait of 18 seconds.
    constexpr int shortlyBefore = secondsUntilComputer - 5;
    search();
    play(shortlyBefore);
    expectSearchForPlayer();
    awaitShown(opponentPanel);
    EXPECT_TRUE(isShown(game->enemyMaster->name));
    EXPECT_TRUE(game->isPvpAiFight);
    EXPECT_FALSE(game->isRealPvp);
    fightComputer(Outcome::Victory);
    EXPECT_EQ(stored()["cards"]["1_card"]["exp"].number(), 1) << "A hero who wins gains favour.";
    expectNoDuel();
}

// Some networks, such as those of schools and hotels, block the connection for duels.
TEST_F(LadderTest, TheComputerAlsoReplacesTheOpponentIfTheDuelServerIsUnreachable) {
    constexpr float secondsToConnect = 1;
    // Must be set before search(), which is what starts the connection.
    Settings::current().socketServer = "ws://127.0.0.1:1";  // a closed port
    search();
    playWithoutReplies(secondsToConnect);
    EXPECT_FALSE(HelperPVP::getInstance()->m_socket->isOpen());
    EXPECT_TRUE(isShown("Looking for somebody like you..."));
    waitForComputer();
    fightComputer(Outcome::Victory);
    EXPECT_EQ(game->ladderLightStar, 2) << "The victory must bring a second star.";
}

TEST_F(LadderTest, TheComputerDoesNotStepInWhileThePlayerReadsTheRules) {
    pvpWaitLayer::isAlone = true;  // no other player can reach this server
    search();
    tap(rulesButton);
    // The full wait passes while the rules are open. The computer is only held back, so the battle
    // begins once the box is closed, without another wait.
    waitForComputer();
    expectSearchForPlayer();
    tap(closeBoxButton);
    awaitBattle();
}

TEST_F(LadderTest, HostsCanSwitchOffDuelsAgainstTheComputer) {
    constexpr double longerThanAnyWait = 80;
    constexpr int framesPerSecond = 10;
    logInAs({player});
    // Both a negative value and one as large as 75 switch the computer off. With 75, it would
    // otherwise come after 76 seconds at the latest, so 80 seconds are enough to notice it.
    for (int waitThatSwitchesOff : {-5, 75}) {
        SCOPED_TRACE(waitThatSwitchesOff);
        game->pvpBotWaitSeconds = waitThatSwitchesOff;
        openLadderTeam();
        pressSearch();
        // The low frame rate keeps the long wait short to compute: 80 seconds are 800 frames.
        play(longerThanAnyWait, framesPerSecond);
        expectSearchForPlayer();
    }
}

TEST_F(LadderTest, DuelsChangeStarsAndGrades) {
    struct Standing {
        int grade, stars;  // grade 1 is the best one
    };
    // Each standing is {grade, stars}. A full grade 15 with three stars turns into grade 14 with
    // one star, not with none, while a defeat at grade 14 without stars leads to grade 15 with
    // two.
    const struct {
        const char* what;
        Outcome outcome;
        Standing before, after;
    } duels[] = {
        {.what = "a victory brings a star", .outcome = Outcome::Victory, .before = {15, 2}, .after = {15, 3}},
        {.what = "a victory with all stars brings a better grade",
         .outcome = Outcome::Victory,
         .before = {15, 3},
         .after = {14, 1}},
        {.what = "a defeat costs a star", .outcome = Outcome::Defeat, .before = {14, 1}, .after = {14, 0}},
        {.what = "a defeat without stars costs the grade",
         .outcome = Outcome::Defeat,
         .before = {14, 0},
         .after = {15, 2}},
        {.what = "players never drop out of grade 10",
         .outcome = Outcome::Defeat,
         .before = {10, 0},
         .after = {10, 0}},
        {.what = "nothing is below the lowest grade",
         .outcome = Outcome::Defeat,
         .before = {15, 0},
         .after = {15, 0}},
    };
    logInAs({player});
    game->pvpBotWaitSeconds = secondsUntilComputer;
    openLadderTeam();
    for (const auto& duel : duels) {
        SCOPED_TRACE(duel.what);
        // All duels share one login, so this overwrites the stored standing that the previous duel
        // has left. The rows do not depend on their order.
        change(format(R"({"ladder":{"grade":%d,"stars":%d}})", duel.before.grade, duel.before.stars));
        pressSearch();
        waitForComputer();
        fightComputer(duel.outcome);
        EXPECT_EQ(game->ladderGrade, duel.after.grade);
        EXPECT_EQ(game->ladderLightStar, duel.after.stars);
        expectNoDuel();
    }
}

// --- Ending the search

class EndedSearchTest : public LadderTest {
protected:
    // Each test of this fixture begins when the search has just been opened, possibly before the
    // duel server has put the player in its queue.
    EndedSearchTest() { search(); }

    // Waits in real time because the state changes with the answers of the duel server, not with
    // the time in the game.
    static void awaitQueue() {
        EXPECT_TRUE(
            playInRealTimeUntil([] { return HelperPVP::getInstance()->m_state == HelperPVP::Searching; }));
    }
    void cancelSearch() const {
        tap(barBackButton);
        expectEndOfSearch();
    }
    // Waits for the flag first, because the search may take some frames to close. Only then are
    // the screen and the other flags checked.
    void expectEndOfSearch() const {
        EXPECT_TRUE(playUntil([this] { return !game->pvpWaiting; }));
        awaitStage(Stage::TeamFormation);
        awaitShown(startButton);
        expectNoDuel();
    }
};

TEST_F(EndedSearchTest, ASearchCanBeCancelledAtOnce) {
    cancelSearch();
}

TEST_F(EndedSearchTest, ASearchCanBeCancelledInTheQueue) {
    awaitQueue();
    cancelSearch();
}

TEST_F(EndedSearchTest, ASearchCanBeCancelledIfTheServerRefusesADuelAgainstTheComputer) {
    // Must come before the wait, during which the game asks for the duel against the computer.
    // After the refusal, the player is back in the queue and the search goes on.
    spoil("api/pvp/start_botladder", refusal);
    waitForComputer();
    closeRefusal();
    awaitQueue();
    expectSearchForPlayer();
    cancelSearch();
}

TEST_F(EndedSearchTest, TooLittleStaminaEndsTheSearch) {
    change(R"({"stamina":0})");
    // The server checks a player's stamina when they connect, so it closes this second connection.
    HelperPVP::getInstance()->connect();
    EXPECT_TRUE(playInRealTimeUntil([] { return isShown("The connection to the duel was lost."); }));
    tap("OK");
    expectEndOfSearch();
}

TEST_F(EndedSearchTest, ReturningToTheLoginEndsTheSearch) {
    // The connection must exist first, or the check for a missing socket would prove nothing.
    awaitQueue();
    open(Stage::Login);
    EXPECT_FALSE(HelperPVP::getInstance()->m_socket) << "Other players could still be paired with this one.";
    expectNoDuel();
}

// In a quarter of all searches, the computer takes the opponent's place after one second. In this test, this
// is while the search is closing. Twenty attempts are enough to meet this case.
TEST_F(LadderTest, ACancelledSearchCostsNoStamina) {
    // If a quarter of the searches meet the case, all twenty miss it with a chance of 0.75^20,
    // about 0.3 %.
    constexpr int attempts = 20;
    // The touch at 0.4 seconds comes before the computer's turn at one second. The test then
    // watches until 2.4 seconds, past the longest wait of 1 + 1 = 2 seconds.
    constexpr float secondsUntilCancelled = 0.4f, secondsUntilDuelWouldBegin = 2;
    logInAs({player});
    const int stamina = game->myMaster->stamina;
    for (int attempt = 0; attempt < attempts; ++attempt) {
        game->pvpBotWaitSeconds = 1;  // the game adds between -2 and 1 seconds
        openLadderTeam();
        // Calls pressStart() because pressSearch() would also wait for the title, and the 0.4
        // seconds would then count from a later moment.
        pressStart();
        play(secondsUntilCancelled);
        tap(barBackButton);
        play(secondsUntilDuelWouldBegin);
        ASSERT_EQ(stage(), Stage::TeamFormation);
        expectNoDuel();
    }
    EXPECT_GE(stored()["stamina"].number(), stamina);
}

}  // namespace
