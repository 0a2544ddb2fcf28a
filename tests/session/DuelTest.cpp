// Duels between the player and an opponent whom the test controls. No matter who leaves and when, both
// devices agree on the winner, the result counts once, and the next battle is not affected.
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "DuelFixture.h"
#include "Tools/Settings.h"
#include "engine/base/Format.h"

namespace {

// --- Searching for an opponent

// After each test, the player is back at the team, no duel has counted, and the next battle works.
class DuelSearchTest : public DuelFixture {
protected:
    void TearDown() override {
        returnToTeam();
        EXPECT_FALSE(game->isRealPvp);
        EXPECT_FALSE(game->pvpWaiting);
        EXPECT_EQ(stored()["ladder"]["duels"].number(), 0);
        fightComputer();
    }
};

TEST_F(DuelSearchTest, ThePlayerCanStopTheSearch) {
    reachSearch();
    tap(barBackButton);
}

TEST_F(DuelSearchTest, ThePlayerCanStillLeaveWhenAnOpponentHasBeenFound) {
    reachOpponentFound();
    tap(barBackButton);
}

TEST_F(DuelSearchTest, TheSearchContinuesIfTheFoundOpponentLeaves) {
    reachOpponentFound();
    EXPECT_FALSE(isShown(rulesButton));
    disconnectOpponent();
    EXPECT_TRUE(playWithServer([] { return isShown(rulesButton); }));
    EXPECT_TRUE(isShown("Looking for somebody like you..."));
    tap(barBackButton);
}

TEST_F(DuelSearchTest, TheRulesCanBeRead) {
    reachSearch();
    awaitShown(rulesButton);
    tapAndWait(rulesButton);
    EXPECT_TRUE(isShown("Safe steps"));
    tapAndWait(closeBoxButton);
    tap(barBackButton);
}

// --- Leaving a duel

// After each test, the player is back at the team, one duel has counted, and the next battle works.
class AbandonedDuelTest : public DuelFixture {
protected:
    void TearDown() override {
        disconnectOpponent();
        returnToTeam();
        EXPECT_FALSE(game->isRealPvp);
        EXPECT_FALSE(game->isPvpAiFight);
        EXPECT_FALSE(game->pvpWaiting);
        EXPECT_FALSE(game->pvpEndReceived);
        EXPECT_EQ(stored()["ladder"]["duels"].number(), 1);
        fightComputer();
    }
    // Moves the server's clock while only the opponent sends heartbeats. A late message from the player may
    // still arrive and restart the timeout, so the clock is moved until the server has announced the result.
    void timeOutPlayer() {
        constexpr const char* sixSecondsLater = R"({"add":6})";
        constexpr std::chrono::milliseconds untilServerHasNoticed(300);
        bool isConnected = true;
        while (isConnected && !opponent->hasResult()) {
            isConnected = opponent->sendHeartbeat();
            control("clock", sixSecondsLater);
            std::this_thread::sleep_for(untilServerHasNoticed);
        }
    }
};

TEST_F(AbandonedDuelTest, AnOpponentWhoLeavesBeforeTheBattleOpensLoses) {
    reachDuelAccepted();
    disconnectOpponent();
    expectResult(Outcome::Victory, opponentHasLeft);
}

TEST_F(AbandonedDuelTest, APlayerWhoGivesUpDuringTheirTurnLoses) {
    reachTurnOf(Side::Player);
    surrender();
    expectResult(Outcome::Defeat);
}

TEST_F(AbandonedDuelTest, APlayerWhoGivesUpDuringTheOpponentsTurnLoses) {
    reachTurnOf(Side::Opponent);
    surrender();
    expectResult(Outcome::Defeat);
}

TEST_F(AbandonedDuelTest, APlayerWhoGivesUpWhileCastingLoses) {
    reachTurnOf(Side::Player);
    startCasting();
    surrender();
    expectResult(Outcome::Defeat);
}

TEST_F(AbandonedDuelTest, APlayerWhoseConnectionTimesOutLoses) {
    reachTurnOf(Side::Player);
    timeOutPlayer();
    expectResult(Outcome::Defeat, "Your connection timed out. You lost the duel.");
}

TEST_F(AbandonedDuelTest, AnOpponentWhoLeavesDuringThePlayersTurnLoses) {
    reachTurnOf(Side::Player);
    disconnectOpponent();
    expectResult(Outcome::Victory, opponentHasLeft);
}

TEST_F(AbandonedDuelTest, AnOpponentWhoLeavesDuringTheirTurnLoses) {
    reachTurnOf(Side::Opponent);
    disconnectOpponent();
    expectResult(Outcome::Victory, opponentHasLeft);
}

TEST_F(AbandonedDuelTest, AnOpponentWhoLeavesWhileThePlayerIsCastingLoses) {
    reachTurnOf(Side::Player);
    startCasting();
    disconnectOpponent();
    expectResult(Outcome::Victory, opponentHasLeft);
}

TEST_F(AbandonedDuelTest, AVictoryStillCountsIfTheOpponentLeavesAfterwards) {
    reachTurnOf(Side::Player);
    endBattle(Outcome::Victory);
    disconnectOpponent();
    expectResult(Outcome::Victory);
}

TEST_F(AbandonedDuelTest, ADefeatStillCountsIfTheOpponentLeavesAfterwards) {
    reachTurnOf(Side::Player);
    endBattle(Outcome::Defeat);
    awaitReport();
    EXPECT_TRUE(opponent->hasWon());
    disconnectOpponent();
    expectResult(Outcome::Defeat);
}

// --- Reporting the result to the game's server

class DuelReportTest : public DuelFixture {
protected:
    DuelReportTest() {
        reachTurnOf(Side::Player);
        spoil("api/pvp/end_ladder", refusal);
    }
    void sendRefusedReportAgain() {
        ASSERT_TRUE(awaitText("Not now."));
        EXPECT_EQ(victories.heard + defeats.heard, 0);
        tap("OK");
    }
    void TearDown() override {
        returnToTeam();
        EXPECT_EQ(stored()["ladder"]["duels"].number(), 1);
    }
};

TEST_F(DuelReportTest, AVictoryOverAnOpponentWhoLeftIsReportedAgainIfTheServerRefuses) {
    disconnectOpponent();
    sendRefusedReportAgain();
    expectResult(Outcome::Victory);
}

TEST_F(DuelReportTest, ADefeatByGivingUpIsReportedAgainIfTheServerRefuses) {
    surrender();
    sendRefusedReportAgain();
    expectResult(Outcome::Defeat);
}

TEST_F(DuelReportTest, AVictoryInBattleIsReportedAgainIfTheServerRefuses) {
    endBattle(Outcome::Victory);
    awaitReport();
    disconnectOpponent();
    sendRefusedReportAgain();
    expectResult(Outcome::Victory);
}

TEST_F(DuelFixture, ADuelIsNotReportedAgainIfTheServerRefusesALaterRequest) {
    reachTurnOf(Side::Player);
    surrender();
    expectResult(Outcome::Defeat);
    returnToTeam();
    drag(teamSlots[0], teamSlots[3]);
    spoil("api/card/set_team", refusal);
    tapAndWait(backButton);
    closeRefusal();
    settle();
    EXPECT_EQ(defeats.heard, 1);
}

TEST_F(DuelFixture, AVictoryWhoseReportIsLostCountsAfterTheNextLogin) {
    change(R"({"name":"Tansy"})");
    reachTurnOf(Side::Player);
    spoil("api/pvp/end_ladder", loseRequest);
    disconnectOpponent();
    ASSERT_TRUE(awaitText(connectionLost));
    cancelRequest();
    tap(loginButton);
    awaitShown("Your last victory counts!");
    EXPECT_EQ(stored()["ladder"]["duels"].number(), 1);
}

// --- The Elite Arena

class EliteDuelTest : public DuelFixture {
protected:
    EliteDuelTest() { isElite = true; }
    int claimReward() {
        const int gold = game->myMaster->coin;
        tap(claimRunButton);
        awaitShown(closeNoticeButton);
        return game->myMaster->coin - gold;
    }

