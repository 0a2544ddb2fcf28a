// How the server decides who has won a duel.
#include <gtest/gtest.h>

#include <functional>
#include <thread>

#include "Duelist.h"

// All ways in which a duel can end. In each case, `one` moves first.
TEST(Referee, PicksTheRightWinner) {
    enum class Winner { One, Other };
    // Lets a little more than ten seconds pass, in which only these players send heartbeats. Reads no frames
    // at the end, because the duel may be over.
    const auto waitTenSeconds = [](TestServer& server, auto&... present) {
        for (int i = 0; i < 2; ++i) {
            (present.settle(), ...);
            server.control("clock", Json::parse(R"({"add":6})"));
        }
    };
    // The opponent stays connected but does not contradict.
    const auto moveAndClaim = [&](TestServer& server, Duelist& one, Duelist& other) {
        one.command(move);
        one.claim(one.client.uid);
        for (int i = 0; i < 2; ++i) waitTenSeconds(server, one, other);
    };
    const struct {
        const char* name;
        std::function<void(TestServer&, Duelist&, Duelist&)> happens;
        Winner winner;
        const char* reason;
    } cases[] = {
        {"gives up", [](TestServer&, Duelist& one, Duelist&) { one.send("req_cancel_pvp"); }, Winner::Other,
         "cancel-fighting"},
        {"reports a duel that is still open",
         [](TestServer&, Duelist& one, Duelist&) {
             const Json reply =
                 one.client.ask("api/pvp/end_ladder", R"({"get_city_jeton":0,"win":true,"is_bot":false})");
             EXPECT_EQ(reply["data"]["exp"].integer(), 4) << reply.write();
         },
         Winner::Other, "cancel-fighting"},
        {"claims to have won, and the other agrees",
         [](TestServer&, Duelist& one, Duelist& other) {
             one.claim(one.client.uid);
             other.claim(one.publicId);
         },
         Winner::One, "normal"},
        {"claims to have won, and the other still moves",
         [](TestServer&, Duelist& one, Duelist& other) {
             one.command(move);
             one.claim(one.client.uid);
             one.settle();
             other.await("inf_fight_command");
             other.command(takeTurn);
             other.command(move);
         },
         Winner::Other, "normal"},
        {"claims to have won, and the other says nothing",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             fightForAWhile(one, other, 4);
             moveAndClaim(server, one, other);
         },
         Winner::One, "normal"},
        {"claims to have won, but the other reports enough life",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             fightForAWhile(one, other, 5);
             moveAndClaim(server, one, other);
             one.send("req_cancel_pvp");
         },
         Winner::Other, "cancel-fighting"},
        {"claims to have won, but the other takes the turn",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             fightForAWhile(one, other, 4);
             one.command(move);
             one.settle();
             other.command(takeTurn);
             one.claim(one.client.uid);
             for (int i = 0; i < 2; ++i) waitTenSeconds(server, one, other);
             one.send("req_cancel_pvp");
         },
         Winner::Other, "cancel-fighting"},
        {"claims to have won after a single move",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             moveAndClaim(server, one, other);
             one.send("req_cancel_pvp");
         },
         Winner::Other, "cancel-fighting"},
        {"loses the connection for a moment after the final attack",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             one.command(move);
             one.settle();
             waitTenSeconds(server, other);
             other.claim(one.publicId);
         },
         Winner::One, "normal"},
        {"claims to have won and loses the connection",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             fightForAWhile(one, other, 4);
             one.command(move);
             one.claim(one.client.uid);
             one.settle();
             for (int i = 0; i < 2; ++i) waitTenSeconds(server, other);
         },
         Winner::One, "normal"},
        {"is silent for more than ten seconds, then admits the defeat",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             one.settle();
             waitTenSeconds(server, other);
             // gives the server time to check for silence
             std::this_thread::sleep_for(std::chrono::seconds(1));
             one.claim(other.publicId);
         },
         Winner::Other, "normal"},
        {"loses the connection for good",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             one.command(move);
             one.settle();
             for (int i = 0; i < 2; ++i) waitTenSeconds(server, other);
             server.control("clock", Json::parse(R"({"add":6})"));
         },
         Winner::Other, "network-error: msg is None"},
        {"claims to have won without an attack",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             one.command(move);
             one.command(reportOfLife(10));
             one.claim(one.client.uid);
             waitTenSeconds(server, one, other);
             other.send("req_cancel_pvp");
         },
         Winner::One, "cancel-fighting"},
        {"has more life left in the last round",
         [](TestServer&, Duelist& one, Duelist& other) {
             one.command(reportOfLife(10));
             other.await("inf_fight_command");
             Duelist *mover = &one, *next = &other;
             for (int turn = 1; turn < 80; ++turn, std::swap(mover, next)) {
                 if (turn == 1) mover->claim(next->publicId, "reach_max_round");  // too early
                 mover->command(move);
                 next->await("inf_fight_command");
                 next->command(takeTurn);
                 mover->await("inf_fight_command");
             }
             one.claim(other.publicId, "reach_max_round");
         },
         Winner::One, "reach_max_round"},
        {"sends invalid commands",
         [](TestServer&, Duelist& one, Duelist&) {
             for (int i = 0; i < 10; ++i) one.command("{}");
         },
         Winner::Other, "cancel-fighting"},
        {"has an opponent who moves out of turn",
         [](TestServer&, Duelist&, Duelist& other) {
             for (int i = 0; i < 10; ++i) other.command(move);
         },
         Winner::One, "cancel-fighting"},
        {"sends too many frames", [](TestServer&, Duelist& one, Duelist&) { one.beat(1000); }, Winner::Other,
         "cancel-fighting"},
        {"sends too much data",
         [](TestServer&, Duelist& one, Duelist&) {
             const Json words =
                 Json::object({{"command", "CMD_SynControlRight"}, {"x", std::string(50'000, 'x')}});
             for (int i = 0; i < 100; ++i) one.command(words.write());
         },
         Winner::Other, "cancel-fighting"},
        {"sends commands in the wrong order",
         [](TestServer&, Duelist& one, Duelist&) {
             const auto stage = [&](int number) {
                 one.send("req_fight_command",
                          Json::object({{"command", "CMD_ChangeStage"}, {"stage", number}}));
             };
             const auto cast = [&](int card) {
                 one.send("req_fight_command", Json::object({{"command", "CMD_FightSkill"},
                                                             {"csIndex", card},
                                                             {"tcsIndex", -1},
                                                             {"tsushIndex", -1},
                                                             {"ranNUM", Json::list()}}));
             };
             for (int wrong : {5, 7, 8}) stage(wrong);  // the first turn has already started
             for (int notHis : {-1, 10}) cast(notHis);
             stage(6);
             stage(6);
             stage(7);
             one.command(move);
             for (int wrong : {5, 8}) stage(wrong);
             one.command(takeTurn);  // this player already has the turn
             one.command(R"({"command":"CMD_SetTurnStage","stage":true})");
         },
         Winner::Other, "cancel-fighting"},
        {"acts again and again before the other can respond",
         [](TestServer&, Duelist& one, Duelist&) {
             for (int i = 0; i < 40; ++i) one.command(move);
         },
         Winner::Other, "cancel-fighting"},
        {"holds the other up with meaningless commands",
         [](TestServer&, Duelist& one, Duelist&) {
             one.command(move);
             for (int i = 0; i < 30; ++i) one.command(R"({"command":"CMD_SynControlRight"})");
         },
         Winner::Other, "cancel-fighting"},
        {"sends a number that is too large for JSON",
         [](TestServer& server, Duelist& one, Duelist& other) {
             one.socket.send(R"({"msgtype":"req_fight_command",
                 "data":{"command":"CMD_MoveCell","cell":0,"tocell":1,"x":2e308}})");
             stopPlaying(server, one, other);
         },
         Winner::Other, "Too long time no-msg-in-or-out"},
        {"takes nearly all the time in each turn",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             for (int turn = 1; turn <= 4; ++turn) {
                 for (int i = 0; i < 7; ++i) waitTenSeconds(server, one, other);
                 one.command(move);
                 if (turn == 4) return;
                 other.await("inf_fight_command");
                 for (const char* word : {takeTurn, move}) {
                     other.command(word);
                     one.await("inf_fight_command");
                 }
                 one.command(takeTurn);
                 other.await("inf_fight_command");
             }
         },
         Winner::Other, "Too long time no-msg-in-or-out"},
        {"keeps the turn with meaningless commands",
         [](TestServer& server, Duelist& one, Duelist& other) {
             for (int i = 0; i < 21; ++i) {
                 one.command(R"({"command":"CMD_SynControlRight"})");
                 one.settle();
                 other.settle();
                 server.control("clock", Json::parse(R"({"add":9})"));
             }
         },
         Winner::Other, "Too long time no-msg-in-or-out"},
        {"moves, but the other never takes the turn",
         [](TestServer& server, Duelist& one, Duelist& other) {
             one.command(move);
             stopPlaying(server, one, other);
         },
         Winner::One, "Too long time no-msg-in-or-out"},
        {"gives up after the machine's clock was set forward",
         [](TestServer& server, Duelist& one, Duelist&) {
             server.control("clock", Json::parse(R"({"jump":3600})"));
             std::this_thread::sleep_for(std::chrono::seconds(1));
             one.send("req_cancel_pvp");
         },
         Winner::Other, "cancel-fighting"},
        {"never finishes loading the battle",
         [](TestServer& server, Duelist&, Duelist& other) {
             server.control("clock", Json::parse(R"({"add":39})"));
             other.settle();
             server.control("clock", Json::parse(R"({"add":5})"));
         },
         Winner::Other, "network-error: msg is None"},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        TestServer server;
        Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
        begin(tansy, cobb);
        const auto [one, other] = inOrder(tansy, cobb);
        test.happens(server, one, other);
        const Json result = one.await("inf_fight_result");
        const bool hasOneWon = test.winner == Winner::One;
        EXPECT_EQ(result["winner"], hasOneWon ? one.client.uid : other.publicId);
        EXPECT_EQ(result["end_reason"], test.reason);
        EXPECT_EQ(other.await("inf_fight_result")["winner"], hasOneWon ? one.publicId : other.client.uid);
    }
}

