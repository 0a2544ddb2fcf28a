// A modified client could send commands in a duel that cost the opponent a move, time or data. Such players
// must lose, as if they had given up or taken too long. `first` has the first turn.
#include <gtest/gtest.h>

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

// Each turn consists of the stages 5, 6 and 7. The client announces the start of each stage, except for the
// very first one. Only the tenth mistake ends the fight, so the server has to notice each of these.
TEST_F(CheatingPlayer, LosesAfterCommandsInTheWrongOrder) {
    const auto startStage = [&](int stage) {
        first.send("req_fight_command", Json::object({{"command", "CMD_ChangeStage"}, {"stage", stage}}));
    };
    const auto cast = [&](int card) {
        first.send("req_fight_command", Json::object({{"command", "CMD_FightSkill"},
                                                      {"csIndex", card},
                                                      {"tcsIndex", -1},
                                                      {"tsushIndex", -1},
                                                      {"ranNUM", Json::list()}}));
    };
    // Mistakes 1 to 3: these stages cannot follow stage 5.
    for (int wrongStage : {5, 7, 8}) startStage(wrongStage);
    // Mistakes 4 and 5: no card, and a card of the other player.
    for (int wrongCard : {-1, 10}) cast(wrongCard);
    startStage(6);
    // Mistake 6: this stage has already started.
    startStage(6);
    startStage(7);
    first.command(move);
    // Mistakes 7 and 8: no other stage can follow stage 7 in the same turn.
    for (int wrongStage : {5, 8}) startStage(wrongStage);
    // Mistake 9: it is already this player's turn.
    first.command(takeTurn);
    // Mistake 10: players can only take the turn, not give it away.
    first.command(R"({"command":"CMD_SetTurnStage","stage":true})");
    expectWinner(second, endReason::gaveUp);
}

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
// in the whole fight. These slow turns use them up in the fourth turn.
TEST_F(CheatingPlayer, LosesAfterManySlowTurns) {
    constexpr int longestHonestTurn = 45, delay = 39, secondsPerTurn = longestHonestTurn + delay;
    for (int turn = 1; turn <= 3; ++turn) {
        pass(secondsPerTurn, {&first, &second});
        first.command(move);
        second.skipTo("inf_fight_command");
        for (const char* command : {takeTurn, move}) {
            second.command(command);
            first.skipTo("inf_fight_command");
        }
        first.command(takeTurn);
        second.skipTo("inf_fight_command");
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
