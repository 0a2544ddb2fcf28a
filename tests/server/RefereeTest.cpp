// Both devices calculate the whole fight of a duel, but a modified client may lie about its result. These
// tests check whom the server declares the winner. `first` has the first turn.
#include <gtest/gtest.h>

#include "FightFixture.h"
#include "StoredPlayer.h"
#include "TestClock.h"

namespace {

// If the loser does not confirm a victory, the server only accepts it after this timeout, and only if the
// loser's last report shows less than half of the initial life.
constexpr int claimTimeout = 20, secondsUntilAccepted = claimTimeout + 4;
constexpr int lessThanHalf = 4, half = 5;
static_assert(2 * lessThanHalf < fullLife && 2 * half == fullLife);

// In seconds. Players may still reconnect after the short disconnection, but lose after the long one.
constexpr int shortDisconnection = 12, longDisconnection = 30;

// A command that changes nothing, but shows that the player's device is still in the fight.
constexpr const char* signOfLife = R"({"command":"CMD_SynControlRight"})";

}  // namespace

using Referee = FightFixture;

TEST_F(Referee, TreatsGivingUpAsADefeat) {
    first.giveUp();
    expectWinner(second, endReason::gaveUp);
}

// The client reports the result only after the fight, so a report during the fight counts as giving up.
TEST_F(Referee, TreatsAResultReportedDuringTheFightAsADefeat) {
    const Json reply =
        first.client.ask("api/pvp/end_ladder", R"({"get_city_jeton":0,"win":true,"is_bot":false})");
    EXPECT_EQ(reply["data"]["exp"].integer(), 4) << "the experience for a defeat; " << reply.write();
    expectWinner(second, endReason::gaveUp);
}

TEST_F(Referee, AcceptsAVictoryThatTheLoserConfirms) {
    first.claimVictory();
    second.admitDefeat();
    expectWinner(first, endReason::normal);
}

TEST_F(Referee, AcceptsAVictoryOverAWeakOpponentWhoDoesNotRespond) {
    playSixTurns(players, lessThanHalf);
    first.command(move);
    first.claimVictory();
    pass(secondsUntilAccepted, {&first, &second});
    expectWinner(first, endReason::normal);
}

TEST_F(Referee, AcceptsAVictoryEvenIfTheWinnerThenLosesTheConnection) {
    playSixTurns(players, lessThanHalf);
    first.command(move);
    first.claimVictory();
    first.settle();
    pass(secondsUntilAccepted, {&second});
    expectWinner(first, endReason::normal);
}

TEST_F(Referee, RejectsAVictoryIfTheOpponentStillHasHalfOfTheirLife) {
    playSixTurns(players, half);
    first.command(move);
    first.claimVictory();
    pass(secondsUntilAccepted, {&first, &second});
    expectThatFightGoesOn();
}

TEST_F(Referee, RejectsAVictoryIfTheOpponentPlaysOn) {
    playSixTurns(players, lessThanHalf);
    first.command(move);
    first.settle();
    second.command(takeTurn);
    first.claimVictory();
    pass(secondsUntilAccepted, {&first, &second});
    expectThatFightGoesOn();
}

TEST_F(Referee, RejectsAVictoryAfterASingleMove) {
    first.command(move);
    first.claimVictory();
    pass(secondsUntilAccepted, {&first, &second});
    expectThatFightGoesOn();
}

TEST_F(Referee, RejectsAVictoryThatContradictsAnEarlierReport) {
    playSixTurns(players, lessThanHalf);
    first.command(move);
    first.command(reportOfLife(fullLife));
    first.claimVictory();
    pass(secondsUntilAccepted, {&first, &second});
    expectThatFightGoesOn();
}

// In the first turns, nobody can have won yet.
TEST_F(Referee, TreatsAPrematureVictoryClaimAsADefeat) {
    first.command(move);
    first.claimVictory();
    first.settle();
    second.skipTo("inf_fight_command");
    second.command(takeTurn);
    second.command(move);
    expectWinner(second, endReason::normal);
}

TEST_F(Referee, LetsADisconnectedPlayerReturnAndWin) {
    first.command(move);  // the final attack
    first.settle();
    pass(shortDisconnection, {&second});
    second.admitDefeat();
    expectWinner(first, endReason::normal);
}