// The two devices contradict each other. The player with more disputes in the past loses.
TEST(Referee, PrefersThePlayerWithFewerDisputes) {
    const struct {
        const char* name;
        std::function<void(TestServer&, Duelist&, Duelist&)> happens;
    } disputes[] = {
        {"both claim to have won",
         [](TestServer&, Duelist& one, Duelist& other) {
             one.claim(one.client.uid);
             other.claim(other.client.uid);
         }},
        {"one claims to have won, and much later the other acts",
         [](TestServer& server, Duelist& one, Duelist& other) {
             fightForAWhile(one, other, 10);
             one.command(move);
             one.claim(one.client.uid);
             one.settle();
             server.control("clock", Json::parse(R"({"add":20})"));
             one.settle();
             other.command(takeTurn);
             other.command(
                 R"({"command":"CMD_FightSkill","csIndex":0,"tcsIndex":-1,"tsushIndex":-1,"ranNUM":[]})");
         }},
        {"neither player continues",
         [](TestServer& server, Duelist& one, Duelist& other) {
             one.command(move);
             one.settle();
             other.command(R"({"command":"CMD_SynControlRight"})");
             stopPlaying(server, one, other);
         }},
    };
    for (const auto& dispute : disputes) {
        for (bool isFirstHonest : {true, false}) {
            SCOPED_TRACE(dispute.name);
            TestServer server;
            Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
            begin(tansy, cobb);
            const auto [one, other] = inOrder(tansy, cobb);
            Duelist &honest = isFirstHonest ? one : other, &liar = isFirstHonest ? other : one;
            honest.client.change(R"({"counts":{"duels_disputed":1}})");
            liar.client.change(R"({"counts":{"duels_disputed":2}})");
            dispute.happens(server, one, other);
            EXPECT_EQ(honest.await("inf_fight_result")["winner"], honest.client.uid);
            EXPECT_EQ(liar.await("inf_fight_result")["winner"], honest.publicId);
            EXPECT_EQ(honest.client.stored()["counts"]["duels_disputed"], 2);
            EXPECT_EQ(liar.client.stored()["counts"]["duels_disputed"], 3);
        }
    }
}
