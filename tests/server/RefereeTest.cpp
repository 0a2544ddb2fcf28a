// Both devices calculate the whole fight of a duel, but a modified client may lie about its result. These
// tests check whom the server declares the winner. `first` has the first turn.
#include <gtest/gtest.h>

#include "FightFixture.h"
#include "TestClock.h"

namespace {

// The server believes a victory without the loser's consent after 20 seconds, and only if the loser's last
// report shows less than half of the initial life.
constexpr int secondsUntilBelieved = 24;
constexpr int lessThanHalf = 4, half = 5;
static_assert(2 * lessThanHalf < fullLife && 2 * half == fullLife);

// Without any command, a fight ends after 90 seconds.
constexpr int secondsUntilStuck = 96;

// A command that changes nothing, but shows that the player's device is still in the fight.
constexpr const char* sign = R"({"command":"CMD_SynControlRight"})";

}  // namespace

using Referee = FightFixture;

TEST_F(Referee, LetsAPlayerLoseWhoGivesUp) {
    first.giveUp();
    expectWinner(second, endReason::gaveUp);
}

// The client reports the result only after the fight, so a report during the fight counts as giving up.
TEST_F(Referee, LetsAPlayerLoseWhoReportsTheResultDuringTheFight) {
    const Json reply =
        first.client.ask("api/pvp/end_ladder", R"({"get_city_jeton":0,"win":true,"is_bot":false})");
    EXPECT_EQ(reply["data"]["exp"].integer(), 4) << "the experience for a defeat; " << reply.write();
    expectWinner(second, endReason::gaveUp);
}

TEST_F(Referee, BelievesAVictoryThatTheLoserAdmits) {
    first.claimVictory();
    second.admitDefeat();
    expectWinner(first, endReason::normal);
}

TEST_F(Referee, BelievesAVictoryOverAWeakOpponentWhoSaysNothing) {
    playSixTurns(players, lessThanHalf);
    first.command(move);
    first.claimVictory();
    pass(secondsUntilBelieved, {&first, &second});
    expectWinner(first, endReason::normal);
}

TEST_F(Referee, BelievesAVictoryIfTheWinnerThenLosesTheConnection) {
    playSixTurns(players, lessThanHalf);
    first.command(move);
    first.claimVictory();
    first.settle();
    pass(secondsUntilBelieved, {&second});
    expectWinner(first, endReason::normal);
}

TEST_F(Referee, RejectsAVictoryIfTheOpponentHasHalfOfTheLife) {
    playSixTurns(players, half);
    first.command(move);
    first.claimVictory();
    pass(secondsUntilBelieved, {&first, &second});
    expectThatFightGoesOn();
}

TEST_F(Referee, RejectsAVictoryIfTheOpponentTakesTheTurn) {
    playSixTurns(players, lessThanHalf);
    first.command(move);
    first.settle();
    second.command(takeTurn);
    first.claimVictory();
    pass(secondsUntilBelieved, {&first, &second});
    expectThatFightGoesOn();
}

TEST_F(Referee, RejectsAVictoryAfterASingleMove) {
    first.command(move);
    first.claimVictory();
    pass(secondsUntilBelieved, {&first, &second});
    expectThatFightGoesOn();
}

TEST_F(Referee, RejectsAVictoryAfterAReportThatTheOpponentIsAlive) {
    playSixTurns(players, lessThanHalf);
    first.command(move);
    first.command(reportOfLife(fullLife));
    first.claimVictory();
    pass(secondsUntilBelieved, {&first, &second});
    expectThatFightGoesOn();
}

// In the first turns, nobody can have won yet.
TEST_F(Referee, LetsAPlayerLoseWhoClaimsAnEarlyVictoryWhileTheOpponentMoves) {
    first.command(move);
    first.claimVictory();
    first.settle();
    second.skipTo("inf_fight_command");
    second.command(takeTurn);
    second.command(move);
    expectWinner(second, endReason::normal);
}

TEST_F(Referee, WaitsForAWinnerWithoutConnection) {
    first.command(move);  // the final attack
    first.settle();
    pass(12, {&second});
    second.admitDefeat();
    expectWinner(first, endReason::normal);
}