    static constexpr int goldForTwoWins = 600, goldForTenWins = 3000;
};

// Accepts connections and never answers.
class SilentServer {
public:
    SilentServer() {
        sockaddr_in address{
            .sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t size = sizeof(address);
        EXPECT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), size), 0);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        listen(listener, 16);
        port = ntohs(address.sin_port);
    }
    ~SilentServer() { close(listener); }
    SilentServer(const SilentServer&) = delete;
    SilentServer& operator=(const SilentServer&) = delete;

    int port;

private:
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
};

TEST_F(EliteDuelTest, TheRulesCanBeReadDuringTheSearch) {
    reachSearch();
    awaitShown(rulesButton);
    tapAndWait(rulesButton);
    EXPECT_TRUE(isShown("Even ground"));
}

TEST_F(EliteDuelTest, TheSearchEndsAfterAMinuteWithoutOpponents) {
    constexpr int searchSeconds = 60;
    reachSearch();
    play(searchSeconds);
    awaitShown("Nobody here yet. Come back later?");
}

TEST_F(EliteDuelTest, AnUnreachableServerIsReported) {
    constexpr int closedPort = 1;
    const SilentServer silent;
    for (int port : {closedPort, silent.port}) {
        SCOPED_TRACE(port);
        Settings::current().socketServer = "ws://127.0.0.1:" + std::to_string(port);
        pressSearch();
        EXPECT_TRUE(awaitText("The Elite Arena cannot be reached from here."));
        tap("OK");
        EXPECT_TRUE(playWithServer([] { return isShown(freeStartButton); }));
    }
}

TEST_F(EliteDuelTest, ANewLevelAndAFinishedTaskAreShownAfterADuel) {
    const int level = game->myMaster->lv;
    constexpr const char* fourOfFiveBattlesFought = R"({"dailyTasks":[{"task":7,"current":4}]})";
    change(fourOfFiveBattlesFought);
    change(format(R"({"exp":%d})", game->getCurrentUserMaxExp(level) - 1));
    reachFirstMove();
    disconnectOpponent();
    EXPECT_TRUE(awaitText(opponentHasLeft));
    for (const char* news : {"A new level!", "Daily task complete!"}) {
        ASSERT_TRUE(awaitText(news)) << news;
        ASSERT_TRUE(playUntil([news] {  // the first taps may come too early
            if (isShown(news)) tap(closeNoticeButton);
            return !isShown(news);
        }));
    }
    EXPECT_EQ(game->myMaster->lv, level + 1);
    EXPECT_TRUE(game->loginAwards.empty());
}

TEST_F(EliteDuelTest, ARunEndsWithTheTenthWin) {
    change(R"({"pvp":{"win":9}})");
    reachFirstMove();
    disconnectOpponent();
    returnToTeam();
    EXPECT_EQ(claimReward(), goldForTenWins);
}

TEST_F(EliteDuelTest, ARunEndsWithTheSecondDefeat) {
    change(R"({"pvp":{"win":2,"lose":1}})");
    reachFirstMove();
    endBattle(Outcome::Defeat);
    returnToTeam();
    EXPECT_EQ(claimReward(), goldForTwoWins);
}

TEST_F(EliteDuelTest, ADuelCostsNoStamina) {
    constexpr const char* exhausted = R"({"stamina":0,"next_recover_stamina_time":2147483647})";
    change(exhausted);
    reachFirstMove();
}

}  // namespace
