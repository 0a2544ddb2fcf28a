// A modified client could send commands in a duel that cost the opponent a move, time or data. Such players
// must lose, as if they had given up or taken too long. `first` has the first turn.
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "FightFixture.h"

namespace {

constexpr int mistakesUntilDefeat = 10;
// A command that changes nothing. The opponent's device still needs half a second to handle it.
constexpr const char* meaningless = R"({"command":"CMD_SynControlRight"})";

}  // namespace

using CheatingPlayer = FightFixture;

TEST_F(CheatingPlayer, LosesAfterInvalidCommands) {
    for (int i = 0; i < mistakesUntilDefeat; ++i) first.command("{}");
    expectWinner(second, endReason::gaveUp);
}

TEST_F(CheatingPlayer, LosesAfterMovingOutOfTurn) {
    for (int i = 0; i < mistakesUntilDefeat; ++i) second.command(move);
    expectWinner(first, endReason::gaveUp);
}

namespace {

std::string startStage(int stage) {
    return Json::object({{"command", "CMD_ChangeStage"}, {"stage", stage}}).write();
}

std::string castSkillOf(int card) {
    return Json::object({{"command", "CMD_FightSkill"},
                         {"csIndex", card},
                         {"tcsIndex", -1},
                         {"tsushIndex", -1},
                         {"ranNUM", Json::list()}})
        .write();
}

struct Mistake {
    std::string name;  // of the test
    std::string command;
    std::vector<std::string> validCommandsBefore = {};
};

// Each turn consists of the stages 5, 6 and 7. The client announces the start of each stage, except for the
// very first one.
const std::vector<std::string> wholeTurn = {startStage(6), startStage(7), move};
const Mistake mistakes[] = {
    {.name = "RepeatsTheFirstStage", .command = startStage(5)},
    {.name = "SkipsAStage", .command = startStage(7)},
    {.name = "StartsAnUnknownStage", .command = startStage(8)},
    {.name = "CastsWithoutACard", .command = castSkillOf(-1)},
    {.name = "CastsWithTheOpponentsCard", .command = castSkillOf(10)},
    {.name = "RepeatsALaterStage", .command = startStage(6), .validCommandsBefore = {startStage(6)}},
    {.name = "StartsAgainAfterTheLastStage", .command = startStage(5), .validCommandsBefore = wholeTurn},
    {.name = "ContinuesAfterTheLastStage", .command = startStage(8), .validCommandsBefore = wholeTurn},
    {.name = "TakesTheirOwnTurn", .command = takeTurn, .validCommandsBefore = wholeTurn},
    {.name = "GivesTheTurnAway",
     .command = R"({"command":"CMD_SetTurnStage","stage":true})",
     .validCommandsBefore = wholeTurn},
};

class RepeatedInvalidCommand : public FightFixture, public testing::WithParamInterface<Mistake> {};

}  // namespace

TEST_P(RepeatedInvalidCommand, LosesTheDuel) {
    for (const std::string& command : GetParam().validCommandsBefore) first.command(command);
    for (int i = 1; i < mistakesUntilDefeat; ++i) first.command(GetParam().command);
    first.settle();  // the duel is still running
    first.command(GetParam().command);
    expectWinner(second, endReason::gaveUp);
}

INSTANTIATE_TEST_SUITE_P(, RepeatedInvalidCommand, testing::ValuesIn(mistakes),
                         [](const auto& test) { return test.param.name; });

TEST_F(CheatingPlayer, LosesAfterTooManyMessagesInASecond) {
    constexpr int tooMany = 1000;
    first.sendHeartbeats(tooMany);
    expectWinner(second, endReason::gaveUp);
}

TEST_F(CheatingPlayer, LosesAfterTooMuchDataInASecond) {
    constexpr int bytesPerCommand = 50'000, commands = 100;
    const Json longCommand = Json::parse(meaningless).set("x", std::string(bytesPerCommand, 'x'));
    for (int i = 0; i < commands; ++i) first.command(longCommand.write());
    expectWinner(second, endReason::gaveUp);
}

TEST_F(CheatingPlayer, LosesAfterSendingManyMovesAtOnce) {
    constexpr int tooMany = 40;
    for (int i = 0; i < tooMany; ++i) first.command(move);
    expectWinner(second, endReason::gaveUp);
}

TEST_F(CheatingPlayer, LosesAfterSlowingDownTheOpponentWithMeaninglessCommands) {
    constexpr int tooMany = 30;
    first.command(move);
    for (int i = 0; i < tooMany; ++i) first.command(meaningless);
    expectWinner(second, endReason::gaveUp);
}

TEST_F(CheatingPlayer, CannotKeepTheTurnWithMeaninglessCommands) {
    constexpr int pause = 9, secondsForAnAction = 180;
    for (int seconds = 0; seconds <= secondsForAnAction; seconds += pause) {
        first.command(meaningless);
        pass(pause, {&first, &second});
    }
    expectWinner(second, endReason::tookTooLong);
}

// An unmodified client makes a move by itself after at most 45 seconds. The server allows 120 extra seconds
// in the whole fight. Here, each turn uses 39 of them, so the fourth exceeds the limit.
TEST_F(CheatingPlayer, LosesAfterManySlowTurns) {
    constexpr int longestHonestTurn = 45, delay = 39, secondsPerTurn = longestHonestTurn + delay;
    for (int turn = 1; turn <= 3; ++turn) {
        pass(secondsPerTurn, {&first, &second});
        playTurn(first, second);
        playTurn(second, first);
    }
    pass(secondsPerTurn, {&first, &second});
    first.command(move);
    expectWinner(second, endReason::tookTooLong);
}

// The opponent's device cannot read this command, so the server must not pass it on.
TEST_F(CheatingPlayer, CannotSendANumberThatIsTooLargeForJson) {
    first.socket.send(R"({"msgtype":"req_fight_command",
        "data":{"command":"CMD_MoveCell","cell":0,"tocell":1,"x":2e308}})");
    pass(secondsUntilStuck, {&first, &second});  // without a valid move, the player loses
    expectWinner(second, endReason::tookTooLong);
}
