// Duels between two players over real sockets: what each device receives at the start, during the fight and
// at the end. `MatchmakingTest.cpp` tests the search for opponents, `RefereeTest.cpp` tests who wins.
#include <gtest/gtest.h>

#include <memory>

#include "Duelist.h"
#include "JsonContains.h"
#include "StoredPlayer.h"
#include "TestClock.h"

namespace {

// Each test starts its own server with two connected players, lets `beginDuel` take them into a
// fight, then sends frames from one device and checks what reaches the other. Tests that depend on
// the turn use the `first` and `second` that `beginDuel` returns, because either player may begin.
// `expectNext` looks at exactly one frame, so frames must be read in the order in which they
// arrive. Rewards and losses are checked through the replies to `client` and the stored player.
constexpr const char* teamOfTwo =
    R"({"teams":[{"cards":["1_card","","2_card",""],"flag":"0"}],"cur_team_index":0})";

// `server` is declared before the players, so it is running when they connect and outlives them.
class Duel : public testing::Test {
protected:
    DuelServer server;
    Duelist tansy{server, "Tansy"}, cobb{server, "Cobb"};
};

}  // namespace

TEST_F(Duel, SendsEachPlayerTheOpponentsTeam) {
    // `beginDuel` already reads the opponent information, so the team has to be stored before it.
    cobb.client.change(teamOfTwo);
    beginDuel(tansy, cobb);
    // `card_lv` has four entries like `team`, including the empty slots, but `card_favor` has two,
    // as many as there are cards.
    EXPECT_TRUE(contains(
        tansy.opponent,
        Json::parse(R"({"name":"Cobb","lv":20,"picture":0,"capital":"0","team":["1_card","","2_card",""],
        "card_lv":[3,1,1,1],"card_favor":[0,0],"nature_5":0,"team_index":"0","team_index_lv":1,"city_lv":1})")))
        << tansy.opponent.write();
}

TEST_F(Duel, CountsAnUnfinishedBattleAsLost) {
    constexpr int cupsForDefeat = 7;
    // Stores an invasion without a result. Entering a duel must settle it as a defeat, which
    // leaves 100 - 7 = 93 cups.
    changePlayer(cobb.client, [](Player& player) {
        player.battle.type = Battle::invasion;
        player.battle.opponent = Json::object({{"cup", 100}});
        player.war.cup = 100;
    });
    beginDuel(tansy, cobb);
    EXPECT_EQ(storedPlayer(cobb.client).war.cup, 100 - cupsForDefeat);
}

TEST_F(Duel, GivesBothPlayersTheSameBoard) {
    const auto [first, second] = beginDuel(tansy, cobb);
    // Each device gets the attacker in the form it knows: its own uid, or the opponent's public
    // id. `beginDuel` derives the order from the start message of one player only, so these two
    // checks cover the other message too.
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
    // Tansy takes two portions before Cobb asks for any. If both shared one position in the
    // sequence, Cobb would get the third and fourth portions. Either of them may be the attacker,
    // so asking must not depend on the turn.
    const Json firstPortion = askForGems(tansy), secondPortion = askForGems(tansy);
    EXPECT_EQ(firstPortion.size(), 50u);
    EXPECT_NE(firstPortion, secondPortion);
    EXPECT_EQ(askForGems(cobb), firstPortion);
    EXPECT_EQ(askForGems(cobb), secondPortion);
}

TEST_F(Duel, DropsInvalidCommands) {
    const auto [first, second] = beginDuel(tansy, cobb);
    // Cells are numbered row by row with 8 in a row. Cell 7 ends row 0 and cell 8 begins row 1, so
    // they are not neighbours although their numbers are.
    const struct {
        const char *reason, *command;
    } cases[] = {
        {.reason = "the end of a row and the start of the next",
         .command = R"({"command":"CMD_MoveCell","cell":7,"tocell":8})"},
        {.reason = "no such cell", .command = R"({"command":"CMD_MoveCell","cell":-1,"tocell":0})"},
        {.reason = "a turn consists of the stages 5, 6 and 7",
         .command = R"({"command":"CMD_ChangeStage","stage":4})"},
        {.reason = "no such command", .command = R"({"command":"CMD_Cheat"})"},
        {.reason = "the fifth card of a team of four",
         .command = R"({"command":"CMD_FightSkill","csIndex":4,"tcsIndex":-1,"tsushIndex":-1,"ranNUM":[]})"},
    };
    // All cases share one duel and come from the player whose turn it is, so that no command is
    // dropped merely for being out of turn. A fight that ended early would also fail here, because
    // `second` would receive its result.
    for (const auto& [reason, command] : cases) {
        SCOPED_TRACE(reason);
        first.command(command);
        // The players have separate connections. Without waiting here, `second` could get its
        // heartbeat reply before the server has even handled the command, and the check would
        // prove nothing.
        first.settle();
        second.expectNothingElse();
    }
}

TEST_F(Duel, DropsCommandsSentOutOfTurn) {
    const auto [first, second] = beginDuel(tansy, cobb);
    // It is still the turn of `first`, who has not moved yet, so both commands come too early.
    second.command(move);
    second.command(takeTurn);  // only allowed after the opponent's move
    second.settle();
    first.expectNothingElse();
}

TEST_F(Duel, ForwardsValidCommands) {
    const auto [first, second] = beginDuel(tansy, cobb);
    // Cells 8 and 0 are neighbours in column 0, one below the other.
    const std::string swap = R"({"command":"CMD_MoveCell","cell":8,"tocell":0})";
    // `csIndex` 3 is the last card of a team of four, just below the 4 that must be dropped.
    const std::string cast =
        R"({"command":"CMD_FightSkill","csIndex":3,"tcsIndex":13,"tsushIndex":63,"ranNUM":[5]})";
    const std::string castWithoutTarget =
        R"({"command":"CMD_FightSkill","csIndex":1,"tcsIndex":-1,"tsushIndex":-1,"ranNUM":[]})";
    // A skill that changes nearly all gems uses hundreds of random numbers.
    const Json::List randomNumbers(600, 63);
    const std::string longCast = Json::parse(castWithoutTarget).set("ranNUM", randomNumbers).write();
    for (const std::string& command : {swap, cast, longCast}) {
        first.command(command);
        EXPECT_EQ(second.expectNext("inf_fight_command"), Json::parse(command));
    }
    // `takeTurn` is valid now because `first` has moved with `swap`. It must come before `move`,
    // which is only allowed in the player's own turn.
    for (const char* command : {takeTurn, move}) {
        second.command(command);
        EXPECT_EQ(first.expectNext("inf_fight_command"), Json::parse(command));
    }
}

// If no move is possible, the client shuffles the gems and reports where each gem has gone.
TEST_F(Duel, ForwardsAShuffleOnlyIfAllItsCellsExist) {
    const auto [first, second] = beginDuel(tansy, cobb);
    // The text stops before the new place of gem 63. Adding "64}}" or "0}}" completes the JSON; 64
    // is the first number beyond the cells 0 to 63.
    const std::string shuffle =
        R"({"command":"CMD_MoveActionOver","IsFreshTable":true,"EnMyCSDArray":[],"MyCSDArray":[],
            "FreshTableAction":{"63":)";
    const std::string toNoCell = shuffle + "64}}", toFirstCell = shuffle + "0}}";
    first.command(toNoCell);
    first.command(toFirstCell);
    // Both commands use one connection and keep their order. A forwarded `toNoCell` would
    // therefore arrive first and fail this comparison.
    EXPECT_EQ(second.expectNext("inf_fight_command"), Json::parse(toFirstCell));
}

namespace {

// A ladder duel that Tansy has lost. Afterwards, both clients report its result to the server.
class FinishedDuel : public Duel {
protected:
    // Both players must confirm the result before the server is expected to close their
    // connections. The tests then continue with requests of `client`, which do not need the
    // socket.
    FinishedDuel() {
        cobb.client.change(teamOfTwo);
        beginDuel(tansy, cobb);
        tansy.admitDefeat();
        EXPECT_EQ(tansy.expectNext("inf_fight_result")["winner"], cobb.publicId);
        EXPECT_TRUE(contains(cobb.expectNext("inf_fight_result"),
                             Json::object({{"winner", cobb.client.uid}, {"end_reason", "normal"}})));
        tansy.send("ans_fight_result");
        cobb.send("ans_fight_result");
        EXPECT_TRUE(tansy.socket.closes());
        EXPECT_TRUE(cobb.socket.closes());
    }

    // The claim says "win" for whoever sends it, so different rewards for Tansy and Cobb can only
    // come from the result that the server knows.
    static Json claimVictory(Duelist& player) {
        return player.client.ask("api/pvp/end_ladder", R"({"get_city_jeton":2,"win":true,"is_bot":false})");
    }
};

}  // namespace

TEST_F(FinishedDuel, GivesTheLoserNoStarForAFalseReport) {
    // The false claim is not refused. It earns the loser's 4 experience instead of the winner's
    // 10.
    const Json reply = claimVictory(tansy);
    EXPECT_TRUE(contains(reply["data"], Json::parse(R"({"light_star":0,"exp":4,"get_city_jeton":2})")))
        << reply.write();
}

TEST_F(FinishedDuel, RewardsTheWinnerOnce) {
    constexpr int stamina = 98, price = 4, cityTokens = 400, reward = 2;
    const Json reply = claimVictory(cobb);
    EXPECT_TRUE(contains(reply["data"], Json::parse(R"({"light_star":1,"exp":10})"))) << reply.write();
    EXPECT_EQ(reply["update_userInfo"]["stamina"], stamina - price);
    EXPECT_EQ(reply["update_userInfo"]["cities"]["0"]["jeton"], cityTokens + reward);
    EXPECT_EQ(claimVictory(cobb)["data"], reply["data"]) << "a repeated report gets the same reply";
    // Read after the second claim, so a reward paid twice would show up as 404 tokens instead of
    // 402.
    Player winner = storedPlayer(cobb.client);
    EXPECT_EQ(winner.cities["0"].jeton, cityTokens + reward);
    EXPECT_EQ(winner.cards["1_card"].exp, 1) << "a victory raises the cards' favour";
}

// A uid is all that a guest needs to log in.
TEST_F(FinishedDuel, DoesNotRevealTheOpponentsUid) {
    // `received` holds the raw text of the frames that the device has read, so a uid is found in
    // whatever field it appears.
    EXPECT_EQ(tansy.received.find(cobb.client.uid), std::string::npos);
    EXPECT_EQ(cobb.received.find(tansy.client.uid), std::string::npos);
}

// Cobb gives up while Tansy's connection is down. The result must still reach her.
TEST_F(Duel, KeepsTheResultForADisconnectedPlayer) {
    beginDuel(tansy, cobb);
    cobb.giveUp();
    cobb.expectNext("inf_fight_result");
    cobb.send("ans_fight_result");
    constexpr int shortDisconnection = 20;
    // Tansy's socket stays open, but she neither reads nor sends anything meanwhile. The 20
    // seconds are less than the 25 after which a silent player loses.
    advanceClock(server, shortDisconnection);
    waitForTimeoutCheck();
    EXPECT_EQ(tansy.expectNext("inf_fight_result")["winner"], tansy.client.uid);
    // Fails if the result arrives a second time.
    tansy.expectNothingElse();
    tansy.send("ans_fight_result");
    EXPECT_TRUE(tansy.socket.closes());
    EXPECT_TRUE(cobb.socket.closes());
}

// A slow connection delivers the report about a duel again during the next duel.
TEST_F(Duel, IgnoresARepeatedReportAboutThePreviousDuel) {
    beginDuel(tansy, cobb);
    tansy.giveUp();
    // Waits until the first duel is over, so that the report refers to a finished duel.
    cobb.skipTo("inf_fight_result");
    const Json report =
        tansy.client.ask("api/pvp/end_ladder", R"({"get_city_jeton":0,"win":false,"is_bot":false})");

    // A `Duelist` always creates a new player, so `tansyAgain` then takes over Tansy's uid.
    Duelist tansyAgain(server, "A new player"), osric(server, "Osric");
    // Must happen before `beginDuel`, because the search sends this uid.
    tansyAgain.client.uid = tansy.client.uid;
    beginDuel(tansyAgain, osric);
    EXPECT_EQ(tansy.client.askAgain()["data"], report["data"]);
    // If the repeated report had counted as a defeat in the new duel, Osric would already have won
    // and the next check would fail.
    osric.giveUp();
    EXPECT_EQ(tansyAgain.skipTo("inf_fight_result")["winner"], tansy.client.uid);
}

namespace {

// `cobb` is held by a pointer so that a test can destroy the device in mid-duel, which closes its
// connection without a word to the server.
class EliteDuel : public testing::Test {
protected:
    DuelServer server;
    Duelist tansy{server, "Tansy", "/arena/"};
    std::unique_ptr<Duelist> cobb = std::make_unique<Duelist>(server, "Cobb", "/arena/");
};

}  // namespace

TEST_F(EliteDuel, GivesAllCardsTheSameLevelAndFavour) {
    beginDuel(tansy, *cobb);
    // The team is the `pvp.order` that the constructor of `Duelist` stores. All levels are 8 here,
    // while the ladder duel above shows level 3 for the same "1_card".
    EXPECT_TRUE(contains(tansy.opponent, Json::parse(R"({"team":["5_card","1_card","2_card","3_card"],
                                             "card_lv":[8,8,8,8],"card_favor":[1,1,1,1]})")))
        << tansy.opponent.write();
}

TEST_F(EliteDuel, CountsAsAVictoryIfTheOpponentDisconnects) {
    beginDuel(tansy, *cobb);
    // `fiveBattles` is the number of the task, not of battles. With 4 battles so far, this victory
    // is the fifth and completes it.
    constexpr int fiveBattles = 7, battlesSoFar = 4, experienceForVictory = 10;
    const int experience = storedPlayer(tansy.client).exp;
    changePlayer(tansy.client, [](Player& player) {
        player.dailyTasks = {{.task = fiveBattles, .current = battlesSoFar}};
    });
    cobb.reset();  // closes the connection
    const Json result = tansy.expectNext("inf_fight_result");
    EXPECT_EQ(result["winner"], tansy.client.uid);
    // Here the result itself brings the rewards; the test sends no report like `claimVictory`.
    const Json& update = result["update_userInfo"];
    EXPECT_EQ(update["exp"].integer(), experience + experienceForVictory);
    EXPECT_TRUE(contains(update["daily_task_award"], Json::parse(R"({"diamond":10,"coin":150})")))
        << result.write();
    EXPECT_TRUE(storedPlayer(tansy.client).dailyTasks[0].isDone) << "the reward is paid once";
    EXPECT_EQ(tansy.client.ask("api/arena/check_arena", R"({"kind":"pvp"})")["data"]["win"].integer(), 1);
}
