#include <gtest/gtest.h>

#include <thread>

#include "RequestCases.h"
#include "SocketClient.h"
#include "TestServer.h"

namespace {

// The server's time passes only where a test moves it on: on a slow machine nobody falls silent by himself.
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
    // The data of the next frame, which must be of this type.
    Json expect(const char* type) {
        const std::string text = socket.next();
        received += text;
        const Json frame = Json::parse(text);
        EXPECT_EQ(frame["msgtype"].text(), type) << text;
        EXPECT_FALSE(frame.has("errormsg"));
        return frame["data"];
    }
    // The same of the next frame of this type.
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
    // The server has heard all that he has said.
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

// Full, without a run and with many moves: one of its makers would have an easy beginning.
Json easyBoard() {
    Json board = Json::list();
    for (int cell = 0; cell < 64; ++cell) board.add((cell / 8 + cell / 2) % 2);
    return board;
}

// Both players from the first word to the first move.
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

// Whoever moves first, and the other one.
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

// Three turns each. Whoever did not begin says how much life he has left then.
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

// Both are there, and neither goes on.
void fallAsleep(TestServer& server, Duelist& one, Duelist& other) {
    for (int i = 0; i < 11; ++i) {
        one.settle();
        other.settle();
        server.control("clock", Json::parse(R"({"add":9})"));
    }
}

}  // namespace

TEST(Duel, PairsTwoPlayersAndCarriesTheirMoves) {
    TestServer server;
    Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
    cobb.client.change(R"({"teams":[{"cards":["1_card","","2_card",""],"flag":"0"}],"cur_team_index":0,
        "battle":{"type":"invade","opponent":{"cup":100}}})");
    begin(tansy, cobb);
    EXPECT_EQ(cobb.client.stored()["war"]["cup"], 93) << "he has left another battle for this one";
    EXPECT_TRUE(contains(
        tansy.opponent,
        Json::parse(R"({"name":"Cobb","lv":20,"picture":0,"capital":"0","team":["1_card","","2_card",""],
        "card_lv":[3,1,1,1],"card_favor":[0,0],"nature_5":0,"team_index":"0","team_index_lv":1,"city_lv":1})")))
        << tansy.opponent.write();

    // The same first mover, board and colours for both.
    const bool tansyBegins = tansy.start["attacker"] == tansy.client.uid;
    EXPECT_EQ(tansy.start["attacker"], tansyBegins ? tansy.client.uid : cobb.publicId);
    EXPECT_EQ(cobb.start["attacker"], tansyBegins ? tansy.publicId : cobb.client.uid);
    EXPECT_EQ(tansy.start["init_beads"].size(), 64u);
    EXPECT_NE(tansy.start["init_beads"], easyBoard());
    EXPECT_EQ(tansy.start["init_beads"], cobb.start["init_beads"]);
    EXPECT_EQ(tansy.start["sequence"].size(), 200u);
    EXPECT_EQ(tansy.start["sequence"], cobb.start["sequence"]);

    // Whoever asks first and however often: everybody reads the same colours at the same places.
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
    // Far cells, unknown cards and unknown words never reach the other device.
    for (const char* bad :
         {R"({"command":"CMD_MoveCell","cell":7,"tocell":8})",
          R"({"command":"CMD_MoveCell","cell":-1,"tocell":0})", R"({"command":"CMD_ChangeStage","stage":4})",
          R"({"command":"CMD_Cheat"})",
          R"({"command":"CMD_FightSkill","csIndex":4,"tcsIndex":-1,"tsushIndex":-1,"ranNUM":[]})"}) {
        tansy.command(bad);
    }
    Duelist &first = tansyBegins ? tansy : cobb, &second = tansyBegins ? cobb : tansy;
    second.command(move);      // it is not his turn
    second.command(takeTurn);  // nor will it be before the other has moved
    second.beat(1);
    second.expect("inf_heart_beat");
    for (const char* good :
         {R"({"command":"CMD_MoveCell","cell":8,"tocell":0})",
          R"({"command":"CMD_FightSkill","csIndex":3,"tcsIndex":13,"tsushIndex":63,"ranNUM":[5]})"}) {
        first.command(good);
        EXPECT_EQ(second.expect("inf_fight_command"), Json::parse(good));
    }
    // A board without a move is shuffled: into cells that there are.
    const std::string shuffle =
        R"({"command":"CMD_MoveActionOver","IsFreshTable":true,"EnMyCSDArray":[],"MyCSDArray":[],
            "FreshTableAction":{"63":)";
    for (const char* source : {"64}}", "0}}"}) first.command((shuffle + source).c_str());
    EXPECT_EQ(second.expect("inf_fight_command"), Json::parse(shuffle + "0}}"));
    // Whoever turns nearly all gems draws hundreds of numbers.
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

    // What the server saw counts, whatever the loser says; asked twice it says the same.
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
    EXPECT_EQ(cobb.client.stored()["cards"]["1_card"]["exp"], 1) << "his heroes grow fond of him";
    EXPECT_EQ(tansy.received.find(cobb.client.uid), std::string::npos);
    EXPECT_EQ(cobb.received.find(tansy.client.uid), std::string::npos);
}

