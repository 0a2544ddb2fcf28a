// Failed requests at the start and at the end of a fight. The game keeps them and sends them again, so no
// victory is lost, and players cannot avoid a defeat by closing the game.
#include "KeptRequestsFixture.h"

namespace {

class KeptRequestsTest : public KeptRequestsFixture {
protected:
    // After a login, the game sends a lost report up to three times. The server refuses all three attempts.
    void winWithRefusedReports(const Fight& fight) {
        winWithFault(fight, loseRequest);
        spoil(fight.end, refusal);
        cancelRequestAndLogIn();
        for (const char* attempt : {"second", "third"}) {
            SCOPED_TRACE(attempt);
            spoil(fight.end, refusal);
            closeRefusal();
        }
        closeRefusal();
        awaitStage(Stage::Hub);
    }
};

// --- The report of a victory fails

TEST_F(KeptRequestsTest, ARefusedReportIsSentAgain) {
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.what);
        winWithFault(fight, refusal);
        closeRefusal();
        EXPECT_EQ(stage(), Stage::Battle);
        expectOneVictory(fight);
    }
}

// A hotel's network answers all requests with its login page until the guest has logged in.
TEST_F(KeptRequestsTest, AReportIsSentAgainIfAWiFiLoginPageAnswers) {
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.what);
        winWithFault(fight, R"({"do":"text","text":"<html>Welcome to our hotel</html>"})");
        sendAgain();
        EXPECT_EQ(stage(), Stage::Battle);
        expectOneVictory(fight);
    }
}

TEST_F(KeptRequestsTest, ALostReportIsSentAgainAfterTheNextLogin) {
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.what);
        winWithFault(fight, loseRequest);
        cancelRequestAndLogIn();
        EXPECT_TRUE(isShown(victoryCounts));
        EXPECT_EQ(stage(), Stage::Hub);
        expectOneVictory(fight);
    }
}

TEST_F(KeptRequestsTest, AReportIsSentAgainWhenTheGameRestarts) {
    for (const Fight& fight : fights) {
        for (const char* fault : {refusal, loseReply}) {
            SCOPED_TRACE(std::string(fight.what) + ", " + fault);
            winWithFault(fight, fault);
            restartGame();
            EXPECT_TRUE(isShown(victoryCounts));
            EXPECT_EQ(stage(), Stage::Hub);
            expectOneVictory(fight);
        }
    }
}

TEST_F(KeptRequestsTest, AVictoryIsReportedUntilTheServerAcceptsIt) {
    winWithRefusedReports(conquest);
    restartGame();
    EXPECT_TRUE(isShown(victoryCounts));
    expectOneVictory(conquest);
}

TEST_F(KeptRequestsTest, AVictoryReportIsKeptIfTheServerRefusesTheNextBattle) {
    winWithRefusedReports(conquest);
    openTeamForFight(FightType::Arena);
    spoil(arena.start, refusal);
    pressStart();
    awaitShown("Not now.");
    restartGame();
    EXPECT_TRUE(isShown(victoryCounts));
    expectOneVictory(conquest);
}

TEST_F(KeptRequestsTest, AReportThatComesTooLateDoesNotBlockTheLogin) {
    winWithFault(arena, loseRequest);
    constexpr const char* battleOnAnotherDevice = R"({"battle":{"type":"arena","number":99}})";
    change(battleOnAnotherDevice);
    cancelRequestAndLogIn();
    closeMessage("This battle is already over.");
    awaitStage(Stage::Hub);
    EXPECT_EQ(stored()["battle"]["number"].number(), 99) << "The battle on the other device continues.";
    restartGame();
    EXPECT_EQ(stage(), Stage::Hub);
}

// --- The start of a battle fails

TEST_F(KeptRequestsTest, ABattleThatTheServerHasStartedWaitsForThePlayer) {
    for (const Fight& fight : fights) {
        if (fight.isDefeatFree) continue;
        SCOPED_TRACE(fight.what);
        startWithFault(fight, loseReply);
        cancelRequestAndLogIn();
        EXPECT_TRUE(isShown(battleWaits));
        EXPECT_EQ(stage(), Stage::Login);

        constexpr int day = 24 * 60 * 60;
        moveClocks(day);
        restartGame();
        ASSERT_TRUE(isShown(battleWaits)) << "on the next day";

        spoil(fight.start, loseReply);
        tap("OK");
        awaitShown(connectionLost);
        cancelRequestAndLogIn();
        ASSERT_TRUE(isShown(battleWaits)) << "after the reply was lost a second time";

        tap("OK");
        awaitBattle();
        win();
        expectOneVictory(fight);
    }
}

TEST_F(KeptRequestsTest, ABattleIsForgottenIfLosingItCostsNothing) {
    for (const Fight& fight : fights) {
        if (!fight.isDefeatFree) continue;
        SCOPED_TRACE(fight.what);
        startWithFault(fight, loseReply);
        cancelRequestAndLogIn();
        EXPECT_FALSE(isShown(battleWaits));
        EXPECT_EQ(stage(), Stage::Hub);
    }
}

TEST_F(KeptRequestsTest, ABattleThatTheServerNeverStartedIsForgotten) {
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.what);
        startWithFault(fight, loseRequest);
        cancelRequestAndLogIn();
        EXPECT_EQ(stage(), Stage::Hub);
        EXPECT_EQ(stored()["battle"]["type"].text(), "");
        expectNothingKept();
    }
}

// --- The game is closed

// If closing the game cost nothing, players could repeat a battle until they win.
TEST_F(KeptRequestsTest, ClosingTheGameDuringABattleCountsAsADefeat) {
    start(arena);
    restartGame();
    EXPECT_EQ(stage(), Stage::Hub);
    letServerCountDefeats();
    EXPECT_EQ(stored()["pve"]["lose"].number(), 1);
}

}  // namespace
