#include <gtest/gtest.h>

#include <thread>

#include "RequestCases.h"
#include "SocketClient.h"
#include "TestServer.h"

namespace {

// Stops the server's clock, so that no timeout is reached on a slow machine. Tests move the time on
// themselves.
TestServer& stopped(TestServer& server) {
    server.control("clock", Json::parse(R"({"stop":true})"));
    return server;
}

// A player's device in a duel.
class Duelist {
public:
    Duelist(TestServer& server, const char* name, const char* path = "/ladder/")
        : client(stopped(server)), socket(server.socketPort(), path) {
        client.logInAs(grownPlayer);
        client.change(
            Json::object(
                {{"name", name},
                 {"pvp", Json::parse(R"({"step":5,"order":["5_card","1_card","2_card","3_card"]})")}})
                .write()
                .c_str());
    }

    void send(const char* type, const Json& data = Json::object()) {
        socket.send(
            Json::object(
                {{"msgtype", type}, {"timestamp", 1}, {"errorcode", 0}, {"errormsg", ""}, {"data", data}})
                .write());
    }
    void command(const char* json) { send("req_fight_command", Json::parse(json)); }
    void claim(const std::string& winner, const char* reason = "normal") {
        send("req_end_fight", Json::object({{"winner", winner}, {"end_reason", reason}}));
    }
    // Returns the data of the next frame, which must have this type.
    Json expect(const char* type) {
        const std::string text = socket.next();
        received += text;
        const Json frame = Json::parse(text);
        EXPECT_EQ(frame["msgtype"].text(), type) << text;
        EXPECT_FALSE(frame.has("errormsg"));
        return frame["data"];
    }
    // Returns the data of the next frame of this type. Skips all others.
    Json await(const std::string& type) {
        for (std::string text = socket.next(); !text.empty(); text = socket.next()) {
            const Json frame = Json::parse(text);
            if (frame["msgtype"].text() == type) return frame["data"];
        }
        return {};
    }
    void beat(int times) {
        for (int i = 0; i < times; ++i) send("req_heart_beat");
    }
    // Waits until the server has handled everything that this device has sent.
    void settle() {
        beat(1);
        await("inf_heart_beat");
    }
    void seek() {
        send("req_pvp", Json::object({{"uid", client.uid}}));
        expect("rsp_pvp");
    }

    TestClient client;
    SocketClient socket;
    std::string received, publicId;
    Json opponent, start;
};

// A valid board with many moves, which would help the player who proposes it.
Json easyBoard() {
    Json board = Json::list();
    for (int cell = 0; cell < 64; ++cell) board.add((cell / 8 + cell / 2) % 2);
    return board;
}

// Takes both players from the search to the start of the fight.
void begin(Duelist& one, Duelist& other) {
    one.seek();
    other.seek();
    for (Duelist* player : {&one, &other}) {
        player->expect("inf_readying_pvp");
        player->send("ans_readying_pvp");
    }
    for (Duelist* player : {&one, &other}) {
        player->opponent = player->expect("inf_opponent_information");
        player->send("ans_opponent_information", Json::object({{"init_beads", easyBoard()}}));
    }
    for (Duelist* player : {&one, &other}) player->start = player->expect("inf_start_fight");
    one.publicId = other.opponent["uid"].text();
    other.publicId = one.opponent["uid"].text();
}

// Returns the two players, the one who moves first in front.
std::pair<Duelist&, Duelist&> inOrder(Duelist& one, Duelist& other) {
    if (one.start["attacker"] == one.client.uid) return {one, other};
    return {other, one};
}

constexpr const char* report = R"({"command":"CMD_MoveActionOver","IsFreshTable":false,
    "EnMyCSDArray":[{"arrayID":0,"c_hp":%s,"c_attack":1,"c_arror":1,"c_magic":1,"c_cast":1,"debuffArray":[]}],
    "MyCSDArray":[{"arrayID":10,"c_hp":9,"c_attack":1,"c_arror":1,"c_magic":1,"c_cast":1,"debuffArray":[2]}]})";

constexpr const char* move = R"({"command":"CMD_MoveCell","cell":0,"tocell":1})";
constexpr const char* takeTurn = R"({"command":"CMD_SetTurnStage","stage":false})";

std::string reportOfLife(const char* life) {
    std::string text = report;
    return text.replace(text.find("%s"), 2, life);
}

// Plays three turns each. At the end, the player who moved second reports this much life.
void fightForAWhile(Duelist& one, Duelist& other, const char* lifeAtTheEnd) {
    Duelist *mover = &one, *next = &other;
    for (int turn = 1; turn <= 6; ++turn, std::swap(mover, next)) {
        mover->command(reportOfLife(turn < 6 ? "10" : lifeAtTheEnd).c_str());
        next->await("inf_fight_command");
        mover->command(move);
        next->await("inf_fight_command");
        next->command(takeTurn);
        mover->await("inf_fight_command");
    }
}

// Both players stay connected, but neither of them continues.
void stopPlaying(TestServer& server, Duelist& one, Duelist& other) {
    for (int i = 0; i < 11; ++i) {
        one.settle();
        other.settle();
        server.control("clock", Json::parse(R"({"add":9})"));
    }
}

}  // namespace