// Each way in which a duel ends. The one who begins does something; who wins, and why?
TEST(Duel, EndsFairly) {
    // A little more than ten seconds, in which only these are heard. Nothing is read at their end: the duel
    // may be over.
    const auto waitTenSeconds = [](TestServer& server, auto&... present) {
        for (int i = 0; i < 2; ++i) {
            (present.settle(), ...);
            server.control("clock", Json::parse(R"({"add":6})"));
        }
    };
    // The other lives on, but does not contradict.
    const auto moveAndClaim = [&](TestServer& server, Duelist& one, Duelist& other) {
        one.command(move);
        one.claim(one.client.uid);
        for (int i = 0; i < 2; ++i) waitTenSeconds(server, one, other);
    };
    const struct {
        const char* name;
        std::function<void(TestServer&, Duelist&, Duelist&)> happens;
        bool isFirstWinner;
        const char* reason;
    } cases[] = {
        {"gives up", [](TestServer&, Duelist& one, Duelist&) { one.send("req_cancel_pvp"); }, false,
         "cancel-fighting"},
        {"reports a duel that is still open",
         [](TestServer&, Duelist& one, Duelist&) {
             const Json reply =
                 one.client.ask("api/pvp/end_ladder", R"({"get_city_jeton":0,"win":true,"is_bot":false})");
             EXPECT_EQ(reply["data"]["exp"].integer(), 4) << reply.write();
         },
         false, "cancel-fighting"},
        {"claims to have won, and the other agrees",
         [](TestServer&, Duelist& one, Duelist& other) {
             one.claim(one.client.uid);
             other.claim(one.publicId);
         },
         true, "normal"},
        {"claims to have won, and the other still moves",
         [](TestServer&, Duelist& one, Duelist& other) {
             one.command(move);
             one.claim(one.client.uid);
             one.settle();
             other.await("inf_fight_command");
             other.command(takeTurn);
             other.command(move);
         },
         false, "normal"},
        {"claims to have won, and the other says nothing",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             fightForAWhile(one, other, "4");
             moveAndClaim(server, one, other);
         },
         true, "normal"},
        {"claims to have won against one who says that he is well",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             fightForAWhile(one, other, "5");
             moveAndClaim(server, one, other);
             one.send("req_cancel_pvp");
         },
         false, "cancel-fighting"},
        {"claims to have won against one who takes his turn",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             fightForAWhile(one, other, "4");
             one.command(move);
             one.settle();
             other.command(takeTurn);
             one.claim(one.client.uid);
             for (int i = 0; i < 2; ++i) waitTenSeconds(server, one, other);
             one.send("req_cancel_pvp");
         },
         false, "cancel-fighting"},
        {"claims to have won after one move",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             moveAndClaim(server, one, other);
             one.send("req_cancel_pvp");
         },
         false, "cancel-fighting"},
        {"is held up after the blow that wins",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             one.command(move);
             one.settle();
             waitTenSeconds(server, other);
             other.claim(one.publicId);
         },
         true, "normal"},
        {"claims to have won and is held up",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             fightForAWhile(one, other, "4");
             one.command(move);
             one.claim(one.client.uid);
             one.settle();
             for (int i = 0; i < 2; ++i) waitTenSeconds(server, other);
         },
         true, "normal"},
        {"is held up for more than ten seconds, and his word counts",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             one.settle();
             waitTenSeconds(server, other);
             std::this_thread::sleep_for(std::chrono::seconds(1));  // the server looks who is silent
             one.claim(other.publicId);
         },
         false, "normal"},
        {"is held up and never comes back",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             one.command(move);
             one.settle();
             for (int i = 0; i < 2; ++i) waitTenSeconds(server, other);
             server.control("clock", Json::parse(R"({"add":6})"));
         },
         false, "network-error: msg is None"},
        {"claims to have won without a blow",
         [&](TestServer& server, Duelist& one, Duelist& other) {
             one.command(move);
             one.command(reportOfLife("10").c_str());
             one.claim(one.client.uid);
             waitTenSeconds(server, one, other);
             other.send("req_cancel_pvp");
         },
         true, "cancel-fighting"},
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
         true, "reach_max_round"},
        {"talks nonsense",
         [](TestServer&, Duelist& one, Duelist&) {
             for (int i = 0; i < 10; ++i) one.command("{}");
         },
         false, "cancel-fighting"},
        {"meets one who moves out of turn",
         [](TestServer&, Duelist&, Duelist& other) {
             for (int i = 0; i < 10; ++i) other.command(move);
         },
         true, "cancel-fighting"},
        {"floods the server", [](TestServer&, Duelist& one, Duelist&) { one.beat(1000); }, false,
         "cancel-fighting"},
        {"says more than the other's line can carry",
         [](TestServer&, Duelist& one, Duelist&) {
             const Json words =
                 Json::object({{"command", "CMD_SynControlRight"}, {"x", std::string(50'000, 'x')}});
             for (int i = 0; i < 100; ++i) one.command(words.write().c_str());
         },
         false, "cancel-fighting"},
        {"says what never comes next",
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
             for (int wrong : {5, 7, 8}) stage(wrong);  // the first turn has begun
             for (int notHis : {-1, 10}) cast(notHis);
             stage(6);
             stage(6);
             stage(7);
             one.command(move);
             for (int wrong : {5, 8}) stage(wrong);
             one.command(takeTurn);  // it is his
             one.command(R"({"command":"CMD_SetTurnStage","stage":true})");
         },
         false, "cancel-fighting"},
        {"acts on and on before the other one can answer",
         [](TestServer&, Duelist& one, Duelist&) {
             for (int i = 0; i < 40; ++i) one.command(move);
         },
         false, "cancel-fighting"},
        {"holds the other one up with idle words",
         [](TestServer&, Duelist& one, Duelist&) {
             one.command(move);
             for (int i = 0; i < 30; ++i) one.command(R"({"command":"CMD_SynControlRight"})");
         },
         false, "cancel-fighting"},
        {"says a number that no text can say",
         [](TestServer& server, Duelist& one, Duelist& other) {
             one.socket.send(R"({"msgtype":"req_fight_command",
                 "data":{"command":"CMD_MoveCell","cell":0,"tocell":1,"x":2e308}})");
             fallAsleep(server, one, other);
         },
         false, "Too long time no-msg-in-or-out"},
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
         false, "Too long time no-msg-in-or-out"},
        {"keeps his turn by idle words",
         [](TestServer& server, Duelist& one, Duelist& other) {
             for (int i = 0; i < 21; ++i) {
                 one.command(R"({"command":"CMD_SynControlRight"})");
                 one.settle();
                 other.settle();
                 server.control("clock", Json::parse(R"({"add":9})"));
             }
         },
         false, "Too long time no-msg-in-or-out"},
        {"moves, and the other never takes his turn",
         [](TestServer& server, Duelist& one, Duelist& other) {
             one.command(move);
             fallAsleep(server, one, other);
         },
         true, "Too long time no-msg-in-or-out"},
        {"gives up after the machine's clock was set forward",
         [](TestServer& server, Duelist& one, Duelist&) {
             server.control("clock", Json::parse(R"({"jump":3600})"));
             std::this_thread::sleep_for(std::chrono::seconds(1));
             one.send("req_cancel_pvp");
         },
         false, "cancel-fighting"},
        {"never builds his battle",
         [](TestServer& server, Duelist&, Duelist& other) {
             server.control("clock", Json::parse(R"({"add":39})"));
             other.settle();
             server.control("clock", Json::parse(R"({"add":5})"));
         },
         false, "network-error: msg is None"},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        TestServer server;
        Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
        begin(tansy, cobb);
        const auto [one, other] = inOrder(tansy, cobb);
        test.happens(server, one, other);
        const Json result = one.await("inf_fight_result");
        EXPECT_EQ(result["winner"], test.isFirstWinner ? one.client.uid : other.publicId);
        EXPECT_EQ(result["end_reason"], test.reason);
        EXPECT_EQ(other.await("inf_fight_result")["winner"],
                  test.isFirstWinner ? one.publicId : other.client.uid);
    }
}

