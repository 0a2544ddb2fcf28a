// Duels between the player and an opponent whom the test controls. No matter who leaves and when, both
// devices agree on the winner, the result counts once, and the next battle is not affected.
#include <chrono>
#include <thread>

#include "DuelFixture.h"
#include "NetWork/WaittingLayer.h"

namespace {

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
        expectNormalBattle();
    }
    // Moves the server's clock while only the opponent sends heartbeats. A late message from the player may
    // still arrive and restart the timeout, so the clock is moved until the server has announced the result.
    void timeOutPlayer() {
        constexpr int mostAttempts = 100;
        constexpr const char* sixSecondsLater = R"({"add":6})";
        constexpr std::chrono::milliseconds untilServerHasNoticed(300);
        bool isConnected = true;
        for (int i = 0; i < mostAttempts && isConnected && !opponent->hasResult(); ++i) {
            isConnected = opponent->sendHeartbeat();
            control("clock", sixSecondsLater);
            std::this_thread::sleep_for(untilServerHasNoticed);
        }
    }
};

TEST_F(AbandonedDuelTest, AnOpponentLosesByLeavingBeforeTheBattle) {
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

TEST_F(AbandonedDuelTest, AnOpponentLosesByLeavingWhileThePlayerIsCasting) {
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
        EXPECT_EQ(shownResults(), 0);
        tap("OK");
    }
    void TearDown() override {
        returnToTeam();
        EXPECT_EQ(stored()["ladder"]["duels"].number(), 1);
    }
};

TEST_F(DuelReportTest, AVictoryByForfeitIsReportedAgainAfterARefusal) {
    disconnectOpponent();
    sendRefusedReportAgain();
    expectResult(Outcome::Victory);
}

TEST_F(DuelReportTest, ASurrenderIsReportedAgainIfTheServerRefusesTheReport) {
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

// --- Counting each duel once

class CountedDuelTest : public DuelFixture {
protected:
    // Without a name, the player would have to create a character at the next login.
    CountedDuelTest() { change(R"({"name":"Tansy"})"); }

    void logInAndSeeVictory() {
        tap(loginButton);
        awaitShown("Your last victory counts!");
        EXPECT_EQ(stored()["ladder"]["duels"].number(), 1);
    }
    // Leaves the team screen, which saves the team. The refusal must not repeat the report of the duel.
    void leaveTeamWithRefusal() {
        drag(teamSlots[0], teamSlots[3]);
        spoil("api/card/set_team", refusal);
        tapAndWait(backButton);
        closeRefusal();
        settle();
    }
};

TEST_F(CountedDuelTest, ADuelIsNotReportedAgainIfTheServerRefusesALaterRequest) {
    reachTurnOf(Side::Player);
    surrender();
    expectResult(Outcome::Defeat);
    returnToTeam();
    leaveTeamWithRefusal();
    EXPECT_EQ(defeats.heard, 1);
}

// Apps can pass a reply to `PareJson` themselves.
TEST_F(CountedDuelTest, ARefusedReportIsSentAgainIfAnAppPassesOnTheRefusal) {
    reachTurnOf(Side::Player);
    surrender();
    expectResult(Outcome::Defeat);
    WaittingLayer::showOverlay();
    requests->setcurrentIF(RequestKind::PvpEnd);
    requests->PareJson(R"({"error_code":7,"error_msg":"Not now."})");
    closeRefusal();
    settle();
    EXPECT_EQ(defeats.heard, 2);
}

TEST_F(CountedDuelTest, AReportResentAtLoginIsNotSentAgainLater) {
    reachTurnOf(Side::Player);
    spoil("api/pvp/end_ladder", refusal);
    disconnectOpponent();
    ASSERT_TRUE(awaitText("Not now."));
    open(Stage::Login);
    logInAndSeeVictory();
    tapAndWait(closeNoticeButton);
    openTeamForStage();
    leaveTeamWithRefusal();
    EXPECT_EQ(shownResults(), 1);
}

TEST_F(CountedDuelTest, AVictoryCountsAfterTheNextLoginIfItsReportWasLost) {
    reachTurnOf(Side::Player);
    spoil("api/pvp/end_ladder", loseRequest);
    disconnectOpponent();
    ASSERT_TRUE(awaitText(connectionLost));
    cancelRequest();
    logInAndSeeVictory();
}

}  // namespace