TEST_F(Referee, WaitsForALoserWithoutConnection) {
    first.settle();
    pass(12, {&second});
    waitForTimeoutCheck();
    first.admitDefeat();
    expectWinner(second, endReason::normal);
}

TEST_F(Referee, LetsAPlayerLoseWhoLosesTheConnectionForGood) {
    first.command(move);
    first.settle();
    pass(30, {&second});
    expectWinner(second, endReason::lostConnection);
}

// A device has 40 seconds to load the battle, and then sends its first heartbeat.
TEST_F(Referee, LetsAPlayerLoseWhoNeverFinishesLoading) {
    advanceClock(server, 39);
    second.settle();
    advanceClock(server, 5);
    expectWinner(second, endReason::lostConnection);
}

// The server compares the life of both players itself, no matter whom a player calls the winner.
TEST_F(Referee, LetsTheHealthierPlayerWinInTheLastRound) {
    constexpr int turnsOfAFight = 80;
    first.command(reportOfLife(fullLife));
    second.skipTo("inf_fight_command");
    Duelist *mover = &first, *next = &second;
    for (int turn = 1; turn < turnsOfAFight; ++turn) {
        mover->command(move);
        next->skipTo("inf_fight_command");
        next->command(takeTurn);
        mover->skipTo("inf_fight_command");
        std::swap(mover, next);
    }
    first.admitDefeat(endReason::lastRound);
    expectWinner(first, endReason::lastRound);
}

TEST_F(Referee, IgnoresAReportOfTheLastRoundInTheFirst) {
    first.admitDefeat(endReason::lastRound);
    expectThatFightGoesOn();
}

TEST_F(Referee, LetsAPlayerLoseWhoNeverTakesTheTurn) {
    first.command(move);
    pass(secondsUntilStuck, {&first, &second});
    expectWinner(first, endReason::tookTooLong);
}

TEST_F(Referee, IgnoresChangesOfTheMachinesClock) {
    server.control("clock", Json::object({{"jump", hour}}));
    waitForTimeoutCheck();
    expectThatFightGoesOn();
}

namespace {

// Both devices contradict each other, so one of them lies. Liars have such disputes in every duel, honest
// players only when they meet a liar. The player with fewer disputes in the past must therefore win.
class DisputedFight : public FightFixture, public testing::WithParamInterface<bool> {
protected:
    DisputedFight() {
        honest.client.change(R"({"counts":{"duels_disputed":1}})");
        liar.client.change(R"({"counts":{"duels_disputed":2}})");
    }

    void expectHonestWinner() {
        EXPECT_EQ(honest.skipTo("inf_fight_result")["winner"], honest.client.uid);
        EXPECT_EQ(liar.skipTo("inf_fight_result")["winner"], honest.publicId);
        EXPECT_EQ(honest.client.stored()["counts"]["duels_disputed"], 2) << "this dispute counts, too";
        EXPECT_EQ(liar.client.stored()["counts"]["duels_disputed"], 3);
    }

    const bool isFirstHonest = GetParam();
    Duelist &honest = isFirstHonest ? first : second, &liar = isFirstHonest ? second : first;
};

}  // namespace

TEST_P(DisputedFight, BothClaimVictory) {
    first.claimVictory();
    second.claimVictory();
    expectHonestWinner();
}

TEST_P(DisputedFight, OneClaimsVictoryAndMuchLaterTheOtherCastsASkill) {
    playSixTurns(players, fullLife);
    first.command(move);
    first.claimVictory();
    first.settle();
    advanceClock(server, 20);
    first.settle();
    second.command(takeTurn);
    second.command(R"({"command":"CMD_FightSkill","csIndex":0,"tcsIndex":-1,"tsushIndex":-1,"ranNUM":[]})");
    expectHonestWinner();
}

TEST_P(DisputedFight, NeitherPlayerContinues) {
    first.command(move);
    first.settle();
    second.command(sign);  // after this, either player could act next
    pass(secondsUntilStuck, {&first, &second});
    expectHonestWinner();
}

INSTANTIATE_TEST_SUITE_P(, DisputedFight, testing::Bool(), [](const auto& test) {
    return test.param ? "FirstPlayerIsHonest" : "SecondPlayerIsHonest";
});