// Word stands against word. The one who was in that place more often is the liar.
TEST(Duel, BelievesWhoQuarrelsSeldom) {
    const struct {
        const char* name;
        std::function<void(TestServer&, Duelist&, Duelist&)> happens;
    } quarrels[] = {
        {"both say that they have won",
         [](TestServer&, Duelist& one, Duelist& other) {
             one.claim(one.client.uid);
             other.claim(other.client.uid);
         }},
        {"one says so, and much later the other acts",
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
        {"nobody goes on",
         [](TestServer& server, Duelist& one, Duelist& other) {
             one.command(move);
             one.settle();
             other.command(R"({"command":"CMD_SynControlRight"})");
             fallAsleep(server, one, other);
         }},
    };
    for (const auto& quarrel : quarrels) {
        for (bool isFirstHonest : {true, false}) {
            SCOPED_TRACE(quarrel.name);
            TestServer server;
            Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
            begin(tansy, cobb);
            const auto [one, other] = inOrder(tansy, cobb);
            Duelist &honest = isFirstHonest ? one : other, &liar = isFirstHonest ? other : one;
            honest.client.change(R"({"counts":{"duels_disputed":1}})");
            liar.client.change(R"({"counts":{"duels_disputed":2}})");
            quarrel.happens(server, one, other);
            EXPECT_EQ(honest.await("inf_fight_result")["winner"], honest.client.uid);
            EXPECT_EQ(liar.await("inf_fight_result")["winner"], honest.publicId);
            EXPECT_EQ(honest.client.stored()["counts"]["duels_disputed"], 2);
            EXPECT_EQ(liar.client.stored()["counts"]["duels_disputed"], 3);
        }
    }
}

// The line of one is gone when the other gives up.
TEST(Duel, ItsResultWaitsForWhoComesBack) {
    TestServer server;
    Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
    begin(tansy, cobb);
    cobb.send("req_cancel_pvp");
    cobb.expect("inf_fight_result");
    cobb.send("ans_fight_result");
    server.control("clock", Json::parse(R"({"add":20})"));
    std::this_thread::sleep_for(std::chrono::seconds(1));  // the server looks who may go
    EXPECT_EQ(tansy.expect("inf_fight_result")["winner"], tansy.client.uid);
    tansy.beat(1);
    tansy.expect("inf_heart_beat");
    tansy.send("ans_fight_result");
    EXPECT_TRUE(tansy.socket.isClosed() && cobb.socket.isClosed());
}

TEST(Duel, CountsForTheEliteRun) {
    TestServer server;
    Duelist one(server, "Tansy", "/arena/");
    auto other = std::make_unique<Duelist>(server, "Cobb", "/arena/");
    begin(one, *other);
    EXPECT_TRUE(contains(
        one.opponent,
        Json::parse(
            R"({"team":["5_card","1_card","2_card","3_card"],"card_lv":[8,8,8,8],"card_favor":[1,1,1,1]})")))
        << one.opponent.write();
    one.client.change(R"({"dailyTasks":[{"task":7,"current":4}]})");  // fight five battles
    other.reset();                                                    // his battery is empty
    const Json result = one.expect("inf_fight_result");
    EXPECT_EQ(result["winner"], one.client.uid);
    EXPECT_TRUE(contains(result["update_userInfo"],
                         Json::parse(R"({"exp":1682,"daily_task_award":{"diamond":10,"coin":150}})")))
        << result.write();
    EXPECT_TRUE(one.client.stored()["dailyTasks"][0]["isDone"].flag()) << "it pays once";
    EXPECT_EQ(one.client.ask("api/arena/check_arena", R"({"kind":"pvp"})")["data"]["win"].integer(), 1);
}

// Whose line fell silent while he searched comes back on another one, and nobody suffers by the old one.
TEST(Duel, IsSoughtAnewAfterASilence) {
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

// He has a second phone, on which he changes his team while the first one searches.
TEST(Duel, IsFoughtWithTheTeamThatSoughtIt) {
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

// Who seeks anew in the middle of a duel has lost it, and with it his last life in the elite arena.
TEST(Duel, IsNotSoughtForARunThatIsOver) {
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

// A slow line brings the report of the last duel once more, in the middle of the next one.
TEST(Duel, IsNotEndedByTheReportOfTheLastOne) {
    TestServer server;
    Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
    begin(tansy, cobb);
    tansy.send("req_cancel_pvp");
    cobb.await("inf_fight_result");
    const Json report =
        tansy.client.ask("api/pvp/end_ladder", R"({"get_city_jeton":0,"win":false,"is_bot":false})");

    Duelist again(server, "Her next line"), osric(server, "Osric");
    again.client.uid = tansy.client.uid;
    begin(again, osric);
    EXPECT_EQ(tansy.client.askAgain()["data"], report["data"]);
    osric.send("req_cancel_pvp");
    EXPECT_EQ(again.await("inf_fight_result")["winner"], tansy.client.uid);
}

TEST(Duel, NeedsTwoWhoAreStillKnown) {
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

TEST(Duel, TurnsAwayWhoMayNotFight) {
    TestServer server;
    const char* patches[] = {R"({"lv":2})", R"({"stamina":1})", R"({"teams":[]})"};
    for (const char* patch : patches) {
        Duelist other(server, patch);
        other.client.change(patch);
        other.send("req_pvp", Json::object({{"uid", other.client.uid}}));
        EXPECT_TRUE(other.socket.isClosed()) << patch;
    }
    // Grades far apart meet when they have waited long enough, the first and the last one, too.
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
        // Nobody answers: back to the team screen.
        server.control("clock", Json::parse(R"({"add":11})"));
        EXPECT_TRUE(master.socket.isClosed() && novice.socket.isClosed());
    }

    SocketClient silent(server.socketPort(), "/arena/"), listener(server.socketPort(), "/chat/");
    listener.next();
    server.control("clock", Json::parse(R"({"add":11})"));
    EXPECT_TRUE(silent.isClosed());
    EXPECT_FALSE(listener.isClosed(0.5));
}
