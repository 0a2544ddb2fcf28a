#include <gtest/gtest.h>

#include <memory>
#include <thread>

#include "Duelist.h"

namespace {

constexpr const char* teamOfTwo =
    R"({"teams":[{"cards":["1_card","","2_card",""],"flag":"0"}],"cur_team_index":0})";

}  // namespace

TEST(Duel, IntroducesTheOpponents) {
    TestServer server;
    Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
    cobb.client.change(teamOfTwo);
    cobb.client.change(R"({"battle":{"type":"invade","opponent":{"cup":100}}})");
    begin(tansy, cobb);
    EXPECT_EQ(cobb.client.stored()["war"]["cup"], 93) << "the open battle counts as lost";
    EXPECT_TRUE(contains(
        tansy.opponent,
        Json::parse(R"({"name":"Cobb","lv":20,"picture":0,"capital":"0","team":["1_card","","2_card",""],
        "card_lv":[3,1,1,1],"card_favor":[0,0],"nature_5":0,"team_index":"0","team_index_lv":1,"city_lv":1})")))
        << tansy.opponent.write();
}

TEST(Duel, GivesBothPlayersTheSameBoardAndColours) {
    TestServer server;
    Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
    begin(tansy, cobb);
    const bool tansyBegins = tansy.start["attacker"] == tansy.client.uid;
    EXPECT_EQ(tansy.start["attacker"], tansyBegins ? tansy.client.uid : cobb.publicId);
    EXPECT_EQ(cobb.start["attacker"], tansyBegins ? tansy.publicId : cobb.client.uid);
    EXPECT_EQ(tansy.start["init_beads"].size(), 64u);
    EXPECT_NE(tansy.start["init_beads"], easyBoard());
    EXPECT_EQ(tansy.start["init_beads"], cobb.start["init_beads"]);
    EXPECT_EQ(tansy.start["sequence"].size(), 200u);
    EXPECT_EQ(tansy.start["sequence"], cobb.start["sequence"]);

    // It does not matter who asks for more colours first and how often.
    const auto ask = [](Duelist& player) {
        player.send("req_random_sequence");
        return player.expect("inf_random_sequence")["sequence"];
    };
    const Json first = ask(tansy), second = ask(tansy);
    EXPECT_EQ(first.size(), 50u);
    EXPECT_NE(first, second);
    EXPECT_EQ(ask(cobb), first);
    EXPECT_EQ(ask(cobb), second);
}

TEST(Duel, PassesOnOnlyValidCommands) {
    TestServer server;
    Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
    begin(tansy, cobb);
    const auto [first, second] = inOrder(tansy, cobb);
    const char* const invalid[] = {
        R"({"command":"CMD_MoveCell","cell":7,"tocell":8})",   // the end of a row and the start of the next
        R"({"command":"CMD_MoveCell","cell":-1,"tocell":0})",  // no such cell
        R"({"command":"CMD_ChangeStage","stage":4})",          // the stages of a turn are 5 to 7
        R"({"command":"CMD_Cheat"})",                          // no such command
        // a fifth card
        R"({"command":"CMD_FightSkill","csIndex":4,"tcsIndex":-1,"tsushIndex":-1,"ranNUM":[]})"};
    for (const char* command : invalid) first.command(command);
    second.command(move);      // it is not this player's turn
    second.command(takeTurn);  // the turn can only be taken after the opponent's move
    for (Duelist* player : {&first, &second}) {
        player->beat(1);
        player->expect("inf_heart_beat");  // and nothing else
    }

    for (const char* valid :
         {R"({"command":"CMD_MoveCell","cell":8,"tocell":0})",
          R"({"command":"CMD_FightSkill","csIndex":3,"tcsIndex":13,"tsushIndex":63,"ranNUM":[5]})"}) {
        first.command(valid);
        EXPECT_EQ(second.expect("inf_fight_command"), Json::parse(valid));
    }
    // A board without a possible move is shuffled, but only to cells that exist.
    const std::string shuffle =
        R"({"command":"CMD_MoveActionOver","IsFreshTable":true,"EnMyCSDArray":[],"MyCSDArray":[],
            "FreshTableAction":{"63":)";
    for (const char* source : {"64}}", "0}}"}) first.command(shuffle + source);
    EXPECT_EQ(second.expect("inf_fight_command"), Json::parse(shuffle + "0}}"));
    // A skill that changes nearly all gems uses hundreds of random numbers.
    std::string cast = R"({"command":"CMD_FightSkill","csIndex":1,"tcsIndex":-1,"tsushIndex":-1,"ranNUM":[0)";
    for (int drawn = 0; drawn < 600; ++drawn) cast += ",63";
    cast += "]}";
    first.command(cast);
    EXPECT_EQ(second.expect("inf_fight_command"), Json::parse(cast));
    for (const char* valid : {takeTurn, move}) {
        second.command(valid);
        EXPECT_EQ(first.expect("inf_fight_command"), Json::parse(valid));
    }
}

// The server's result counts, no matter what the loser reports. A repeated report gets the same reply.
TEST(Duel, DoesNotBelieveFalseReports) {
    TestServer server;
    Duelist loser(server, "Tansy"), winner(server, "Cobb");
    winner.client.change(teamOfTwo);
    begin(loser, winner);
    loser.claim(winner.publicId);
    EXPECT_EQ(loser.expect("inf_fight_result")["winner"], winner.publicId);
    EXPECT_TRUE(contains(winner.expect("inf_fight_result"),
                         Json::object({{"winner", winner.client.uid}, {"end_reason", "normal"}})));
    loser.send("ans_fight_result");
    winner.send("ans_fight_result");
    EXPECT_TRUE(loser.socket.closes() && winner.socket.closes());

    const char* claimsVictory = R"({"get_city_jeton":2,"win":true,"is_bot":false})";
    const Json lost = loser.client.ask("api/pvp/end_ladder", claimsVictory);
    EXPECT_TRUE(contains(lost["data"], Json::parse(R"({"light_star":0,"exp":4,"get_city_jeton":2})")))
        << lost.write();
    const Json won = winner.client.ask("api/pvp/end_ladder", claimsVictory);
    EXPECT_TRUE(contains(
        won,
        Json::parse(
            R"({"data":{"light_star":1,"exp":10},"update_userInfo":{"stamina":94,"cities":{"0":{"jeton":402}}}})")))
        << won.write();
    EXPECT_EQ(winner.client.ask("api/pvp/end_ladder", claimsVictory)["data"], won["data"]);
    EXPECT_EQ(winner.client.stored()["cities"]["0"]["jeton"].integer(), 402);
    EXPECT_EQ(winner.client.stored()["cards"]["1_card"]["exp"], 1) << "a victory raises the cards' favour";
    EXPECT_EQ(loser.received.find(winner.client.uid), std::string::npos) << "uids are secret";
    EXPECT_EQ(winner.received.find(loser.client.uid), std::string::npos);
}

// One player has lost the connection when the other one gives up.
TEST(Duel, ResultWaitsForAPlayerWhoReconnects) {
    TestServer server;
    Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
    begin(tansy, cobb);
    cobb.send("req_cancel_pvp");
    cobb.expect("inf_fight_result");
    cobb.send("ans_fight_result");
    server.control("clock", Json::parse(R"({"add":20})"));
    std::this_thread::sleep_for(std::chrono::seconds(1));  // gives the server time to close idle connections
    EXPECT_EQ(tansy.expect("inf_fight_result")["winner"], tansy.client.uid);
    tansy.beat(1);
    tansy.expect("inf_heart_beat");
    tansy.send("ans_fight_result");
    EXPECT_TRUE(tansy.socket.closes() && cobb.socket.closes());
}

TEST(Duel, CountsForTheEliteArena) {
    TestServer server;
    Duelist one(server, "Tansy", "/arena/");
    auto other = std::make_unique<Duelist>(server, "Cobb", "/arena/");
    begin(one, *other);
    EXPECT_TRUE(contains(
        one.opponent,
        Json::parse(
            R"({"team":["5_card","1_card","2_card","3_card"],"card_lv":[8,8,8,8],"card_favor":[1,1,1,1]})")))
        << one.opponent.write();
    // one battle is missing for the task "Fight five battles"
    one.client.change(R"({"dailyTasks":[{"task":7,"current":4}]})");
    other.reset();  // this player's battery is empty
    const Json result = one.expect("inf_fight_result");
    EXPECT_EQ(result["winner"], one.client.uid);
    EXPECT_TRUE(contains(result["update_userInfo"],
                         Json::parse(R"({"exp":1682,"daily_task_award":{"diamond":10,"coin":150}})")))
        << result.write();
    EXPECT_TRUE(one.client.stored()["dailyTasks"][0]["isDone"].flag()) << "the reward is paid once";
    EXPECT_EQ(one.client.ask("api/arena/check_arena", R"({"kind":"pvp"})")["data"]["win"].integer(), 1);
}

// A player loses the connection during the search and comes back on another one. The old one must not disturb
// anybody.
TEST(Duel, SearchingAgainReplacesTheOldConnection) {
    TestServer server;
    Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
    tansy.seek();
    SocketClient line(server.socketPort(), "/ladder/");
    line.send(
        Json::object({{"msgtype", "req_pvp"}, {"data", Json::object({{"uid", tansy.client.uid}})}}).write());
    EXPECT_EQ(Json::parse(line.next())["msgtype"], "rsp_pvp");
    EXPECT_TRUE(tansy.socket.closes());

    cobb.seek();
    cobb.expect("inf_readying_pvp");
    cobb.send("ans_readying_pvp");
    cobb.settle();
    server.control("clock", Json::parse(R"({"add":11})"));
    cobb.expect("rsp_pvp");
    EXPECT_TRUE(line.closes());

    auto osric = std::make_unique<Duelist>(server, "Osric");
    osric->seek();
    cobb.expect("inf_readying_pvp");
    osric.reset();
    cobb.expect("rsp_pvp");
}

// The player changes the team on a second phone while the first one searches.
TEST(Duel, UsesTheTeamFromTheStartOfTheSearch) {
    for (const char* path : {"/ladder/", "/arena/"}) {
        TestServer server;
        Duelist tansy(server, "Tansy", path), cobb(server, "Cobb", path);
        const Json team = Json::list({"5_card", "1_card", "2_card", "3_card"});
        const auto change = [&](const Json& cards, const char* flag) {
            const Json teams = Json::list({Json::object({{"cards", cards}, {"flag", flag}})});
            const Json run = Json::object({{"order", cards}, {"flag", flag}});
            tansy.client.change(Json::object({{"teams", teams}, {"pvp", run}}).write());
        };
        change(team, "1");
        tansy.seek();
        change(Json::list({"1_card", "", "", ""}), "0");
        cobb.seek();
        for (Duelist* player : {&tansy, &cobb}) {
            player->expect("inf_readying_pvp");
            player->send("ans_readying_pvp");
        }
        const Json opponent = cobb.expect("inf_opponent_information");
        EXPECT_EQ(opponent["team"], team) << path;
        EXPECT_EQ(opponent["team_index"], "1") << path << ": its flag";
    }
}

// Searching during a duel loses the duel, and with it the last life in the arena.
TEST(Duel, CannotStartAfterTheLastDefeatOfARun) {
    TestServer server;
    Duelist one(server, "Tansy", "/arena/"), other(server, "Cobb", "/arena/");
    one.client.change(R"({"pvp":{"lose":1}})");
    begin(one, other);
    SocketClient line(server.socketPort(), "/arena/");
    line.send(
        Json::object({{"msgtype", "req_pvp"}, {"data", Json::object({{"uid", one.client.uid}})}}).write());
    EXPECT_EQ(other.expect("inf_fight_result")["winner"], other.client.uid);
    EXPECT_TRUE(line.closes());
}

// Because of a slow connection, the report of the last duel is repeated during the next one.
TEST(Duel, ARepeatedReportDoesNotEndTheNextDuel) {
    TestServer server;
    Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
    begin(tansy, cobb);
    tansy.send("req_cancel_pvp");
    cobb.await("inf_fight_result");
    const Json report =
        tansy.client.ask("api/pvp/end_ladder", R"({"get_city_jeton":0,"win":false,"is_bot":false})");

    Duelist again(server, "Tansy again"), osric(server, "Osric");
    again.client.uid = tansy.client.uid;
    begin(again, osric);
    EXPECT_EQ(tansy.client.askAgain()["data"], report["data"]);
    osric.send("req_cancel_pvp");
    EXPECT_EQ(again.await("inf_fight_result")["winner"], tansy.client.uid);
}

TEST(Duel, SkipsPlayersWhoWereDeleted) {
    TestServer server;
    Duelist lost(server, "Osric");
    lost.seek();
    server.control("reset");
    Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
    tansy.seek();
    EXPECT_TRUE(lost.socket.closes());
    cobb.seek();
    cobb.expect("inf_readying_pvp");
}

TEST(Duel, RejectsPlayersWhoCannotFight) {
    TestServer server;
    // The ladder is still locked, or the player has too little stamina or no team.
    const char* patches[] = {R"({"lv":2})", R"({"stamina":1})", R"({"teams":[]})"};
    for (const char* patch : patches) {
        Duelist other(server, patch);
        other.client.change(patch);
        other.send("req_pvp", Json::object({{"uid", other.client.uid}}));
        EXPECT_TRUE(other.socket.closes()) << patch;
    }
}

// Players of the lowest grade, 15, meet one of grade 10 after ten seconds and one of any grade after twelve.
TEST(Duel, PairsDifferentGradesAfterAWhile) {
    TestServer server;
    for (const auto& [grade, seconds] : {std::pair(10, 10), std::pair(1, 12)}) {
        const std::string name = "Of grade " + std::to_string(grade);
        Duelist novice(server, (name + "'s novice").c_str()), master(server, name.c_str());
        // The stored stamina is too low for a duel, but enough has recovered since then.
        master.client.change(R"({"stamina":1,"next_recover_stamina_time":1700000000})");
        master.client.change(Json::object({{"ladder", Json::object({{"grade", grade}})}}).write());
        novice.seek();
        master.seek();
        server.control("clock", Json::object({{"add", seconds - 1}}));
        EXPECT_EQ(master.socket.next(0.6), "");
        server.control("clock", Json::parse(R"({"add":1})"));
        master.expect("inf_readying_pvp");
        novice.expect("inf_readying_pvp");
        // Neither player answers, so both return to the team screen.
        server.control("clock", Json::parse(R"({"add":11})"));
        EXPECT_TRUE(master.socket.closes() && novice.socket.closes());
    }
}

// Chat connections may stay silent, because some players only read.
TEST(Duel, ClosesConnectionsThatNeverAskForADuel) {
    TestServer server;
    SocketClient silent(server.socketPort(), "/arena/"), listener(server.socketPort(), "/chat/");
    listener.next();
    server.control("clock", Json::parse(R"({"add":11})"));
    EXPECT_TRUE(silent.closes());
    EXPECT_FALSE(listener.closes(0.5));
}
