// Duels between two players over real sockets: what each device receives at the start, during the fight and
// at the end. `MatchmakingTest.cpp` tests the search for opponents, `RefereeTest.cpp` tests who wins.
#include <gtest/gtest.h>

#include <memory>

#include "Duelist.h"
#include "JsonContains.h"
#include "TestClock.h"

namespace {

constexpr const char* teamOfTwo =
    R"({"teams":[{"cards":["1_card","","2_card",""],"flag":"0"}],"cur_team_index":0})";

class Duel : public testing::Test {
protected:
    TestServer server;
    Duelist tansy{server, "Tansy"}, cobb{server, "Cobb"};
};

}  // namespace

TEST_F(Duel, IntroducesTheOpponents) {
    cobb.client.change(teamOfTwo);
    beginDuel(tansy, cobb);
    EXPECT_TRUE(contains(
        tansy.opponent,
        Json::parse(R"({"name":"Cobb","lv":20,"picture":0,"capital":"0","team":["1_card","","2_card",""],
        "card_lv":[3,1,1,1],"card_favor":[0,0],"nature_5":0,"team_index":"0","team_index_lv":1,"city_lv":1})")))
        << tansy.opponent.write();
}

TEST_F(Duel, CountsAnUnfinishedBattleAsLost) {
    cobb.client.change(R"({"battle":{"type":"invade","opponent":{"cup":100}}})");
    beginDuel(tansy, cobb);
    EXPECT_EQ(cobb.client.stored()["war"]["cup"], 93) << "a defeat costs 7 of 100 cups";
}

TEST_F(Duel, GivesBothPlayersTheSameBoard) {
    const auto [first, second] = beginDuel(tansy, cobb);
    EXPECT_EQ(first.start["attacker"], first.client.uid);
    EXPECT_EQ(second.start["attacker"], first.publicId);
    EXPECT_EQ(first.start["init_beads"].size(), 64u);
    EXPECT_NE(first.start["init_beads"], proposedBoard()) << "the devices do not choose the board";
    EXPECT_EQ(first.start["init_beads"], second.start["init_beads"]);
}

// The server sends the colours of new gems in portions. Each player gets the same portions in the same order,
// no matter when or how often they ask.
TEST_F(Duel, GivesBothPlayersTheSameNewGems) {
    beginDuel(tansy, cobb);
    EXPECT_EQ(tansy.start["sequence"].size(), 200u);
    EXPECT_EQ(tansy.start["sequence"], cobb.start["sequence"]);
    const auto askForGems = [](Duelist& player) {
        player.send("req_random_sequence");
        return player.expectNext("inf_random_sequence")["sequence"];
    };
    const Json firstPortion = askForGems(tansy), secondPortion = askForGems(tansy);
    EXPECT_EQ(firstPortion.size(), 50u);
    EXPECT_NE(firstPortion, secondPortion);
    EXPECT_EQ(askForGems(cobb), firstPortion);
    EXPECT_EQ(askForGems(cobb), secondPortion);
}

TEST_F(Duel, DropsInvalidCommands) {
    const auto [first, second] = beginDuel(tansy, cobb);
    const struct {
        const char *command, *reason;
    } cases[] = {
        {R"({"command":"CMD_MoveCell","cell":7,"tocell":8})", "the end of a row and the start of the next"},
        {R"({"command":"CMD_MoveCell","cell":-1,"tocell":0})", "no such cell"},
        {R"({"command":"CMD_ChangeStage","stage":4})", "a turn consists of the stages 5, 6 and 7"},
        {R"({"command":"CMD_Cheat"})", "no such command"},
        {R"({"command":"CMD_FightSkill","csIndex":4,"tcsIndex":-1,"tsushIndex":-1,"ranNUM":[]})",
         "the fifth card of a team of four"}};
    for (const auto& [command, reason] : cases) {
        SCOPED_TRACE(reason);
        first.command(command);
        first.settle();
        second.expectNothingElse();
    }
    second.command(move);      // it is not this player's turn
    second.command(takeTurn);  // the turn can only be taken after the opponent's move
    second.settle();
    first.expectNothingElse();
}

TEST_F(Duel, ForwardsValidCommands) {
    const auto [first, second] = beginDuel(tansy, cobb);
    // A skill that changes nearly all gems uses hundreds of random numbers.
    std::string longCast =
        R"({"command":"CMD_FightSkill","csIndex":1,"tcsIndex":-1,"tsushIndex":-1,"ranNUM":[0)";
    for (int i = 0; i < 600; ++i) longCast += ",63";
    longCast += "]}";
    for (const std::string& command :
         {std::string(R"({"command":"CMD_MoveCell","cell":8,"tocell":0})"),
          std::string(
              R"({"command":"CMD_FightSkill","csIndex":3,"tcsIndex":13,"tsushIndex":63,"ranNUM":[5]})"),
          longCast}) {
        first.command(command);
        EXPECT_EQ(second.expectNext("inf_fight_command"), Json::parse(command));
    }
    for (const char* command : {takeTurn, move}) {
        second.command(command);
        EXPECT_EQ(first.expectNext("inf_fight_command"), Json::parse(command));
    }
}

// If no move is possible, the client shuffles the gems and reports where each gem has gone.
TEST_F(Duel, ForwardsAShuffleOnlyIfAllItsCellsExist) {
    const auto [first, second] = beginDuel(tansy, cobb);
    const std::string shuffle =
        R"({"command":"CMD_MoveActionOver","IsFreshTable":true,"EnMyCSDArray":[],"MyCSDArray":[],
            "FreshTableAction":{"63":)";
    const std::string toNoCell = shuffle + "64}}", toFirstCell = shuffle + "0}}";
    first.command(toNoCell);
    first.command(toFirstCell);
    EXPECT_EQ(second.expectNext("inf_fight_command"), Json::parse(toFirstCell));
}

namespace {

// A ladder duel that Tansy has lost. Afterwards, both clients report its result to the server.
class FinishedDuel : public Duel {
protected:
    FinishedDuel() {
        cobb.client.change(teamOfTwo);
        beginDuel(tansy, cobb);
        tansy.admitDefeat();
        EXPECT_EQ(tansy.expectNext("inf_fight_result")["winner"], cobb.publicId);
        EXPECT_TRUE(contains(cobb.expectNext("inf_fight_result"),
                             Json::object({{"winner", cobb.client.uid}, {"end_reason", "normal"}})));
        tansy.send("ans_fight_result");
        cobb.send("ans_fight_result");
        EXPECT_TRUE(tansy.socket.closes() && cobb.socket.closes());
    }

    static Json claimVictory(Duelist& player) {
        return player.client.ask("api/pvp/end_ladder", R"({"get_city_jeton":2,"win":true,"is_bot":false})");
    }
};

}  // namespace

TEST_F(FinishedDuel, GivesTheLoserNoStarForAFalseReport) {
    const Json reply = claimVictory(tansy);
    EXPECT_TRUE(contains(reply["data"], Json::parse(R"({"light_star":0,"exp":4,"get_city_jeton":2})")))
        << reply.write();
}

TEST_F(FinishedDuel, RewardsTheWinnerOnce) {
    const Json reply = claimVictory(cobb);
    EXPECT_TRUE(contains(reply, Json::parse(R"({"data":{"light_star":1,"exp":10},
                                    "update_userInfo":{"stamina":94,"cities":{"0":{"jeton":402}}}})")))
        << "before the duel: 98 stamina and 400 coins of the city; " << reply.write();
    EXPECT_EQ(claimVictory(cobb)["data"], reply["data"]) << "a repeated report gets the same reply";
    EXPECT_EQ(cobb.client.stored()["cities"]["0"]["jeton"].integer(), 402);
    EXPECT_EQ(cobb.client.stored()["cards"]["1_card"]["exp"], 1) << "a victory raises the cards' favour";
}

// A uid is all that a guest needs to log in.
TEST_F(FinishedDuel, HasNotRevealedTheOpponentsUid) {
    EXPECT_EQ(tansy.received.find(cobb.client.uid), std::string::npos);
    EXPECT_EQ(cobb.received.find(tansy.client.uid), std::string::npos);
}

// Cobb gives up while Tansy's connection is down. The result must still reach her.
TEST_F(Duel, KeepsTheResultForADisconnectedPlayer) {
    beginDuel(tansy, cobb);
    cobb.giveUp();
    cobb.expectNext("inf_fight_result");
    cobb.send("ans_fight_result");
    advanceClock(server, 20);
    std::this_thread::sleep_for(std::chrono::seconds(1));  // the server now checks its timeouts
    EXPECT_EQ(tansy.expectNext("inf_fight_result")["winner"], tansy.client.uid);
    tansy.expectNothingElse();
    tansy.send("ans_fight_result");
    EXPECT_TRUE(tansy.socket.closes() && cobb.socket.closes());
}

// Because of a slow connection, the report of the last duel is repeated during the next one.
TEST_F(Duel, DoesNotEndBecauseOfARepeatedReportOfTheLastDuel) {
    beginDuel(tansy, cobb);
    tansy.giveUp();
    cobb.skipTo("inf_fight_result");
    const Json report =
        tansy.client.ask("api/pvp/end_ladder", R"({"get_city_jeton":0,"win":false,"is_bot":false})");

    // Each `Duelist` creates a player. Afterwards, the first of these two continues as Tansy.
    Duelist tansyAgain(server, "A new player"), osric(server, "Osric");
    tansyAgain.client.uid = tansy.client.uid;
    beginDuel(tansyAgain, osric);
    EXPECT_EQ(tansy.client.askAgain()["data"], report["data"]);
    osric.giveUp();
    EXPECT_EQ(tansyAgain.skipTo("inf_fight_result")["winner"], tansy.client.uid);
}

namespace {

class EliteDuel : public testing::Test {
protected:
    TestServer server;
    Duelist tansy{server, "Tansy", "/arena/"};
    std::unique_ptr<Duelist> cobb = std::make_unique<Duelist>(server, "Cobb", "/arena/");
};

}  // namespace

TEST_F(EliteDuel, GivesAllCardsTheSameLevelAndFavour) {
    beginDuel(tansy, *cobb);
    EXPECT_TRUE(contains(tansy.opponent, Json::parse(R"({"team":["5_card","1_card","2_card","3_card"],
                                             "card_lv":[8,8,8,8],"card_favor":[1,1,1,1]})")))
        << tansy.opponent.write();
}

TEST_F(EliteDuel, IsWonAndCountsForTheDailyTaskIfTheOpponentDisconnects) {
    beginDuel(tansy, *cobb);
    const int experience = tansy.client.stored()["exp"].integer();
    constexpr const char* taskThatNeedsOneMoreBattle = R"({"dailyTasks":[{"task":7,"current":4}]})";
    tansy.client.change(taskThatNeedsOneMoreBattle);
    cobb.reset();  // closes the connection
    const Json result = tansy.expectNext("inf_fight_result");
    EXPECT_EQ(result["winner"], tansy.client.uid);
    const Json& update = result["update_userInfo"];
    EXPECT_EQ(update["exp"].integer(), experience + 10);
    EXPECT_TRUE(contains(update["daily_task_award"], Json::parse(R"({"diamond":10,"coin":150})")))
        << result.write();
    EXPECT_TRUE(tansy.client.stored()["dailyTasks"][0]["isDone"].flag()) << "the reward is paid once";
    EXPECT_EQ(tansy.client.ask("api/arena/check_arena", R"({"kind":"pvp"})")["data"]["win"].integer(), 1);
}