TEST(Duel, PairsTwoPlayersAndPassesTheirMovesOn) {
    TestServer server;
    Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
    cobb.client.change(R"({"teams":[{"cards":["1_card","","2_card",""],"flag":"0"}],"cur_team_index":0,
        "battle":{"type":"invade","opponent":{"cup":100}}})");
    begin(tansy, cobb);
    EXPECT_EQ(cobb.client.stored()["war"]["cup"], 93) << "the open battle counts as lost";
    EXPECT_TRUE(contains(
        tansy.opponent,
        Json::parse(R"({"name":"Cobb","lv":20,"picture":0,"capital":"0","team":["1_card","","2_card",""],
        "card_lv":[3,1,1,1],"card_favor":[0,0],"nature_5":0,"team_index":"0","team_index_lv":1,"city_lv":1})")))
        << tansy.opponent.write();

    // Both players have the same first mover, board and colours.
    const bool tansyBegins = tansy.start["attacker"] == tansy.client.uid;
    EXPECT_EQ(tansy.start["attacker"], tansyBegins ? tansy.client.uid : cobb.publicId);
    EXPECT_EQ(cobb.start["attacker"], tansyBegins ? tansy.publicId : cobb.client.uid);
    EXPECT_EQ(tansy.start["init_beads"].size(), 64u);
    EXPECT_NE(tansy.start["init_beads"], easyBoard());
    EXPECT_EQ(tansy.start["init_beads"], cobb.start["init_beads"]);
    EXPECT_EQ(tansy.start["sequence"].size(), 200u);
    EXPECT_EQ(tansy.start["sequence"], cobb.start["sequence"]);

    // Both players read the same colours, no matter who asks first and how often.
    Json colours[2] = {Json::list(), Json::list()};
    const auto ask = [&](Duelist& player, Json& list) {
        player.send("req_random_sequence");
        const Json more = player.expect("inf_random_sequence")["sequence"];
        for (const Json& colour : more.items()) list.add(colour);
    };
    ask(tansy, colours[0]);
    ask(tansy, colours[0]);
    ask(cobb, colours[1]);
    ask(cobb, colours[1]);
    EXPECT_EQ(colours[0].size(), 100u);
    EXPECT_EQ(colours[0], colours[1]);

    tansy.send("req_heart_beat", Json::parse(R"({"chc":0})"));
    tansy.expect("inf_heart_beat");
    // Invalid moves, cards and commands are not passed on.
    for (const char* bad :
         {R"({"command":"CMD_MoveCell","cell":7,"tocell":8})",
          R"({"command":"CMD_MoveCell","cell":-1,"tocell":0})", R"({"command":"CMD_ChangeStage","stage":4})",
          R"({"command":"CMD_Cheat"})",
          R"({"command":"CMD_FightSkill","csIndex":4,"tcsIndex":-1,"tsushIndex":-1,"ranNUM":[]})"}) {
        tansy.command(bad);
    }
    Duelist &first = tansyBegins ? tansy : cobb, &second = tansyBegins ? cobb : tansy;
    second.command(move);      // it is not this player's turn
    second.command(takeTurn);  // the turn can only be taken after the opponent's move
    second.beat(1);
    second.expect("inf_heart_beat");
    for (const char* good :
         {R"({"command":"CMD_MoveCell","cell":8,"tocell":0})",
          R"({"command":"CMD_FightSkill","csIndex":3,"tcsIndex":13,"tsushIndex":63,"ranNUM":[5]})"}) {
        first.command(good);
        EXPECT_EQ(second.expect("inf_fight_command"), Json::parse(good));
    }
    // A board without a possible move is shuffled, but only to cells that exist.
    const std::string shuffle =
        R"({"command":"CMD_MoveActionOver","IsFreshTable":true,"EnMyCSDArray":[],"MyCSDArray":[],
            "FreshTableAction":{"63":)";
    for (const char* source : {"64}}", "0}}"}) first.command((shuffle + source).c_str());
    EXPECT_EQ(second.expect("inf_fight_command"), Json::parse(shuffle + "0}}"));
    // A skill that changes nearly all gems uses hundreds of random numbers.
    std::string draws =
        R"({"command":"CMD_FightSkill","csIndex":1,"tcsIndex":-1,"tsushIndex":-1,"ranNUM":[0)";
    for (int drawn = 0; drawn < 600; ++drawn) draws += ",63";
    first.command((draws += "]}").c_str());
    EXPECT_EQ(second.expect("inf_fight_command"), Json::parse(draws));
    for (const char* good : {takeTurn, move}) {
        second.command(good);
        EXPECT_EQ(first.expect("inf_fight_command"), Json::parse(good));
    }

    tansy.claim(cobb.publicId);
    EXPECT_EQ(tansy.expect("inf_fight_result")["winner"], cobb.publicId);
    EXPECT_TRUE(contains(cobb.expect("inf_fight_result"),
                         Json::object({{"winner", cobb.client.uid}, {"end_reason", "normal"}})));
    tansy.send("ans_fight_result");
    cobb.send("ans_fight_result");
    EXPECT_TRUE(tansy.socket.isClosed() && cobb.socket.isClosed());

    // The server's result counts, no matter what the loser reports. A repeated report gets the same reply.
    const char* lie = R"({"get_city_jeton":2,"win":true,"is_bot":false})";
    const Json lost = tansy.client.ask("api/pvp/end_ladder", lie),
               won = cobb.client.ask("api/pvp/end_ladder", lie);
    EXPECT_TRUE(contains(lost["data"], Json::parse(R"({"light_star":0,"exp":4,"get_city_jeton":2})")))
        << lost.write();
    EXPECT_TRUE(contains(
        won,
        Json::parse(
            R"({"data":{"light_star":1,"exp":10},"update_userInfo":{"stamina":94,"cities":{"0":{"jeton":402}}}})")))
        << won.write();
    EXPECT_EQ(cobb.client.ask("api/pvp/end_ladder", lie)["data"], won["data"]);
    EXPECT_EQ(cobb.client.stored()["cities"]["0"]["jeton"].integer(), 402);
    EXPECT_EQ(cobb.client.stored()["cards"]["1_card"]["exp"], 1) << "a victory raises the cards' favour";
    EXPECT_EQ(tansy.received.find(cobb.client.uid), std::string::npos);
    EXPECT_EQ(cobb.received.find(tansy.client.uid), std::string::npos);
}