TEST_F(Referee, LetsADisconnectedPlayerReturnAndAdmitDefeat) {
    first.settle();
    pass(shortDisconnection, {&second});
    waitForTimeoutCheck();
    first.admitDefeat();
    expectWinner(second, endReason::normal);
}

TEST_F(Referee, TreatsStayingDisconnectedAsADefeat) {
    first.command(move);
    first.settle();
    pass(longDisconnection, {&second});
    expectWinner(second, endReason::lostConnection);
}

// A device sends its first heartbeat when it has loaded the battle.
TEST_F(Referee, TreatsNeverLoadingTheBattleAsADefeat) {
    constexpr int loadingTimeout = 40;
    advanceClock(server, loadingTimeout - 1);
    second.settle();
    advanceClock(server, 5);  // the timeout has passed for `first`, but not yet for `second`
    expectWinner(second, endReason::lostConnection);
}

// The server compares the life of both players itself, no matter whom a player calls the winner. Here, only
// `first` has reported any life.
TEST_F(Referee, LetsThePlayerWithMoreLifeWinAfterTheLastRound) {
    constexpr int turnsOfAFight = 80;
    first.command(reportOfLife(fullLife));
    second.skipTo("inf_fight_command");
    Duelist *mover = &first, *next = &second;
    for (int turn = 1; turn < turnsOfAFight; ++turn) {
        playTurn(*mover, *next);
        std::swap(mover, next);
    }
    first.admitDefeat(endReason::lastRound);
    expectWinner(first, endReason::lastRound);
}

TEST_F(Referee, IgnoresAFinalRoundReportDuringTheFirstRound) {
    first.admitDefeat(endReason::lastRound);
    expectThatFightGoesOn();
}

TEST_F(Referee, TreatsNeverTakingATurnAsADefeat) {
    first.command(move);
    pass(secondsUntilStuck, {&first, &second});
    expectWinner(first, endReason::tookTooLong);
}

TEST_F(Referee, IgnoresChangesToTheSystemClock) {
    server.control("clock", Json::object({{"jump", hour}}));
    waitForTimeoutCheck();
    expectThatFightGoesOn();
}

namespace {

// The two devices contradict each other, so one of them lies. Liars have such disputes in every duel, honest
// players only when they meet a liar. The player with fewer disputes in the past must therefore win.
class DisputedFight : public FightFixture, public testing::WithParamInterface<bool> {
protected:
    static constexpr const char* disputes = "duels_disputed";  // a counter in the player's record

    DisputedFight() {
        changePlayer(honest.client, [](Player& player) { player.counts[disputes] = 1; });
        changePlayer(liar.client, [](Player& player) { player.counts[disputes] = 2; });
    }

    void expectHonestWinner() {
        EXPECT_EQ(honest.skipTo("inf_fight_result")["winner"], honest.client.uid);
        EXPECT_EQ(liar.skipTo("inf_fight_result")["winner"], honest.publicId);
        EXPECT_EQ(storedPlayer(honest.client).counts[disputes], 2) << "this dispute counts, too";
        EXPECT_EQ(storedPlayer(liar.client).counts[disputes], 3);
    }

    const bool isFirstHonest = GetParam();
    Duelist &honest = isFirstHonest ? first : second, &liar = isFirstHonest ? second : first;
};

}  // namespace

TEST_P(DisputedFight, IsWonByTheHonestPlayerIfBothClaimVictory) {
    first.claimVictory();
    second.claimVictory();
    expectHonestWinner();
}

TEST_P(DisputedFight, IsWonByTheHonestPlayerIfOneClaimsVictoryAndTheOtherContinues) {
    playSixTurns(players, fullLife);
    first.command(move);
    first.claimVictory();
    first.settle();
    advanceClock(server, claimTimeout);
    first.settle();
    second.command(takeTurn);
    second.command(R"({"command":"CMD_FightSkill","csIndex":0,"tcsIndex":-1,"tsushIndex":-1,"ranNUM":[]})");
    expectHonestWinner();
}

TEST_P(DisputedFight, IsWonByThePlayerWithFewerEarlierDisputesIfBothStopPlaying) {
    first.command(move);
    first.settle();
    second.command(signOfLife);  // after this, either player could act next
    pass(secondsUntilStuck, {&first, &second});
    expectHonestWinner();
}

INSTANTIATE_TEST_SUITE_P(, DisputedFight, testing::Bool(), [](const auto& test) {
    return test.param ? "FirstPlayerIsHonest" : "SecondPlayerIsHonest";
});