// All ways in which a duel can end. In each case, `one` moves first.
TEST(Duel, EndsWithTheRightWinner) {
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
             fightForAWhile(one, other, "4");
             moveAndClaim(server, one, other);
         },
         Winner::One, "normal"},
        {"claims to have won, but the other reports enough life",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             fightForAWhile(one, other, "5");
             moveAndClaim(server, one, other);
             one.send("req_cancel_pvp");
         },
         Winner::Other, "cancel-fighting"},
        {"claims to have won, but the other takes the turn",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             fightForAWhile(one, other, "4");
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
             fightForAWhile(one, other, "4");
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
             one.command(reportOfLife("10").c_str());
             one.claim(one.client.uid);
             waitTenSeconds(server, one, other);
             other.send("req_cancel_pvp");
         },
         Winner::One, "cancel-fighting"},
        {"has more life left in the last round",
         [](TestServer&, Duelist& one, Duelist& other) {
             one.command(reportOfLife("10").c_str());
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
             for (int i = 0; i < 100; ++i) one.command(words.write().c_str());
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
TEST(Duel, APlayerWithFewerDisputesWins) {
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
             fightForAWhile(one, other, "10");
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
    EXPECT_TRUE(tansy.socket.isClosed() && cobb.socket.isClosed());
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
    EXPECT_TRUE(tansy.socket.isClosed());

    cobb.seek();
    cobb.expect("inf_readying_pvp");
    cobb.send("ans_readying_pvp");
    cobb.settle();
    server.control("clock", Json::parse(R"({"add":11})"));
    cobb.expect("rsp_pvp");
    EXPECT_TRUE(line.isClosed());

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
            tansy.client.change(Json::object({{"teams", teams}, {"pvp", run}}).write().c_str());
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
    EXPECT_TRUE(line.isClosed());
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
    EXPECT_TRUE(lost.socket.isClosed());
    cobb.seek();
    cobb.expect("inf_readying_pvp");
}

TEST(Duel, RejectsPlayersWhoCannotFight) {
    TestServer server;
    const char* patches[] = {R"({"lv":2})", R"({"stamina":1})", R"({"teams":[]})"};
    for (const char* patch : patches) {
        Duelist other(server, patch);
        other.client.change(patch);
        other.send("req_pvp", Json::object({{"uid", other.client.uid}}));
        EXPECT_TRUE(other.socket.isClosed()) << patch;
    }
    // Players with very different grades are paired after a while, even those with the best and the lowest
    // grade.
    for (const auto& [grade, seconds] : {std::pair(10, 10), std::pair(1, 12)}) {
        const std::string name = "Of grade " + std::to_string(grade);
        Duelist novice(server, (name + "'s novice").c_str()), master(server, name.c_str());
        master.client.change(R"({"stamina":1,"next_recover_stamina_time":1700000000})");
        master.client.change(Json::object({{"ladder", Json::object({{"grade", grade}})}}).write().c_str());
        novice.seek();
        master.seek();
        server.control("clock", Json::object({{"add", seconds - 1}}));
        EXPECT_EQ(master.socket.next(0.6), "");
        server.control("clock", Json::parse(R"({"add":1})"));
        master.expect("inf_readying_pvp");
        novice.expect("inf_readying_pvp");
        // Neither player answers, so both return to the team screen.
        server.control("clock", Json::parse(R"({"add":11})"));
        EXPECT_TRUE(master.socket.isClosed() && novice.socket.isClosed());
    }

    SocketClient silent(server.socketPort(), "/arena/"), listener(server.socketPort(), "/chat/");
    listener.next();
    server.control("clock", Json::parse(R"({"add":11})"));
    EXPECT_TRUE(silent.isClosed());
    EXPECT_FALSE(listener.isClosed(0.5));
}
