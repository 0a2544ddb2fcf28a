#include <curl/curl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <signal.h>
#include <sqlite3.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>
#include <unzip.h>

#include <chrono>
#include <cmath>
#include <fstream>
#include <list>
#include <set>
#include <thread>

#include "ProjectFile.h"
#include "RequestCases.h"
#include "TestServer.h"
#include "server/rules/Ladder.h"
#include "server/store/World.h"
#include "server/wire/Form.h"

namespace {

// The end of a request that wants to become a socket.
const std::string upgrade =
    "Upgrade: websocket\r\nConnection: Upgrade\r\n"
    "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\nSec-WebSocket-Version: 13\r\n\r\n";

// What lies in the store's file, with every log moved into it.
std::string bytesOf(const std::filesystem::path& file) {
    sqlite3* store = nullptr;
    EXPECT_EQ(sqlite3_open(file.c_str(), &store), SQLITE_OK);
    sqlite3_exec(store, "PRAGMA wal_checkpoint(TRUNCATE)", nullptr, nullptr, nullptr);
    sqlite3_close(store);
    return contentOf(file);
}

void change(const std::filesystem::path& file, const std::string& from, const std::string& to) {
    std::string bytes = bytesOf(file);
    int found = 0;
    for (std::size_t at = 0; (at = bytes.find(from, at)) != bytes.npos; ++found)
        bytes.replace(at, from.size(), to);
    EXPECT_GT(found, 0) << from;
    std::ofstream(file, std::ios::binary) << bytes;
}

// `from` is the last number of the client's own address.
int connectTo(int port, unsigned from = 1) {
    sockaddr_in address{}, own{};
    address.sin_family = own.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    own.sin_addr.s_addr = htonl(INADDR_LOOPBACK + from - 1);
    const int client = socket(AF_INET, SOCK_STREAM, 0);
    EXPECT_EQ(bind(client, reinterpret_cast<sockaddr*>(&own), sizeof own), 0);
    EXPECT_EQ(connect(client, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    return client;
}

// Whether the server closes the connection in time.
bool isHungUp(int client, double seconds = 10) {
    const timeval patience{static_cast<time_t>(seconds), static_cast<long>(std::fmod(seconds, 1) * 1e6)};
    setsockopt(client, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    char byte = 0;
    const ssize_t count = recv(client, &byte, 1, 0);
    return count == 0 || (count < 0 && errno == ECONNRESET);
}

}  // namespace

// The way of a new player through the guided battles, as his client walks it.
TEST(Server, LeadsANewPlayerToHisFirstConquest) {
    TestServer server;
    TestClient client(server);
    const Json login = client.logIn()["data"];
    EXPECT_EQ(login["update_configs"].size(), 18u);
    EXPECT_TRUE(
        contains(login["user_info"], Json::parse(R"({"name":"","newbie_step":0,"lv":1,"coin":500})")));
    EXPECT_EQ(client.ask("api/charactor/get_names")["data"]["names"].size(), 10u);

    const char* guided =
        R"({"room":"%s","dungeon_type":"conquer","city_id":"","team_index":0,"buff_city":"0","new_team":["1_card","","",""]})";
    const char* won = R"({"dungeon_type":"conquer","win":true,"city_id":""})";
    const auto start = [&](const char* room) {
        std::string members = guided;
        return client.ask("api/dungeon/start", members.replace(members.find("%s"), 2, room).c_str());
    };
    const struct {
        const char *path, *members, *reply;
    } steps[] = {
        {"api/charactor/init_charactor", R"({"name":"Tansy","picture":1})",
         R"({"update_userInfo":{"name":"Tansy","picture":1}})"},
        {"-7", "", R"({"data":{"enemy_team":["53_card"],"enemy_lv":[1],"enemy_favor":0,"enemy_nature":0}})"},
        {"api/dungeon/end", won,
         R"({"data":{"exp":8,"coin":100},"update_userInfo":{"coin":600,"cities":{"0":{"cur_conquer":1}}}})"},
        {"-7", "", R"({"data":{"enemy_team":["53_card"]}})"},
        {"api/dungeon/end", won, R"({"data":{"coin":null},"update_userInfo":{"coin":600}})"},  // paid once
        {"api/charactor/set_newbie_step", R"({"step":1})", R"({"data":{}})"},
        {"-5", "", R"({"error_code":7})"},
        {"-6", "", R"({"update_userInfo":{"cities":{"0":{"cur_conquer":-6}}}})"},
        {"api/dungeon/end", won, R"({"update_userInfo":{"lv":2}})"},
        {"api/charactor/set_newbie_step", R"({"step":2})", R"({"data":{}})"},
        {"-5", "", R"({"data":{"enemy_team":["53_card","53_card","53_card","53_card"]}})"},
        {"api/dungeon/end", won,
         R"({"data":{"card":[["4_card",1]],"item":[["gachacoin_item",1]]},
             "update_userInfo":{"newbie_step":null,"cards":{"4_card":{"num":1}},"guide_flags":{"conquer":1}}})"},
        {"api/charactor/turn_guide_flags", R"({"flag":"conquer"})",
         R"({"update_userInfo":{"guide_flags":null}})"},
        {"api/dungeon/start",
         R"({"dungeon_type":"conquer","city_id":"0","team_index":0,"buff_city":"0","new_team":["1_card","2_card","",""]})",
         R"({"data":{"enemy_team":["53_card","53_card"]}})"},
        {"api/dungeon/end", R"({"dungeon_type":"conquer","win":true,"city_id":"0"})",
         R"({"update_userInfo":{"cities":{"0":{"cur_conquer":2}},"guide_flags":{"gacha":1}}})"},
        {"api/gacha/gacha", R"({"gacha_type":"coin"})",
         R"({"data":{"get_cards":["5_card","29_card","9_card"]}})"}};
    for (const auto& step : steps) {
        const Json reply = *step.path == '-' ? start(step.path) : client.ask(step.path, step.members);
        EXPECT_TRUE(contains(reply, Json::parse(step.reply))) << step.path << step.members << "\n"
                                                              << reply.write();
    }
    const Json again = client.logIn()["data"];
    EXPECT_FALSE(again.has("update_configs"));
    EXPECT_TRUE(contains(again["user_info"], Json::parse(R"({"name":"Tansy","newbie_step":8})")));
}

// A button that pulses holds no guide back, and nobody waits to hear of the next city.
TEST(Server, OneGuideLeadsAndTheButtonsPulseBesideIt) {
    TestServer server;
    TestClient client(server);
    client.logInAs(R"({"newbie_step":8,"lv":20,"guidesDone":["conquer","gacha"],"nature_remain":1,
        "cards":{"2_card":{"num":1},"3_card":{"num":1},"4_card":{"num":1},"5_card":{"num":1}},
        "cities":{"0":{"status":2},"1":{"status":0}}})");
    Json flags = client.logIn()["data"]["user_info"]["guide_flags"];
    EXPECT_TRUE(contains(flags, Json::parse(R"({"cards":2,"charactor":2,"city":1})"))) << flags.write();
    EXPECT_FALSE(flags.has("opencity"));
    flags =
        client.ask("api/charactor/turn_guide_flags", R"({"flag":"city"})")["update_userInfo"]["guide_flags"];
    EXPECT_TRUE(contains(flags, Json::parse(R"({"opencity":1})"))) << flags.write();
}

// The next guide comes in its place.
TEST(Server, LeadsNobodyToWhereHeHasFoughtByHimself) {
    const struct {
        const char *record, *next;
    } cases[] = {{"{}", "arena_pve"},
                 {R"({"pve":{"step":5}})", "pvp"},
                 {R"({"counts":{"arenaRuns":1}})", "pvp"},
                 {R"({"counts":{"arenaRuns":1,"duel_ended":1}})", "invade"},
                 {R"({"counts":{"arenaRuns":1,"duel_ended":1,"war_won":1}})", "arena_pvp"}};
    TestServer server;
    for (const auto& [record, next] : cases) {
        TestClient client(server);
        client.logInAs(
            R"({"lv":20,"capital_city":"0","cities":{"0":{"status":2}},
                "guidesDone":["conquer","gacha","cards","city","opencity","team_index_normal","team_index_special"]})");
        client.change(record);
        Json flags = client.logIn()["data"]["user_info"]["guide_flags"];
        for (const char* pulsing : {"task", "charactor"}) flags.erase(pulsing);
        EXPECT_EQ(flags, Json::object({{next, 1}})) << record << flags.write();
    }
}

TEST(Server, OpensTheCitiesInTurn) {
    TestServer server;
    TestClient client(server);
    client.logInAs(R"({"lv":40,"coin":50000,"cities":{"0":{"status":2}}})");
    std::string opened;
    for (const char* city : {"4", "2", "1", "3", "2", "4", "3", "4"}) {
        if (!client.ask("api/city/open_city", Json::object({{"city_id", city}})).has("error_msg"))
            opened += city;
    }
    EXPECT_EQ(opened, "1234");
}

TEST(Server, ConqueringACityOpensItsCellarAndItsPeople) {
    TestServer server;
    TestClient client(server);
    client.logInAs(
        R"({"cities":{"0":{"cur_conquer":8}},"cards":{"1_card":{"exp":9}},"guidesDone":["gacha","cards"],
        "battle":{"type":"conquer","city":"0","stage":8,"stamina":5,"team":["1_card","","",""]}})");
    const Json reply =
        client.ask("api/dungeon/end", R"({"dungeon_type":"conquer","win":true,"city_id":"0"})");
    EXPECT_TRUE(contains(
        reply["update_userInfo"],
        Json::parse(
            R"({"cities":{"0":{"status":2,"cur_conquer":9,"challenge":{"1":{"status":1,"remian_award_cnt":3,"rooms":{"1":{"status":1},"2":{"status":0}}},
                                                                   "2":{"status":0},"4":{"status":0}}}},
            "cards":{"1_card":{"exp":10,"favor":1},"29_card":{"num":0}},"items":{"gachacoin_item":1},"guide_flags":{"city":1}})")))
        << reply.write();
    EXPECT_EQ(client.ask("api/mail/info")["data"]["mails"][0]["sender"], "The Bellringers");
}

TEST(Server, GrantsAWishOnceHoweverOftenItComes) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    const auto buy = [&] { return client.ask("api/gacha/buy_gacha_item", R"({"gacha_type":"coin"})"); };
    const auto told = [](const Json& reply) { return reply["update_userInfo"]["coin"].integer(); };

    server.control("fault", Json::parse(R"({"on":"api/gacha/buy_gacha_item","do":"lose"})"));
    buy();
    EXPECT_TRUE(client.isBroken);
    EXPECT_EQ(told(client.askAgain()), 49500);
    EXPECT_EQ(told(client.askAgain()), 49500) << "also when the answer was written completely";
    // A slow line brings it long after others.
    TestClient slow = client;
    for (int i = 0; i < 10; ++i) EXPECT_EQ(told(buy()), 49000 - 500 * i);
    server.control("clock", Json::parse(R"({"add":20})"));
    EXPECT_EQ(told(slow.askAgain()), 44500) << "what he has now";
    EXPECT_EQ(client.stored()["coin"].integer(), 44500);
    // The same text for another path is another request.
    client.ask("api/activity/get_sign_award");
    client.timestamp--;
    EXPECT_FALSE(client.ask("api/activity/get_launchgift").has("error_msg"));
    EXPECT_EQ(client.stored()["giftTakenOn"], client.stored()["signedOn"]);
}

// Else whoever opens the shop over and over fills the disk. What ends a battle is remembered in any case: on
// a slow line it may come once more while the next one is fought.
TEST(Server, RemembersNobodyWhoOnlyLooks) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    client.change(R"({"ladder":{"result":{"data":{"get_city_jeton":0},"update":{}}}})");
    const auto remembered = [&] {
        sqlite3* store = nullptr;
        sqlite3_stmt* count = nullptr;
        sqlite3_open((server.data.path / "players.db").c_str(), &store);
        sqlite3_prepare_v2(store, "SELECT count(*) FROM replies", -1, &count, nullptr);
        EXPECT_EQ(sqlite3_step(count), SQLITE_ROW);
        const int replies = sqlite3_column_int(count, 0);
        sqlite3_finalize(count);
        sqlite3_close(store);
        return replies;
    };
    const struct {
        const char *path, *members;
        int replies;
    } wishes[] = {{"api/shop/show_shop", "{}", 0},
                  {"api/pvp/top", "{}", 0},
                  {"api/gacha/buy_gacha_item", R"({"gacha_type":"coin"})", 1},
                  {"api/pvp/end_ladder", R"({"get_city_jeton":0,"win":true,"is_bot":false})", 2}};
    for (const auto& wish : wishes) {
        EXPECT_FALSE(client.ask(wish.path, wish.members).has("error_msg")) << wish.path;
        EXPECT_FALSE(client.askAgain().has("error_msg")) << wish.path;
        EXPECT_EQ(remembered(), wish.replies) << wish.path;
    }
}

TEST(Server, TellsAgainWhatALostAnswerTold) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    client.change(R"({"pk_jeton":7,"coin":8})");
    server.control("fault", Json::parse(R"({"on":"api/charactor/turn_guide_flags","do":"lose"})"));
    client.ask("api/charactor/turn_guide_flags", R"({"flag":"conquer"})");
    EXPECT_EQ(client.ask("api/pvp/info")["update_userInfo"]["pk_jeton"], 7);
    const Json update = client.ask("api/pvp/info")["update_userInfo"];
    EXPECT_FALSE(update.has("pk_jeton"));
    EXPECT_EQ(update["coin"], 8) << "money may have been spent at another device";
    EXPECT_EQ(update["items"]["gachacoin_item"], 2) << "and packs opened there";
}

TEST(Server, LosesNothingWhenItIsKilled) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    server.control("fault", Json::parse(R"({"on":"api/gacha/buy_gacha_item","do":"lose"})"));
    client.ask("api/gacha/buy_gacha_item", R"({"gacha_type":"coin"})");
    const Json before = client.stored();
    server.killAndRestart();
    EXPECT_EQ(client.stored(), before);
    EXPECT_EQ(client.askAgain()["update_userInfo"]["coin"].integer(), 49500);
    EXPECT_EQ(client.stored(), before);
    const Json update = client.ask("api/gacha/buy_gacha_item", R"({"gacha_type":"coin"})")["update_userInfo"];
    EXPECT_TRUE(update.has("diamond")) << "nobody remembers what he was told";
    EXPECT_FALSE(update.has("uid"));
}

// One turned bit, and the name of a member is another one: the player would have no cards.
TEST(Server, KeepsADamagedRecordForItsRepair) {
    TestServer server;
    TestClient tansy(server), cobb(server);
    tansy.logInAs(grownPlayer);
    tansy.change(R"({"name":"Tansy","war":{"cup":101,"watch":{"cards":["1_card","","",""]}}})");
    const Json before = tansy.stored();
    const std::filesystem::path file = server.data.path / "players.db";
    server.killAndRestart([&] { change(file, R"(,"cards":)", R"(,"bards":)"); });
    const Json reply = tansy.logIn();
    EXPECT_EQ(reply["error_msg"], "The server is in trouble. Please try again.");
    tansy.uid = before["uid"].text();
    EXPECT_TRUE(tansy.ask("api/gacha/gacha", R"({"gacha_type":"coin"})").has("error_msg"));
    // Nobody else is held up by it, nor by the end of the week.
    cobb.logInAs(grownPlayer);
    EXPECT_TRUE(cobb.ask("api/invade/find_opponent")["data"].has("opponent"));
    server.control("clock", Json::parse(R"({"add":604800})"));
    EXPECT_FALSE(cobb.logIn().has("error_msg"));

    server.killAndRestart([&] { change(file, R"(,"bards":)", R"(,"cards":)"); });
    EXPECT_EQ(tansy.stored()["cards"], before["cards"]);
    EXPECT_FALSE(tansy.logIn().has("error_msg"));
}

// It had no columns for checksums, for the week and for guests who left.
TEST(Server, TakesOverTheStoreOfTheFirstServers) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    client.change(R"({"war":{"cup":300}})");
    const Json before = client.stored();
    server.killAndRestart([&] {
        sqlite3* store = nullptr;
        sqlite3_open((server.data.path / "players.db").c_str(), &store);
        const char* wish =
            "DROP TRIGGER repaired; DROP INDEX war; DROP INDEX movers; DROP INDEX strays;"
            "ALTER TABLE players DROP COLUMN sum; ALTER TABLE players DROP COLUMN moves;"
            "ALTER TABLE players DROP COLUMN stray;";
        EXPECT_EQ(sqlite3_exec(store, wish, nullptr, nullptr, nullptr), SQLITE_OK) << sqlite3_errmsg(store);
        sqlite3_close(store);
    });
    EXPECT_EQ(client.stored(), before);
    server.control("clock", Json::object({{"add", 7 * 24 * 3600}}));
    EXPECT_EQ(client.stored()["war"]["cup"], 200);
}

// A record of an older server, or one that somebody has repaired by hand.
TEST(Server, DoesWithoutWhateverARecordLacks) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    const Json whole = client.stored();
    for (const auto& [member, value] : whole.members()) {
        if (member == "uid") continue;
        SCOPED_TRACE(member);
        client.change(whole.write());
        client.change(Json::object({{member, Json()}}).write());
        EXPECT_TRUE(client.logIn()["data"]["activity"]["timingboxes"].size() == 4);
        for (const RequestCase& wish : requestCases) {
            client.ask(wish.path, wish.members);
            ASSERT_FALSE(client.isBroken) << wish.path;
        }
    }

    // Nor do others suffer by it, nor by a gap within a member.
    TestClient raider(server);
    raider.logInAs(R"({"teams":null})");
    client.change(whole.write());
    client.change(R"({"pve":{"step":2},"war":{"log":[{"attacker":")" + raider.uid + R"("}]}})");
    const struct {
        const char *path, *members;
    } wishes[] = {{"api/arena/select_card", R"({"kind":"pve","step":2,"card_id":"1_card"})"},
                  {"api/invade/start_defense",
                   R"({"team_index":0,"buff_city":"0","new_team":["1_card","","",""],"history_index":0})"}};
    for (const auto& wish : wishes) {
        client.ask(wish.path, wish.members);
        EXPECT_FALSE(client.isBroken) << wish.path;
    }
}

TEST(Server, ForgetsAClockThatWasWrong) {
    constexpr int day = 24 * 3600;
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    const auto setClock = [&](std::int64_t time) { server.control("clock", Json::object({{"set", time}})); };
    const auto claims = [&] {
        client.logIn();
        std::string granted;
        for (const char* path :
             {"api/activity/get_sign_award", "api/activity/get_launchgift", "api/city/get_city_award"}) {
            granted += client.ask(path).has("error_msg") ? '.' : 'x';
        }
        return granted;
    };
    EXPECT_EQ(claims(), "xxx");

    setClock(testNoon + 400 * day);
    EXPECT_EQ(claims(), "xxx");
    client.ask("api/charactor/buy_stamina");
    client.ask("api/activity/open_timing_box", R"({"box_index":0})");
    client.change(R"({"stamina":10})");
    setClock(testNoon + 60);
    EXPECT_EQ(claims(), "...");
    const Json player = client.logIn()["data"];
    EXPECT_LE(player["user_info"]["next_recover_stamina_time"].whole(), testNoon + 60 + 10 * 60);
    EXPECT_LE(player["activity"]["timingboxes"][0]["can_get_time"].whole(), testNoon + 60 + day / 2);
    setClock(testNoon + day);
    EXPECT_EQ(claims(), "xxx");

    // Back over midnight, and midnight comes once more.
    constexpr std::int64_t midnight = testNoon - testNoon % day + 2 * day;
    setClock(midnight + 60);
    EXPECT_EQ(claims(), "xxx");
    setClock(midnight - 60);
    EXPECT_EQ(claims(), "...");
    setClock(midnight + 120);
    EXPECT_EQ(claims(), "...");
    setClock(midnight + day);
    EXPECT_EQ(claims(), "xxx");
}

TEST(Server, WritesTimesAlikeInAllZones) {
    setenv("TZ", "Honolulu10", 1);
    tzset();
    EXPECT_EQ(textOf(testNoon), "2023-11-15 11:00:00");
    EXPECT_EQ(dayOf(testNoon + 22 * 3600), 20231115) << "but days are the server's own";
    setenv("TZ", "UTC", 1);
    tzset();
}

TEST(Server, ForgetsGuestsWhoNeverPlayed) {
    constexpr int day = 24 * 3600;
    TestServer server;
    TestClient stray(server), named(server), fighter(server);
    stray.logIn();
    named.logIn();
    named.ask("api/charactor/init_charactor", R"({"name":"Tansy","picture":1})");
    fighter.logIn();
    fighter.ask(
        "api/dungeon/start",
        R"({"room":"-7","dungeon_type":"conquer","city_id":"","team_index":0,"buff_city":"0","new_team":["1_card","","",""]})");
    const auto isStored = [&](const TestClient& client) {
        const std::string request = Json::object({{"uid", client.uid}}).write();
        return !Json::parse(server.post("test/player", request)).has("error");
    };
    server.control("clock", Json::object({{"add", 29 * day}}));
    EXPECT_TRUE(isStored(stray));
    server.control("clock", Json::object({{"add", 3 * day}}));
    EXPECT_FALSE(isStored(stray));
    EXPECT_TRUE(isStored(named));
    EXPECT_TRUE(isStored(fighter));
}

TEST(Server, KeepsItsLogShortBesideTheRequests) {
    TestServer server;
    const std::filesystem::path file = server.data.path / "players.db";
    const auto before = std::filesystem::file_size(file);
    server.control("crowd", Json::parse(R"({"count":3000})"));
    const auto isMoved = [&] { return std::filesystem::file_size(file) > before + 3000 * 1000; };
    for (int i = 0; i < 3000 && !isMoved(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_TRUE(isMoved());
}

TEST(Server, MisbehavesOnDemand) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    const struct {
        const char *fault, *reply;  // "": the connection breaks
        int bought;
    } cases[] = {
        {R"({"do":"refuse"})", "", 0},
        {R"({"do":"lose"})", "", 1},
        {R"({"do":"cut","bytes":20})", "", 1},
        {R"({"do":"text","text":"{}"})", "{}", 1},
        {R"({"do":"error","code":3,"msg":"Full moon"})", R"({"error_code":3,"error_msg":"Full moon"})", 0},
        {R"({"do":"merge","patch":{"data":{"x":[1]},"timestamp":null}})",
         R"({"data":{"x":[1]},"timestamp":null})", 1},
        {R"({"do":"late","seconds":0.3})", R"({"data":{}})", 1}};
    int coins = 50000;
    for (const auto& test : cases) {
        server.control("fault", Json::parse(test.fault).set("on", "api/gacha/buy_gacha_item"));
        const auto began = std::chrono::steady_clock::now();
        const Json reply = client.ask("api/gacha/buy_gacha_item", R"({"gacha_type":"coin"})");
        const std::chrono::duration<double> took = std::chrono::steady_clock::now() - began;
        EXPECT_EQ(client.isBroken, !*test.reply) << test.fault;
        if (*test.reply) {
            EXPECT_TRUE(contains(reply, Json::parse(test.reply))) << test.fault << reply.write();
        }
        if (std::string(test.fault).find("late") != std::string::npos) {
            EXPECT_GE(took.count(), 0.3);
        }
        coins -= 500 * test.bought;
        EXPECT_EQ(client.stored()["coin"].integer(), coins) << test.fault;
    }
    server.control(
        "fault", Json::parse(R"({"on":"api/pvp/info","do":"error","code":2,"msg":"x","skip":1,"times":2})"));
    std::string outcome;
    for (int i = 0; i < 4; ++i) outcome += client.ask("api/pvp/info").has("error_msg") ? 'x' : '.';
    EXPECT_EQ(outcome, ".xx.");
    server.control("seen");
    client.ask("api/card/off_new", R"({"card_id":"1_card"})");
    EXPECT_TRUE(contains(server.control("seen"),
                         Json::parse(R"([{"on":"api/card/off_new","content":{"card_id":"1_card"}}])")));
}

TEST(Server, KeepsAccountsApart) {
    TestServer server;
    TestClient guest(server);
    const auto logIn = [&](const char* openid, const char* token, const std::string& uid) {
        TestClient client(server);
        client.uid = uid;
        return client.ask("api/login/login", Json::object({{"last_update_time", 1},
                                                           {"openid", openid},
                                                           {"token", token},
                                                           {"platform", "shop"},
                                                           {"client_version", "1.0.11"},
                                                           {"arena", "iOS_Asia"}}));
    };
    const auto uidOf = [](const Json& reply) { return reply["data"]["user_info"]["uid"].text(); };
    server.control("token", Json::parse(R"({"openid":"ann","token":"secret"})"));
    const std::string ann = uidOf(logIn("ann", "secret", ""));
    EXPECT_EQ(ann.size(), 16u);
    EXPECT_EQ(uidOf(logIn("ann", "secret", "")), ann);
    EXPECT_EQ(logIn("ann", "guess", "")["error_code"].integer(), 1);
    // Who knows the uid of an account still gets a guest account of his own.
    EXPECT_NE(uidOf(logIn("", "", ann)), ann);
}

TEST(Server, BringsWhatANewDayAndANewWeekBring) {
    constexpr int day = 24 * 3600;
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    client.change(
        R"({"stamina":10,"next_recover_stamina_time":1700046300,"buy_stamina_cnt":5,"boughtToday":{"item7":5},
        "ladder":{"grade":9,"stars":2,"duels":3},"war":{"cup":200,"fights":1}})");
    TestClient resting(server);
    resting.logInAs(R"({"ladder":{"grade":5,"stars":1},"war":{"cup":300}})");
    server.control("clock", Json::object({{"set", testNoon + 3600}}));
    EXPECT_EQ(client.logIn()["data"]["user_info"]["stamina"].integer(), 22);

    std::string awards;
    for (int i = 0; i < 9; ++i) {
        server.control("clock", Json::object({{"set", testNoon + i * day}}));
        const Json activity = client.logIn()["data"]["activity"];
        awards += std::to_string(activity["sign"]["now_sign_day"].integer()) +
                  activity["launchgift"]["now_gift_index"].text() + " ";
        if (i == 1) continue;  // a missed day loses nothing
        client.ask("api/activity/get_sign_award");
        client.ask("api/activity/get_launchgift");
    }
    EXPECT_EQ(awards, "11 22 22 33 44 55 66 77 1 ");
    const Json player = client.stored();
    EXPECT_EQ(player["buy_stamina_cnt"].integer(), 0);
    EXPECT_TRUE(player["boughtToday"].empty());
    EXPECT_TRUE(contains(player["ladder"], Json::parse(R"({"grade":11,"stars":2,"duels":0})")))
        << player["ladder"].write();
    EXPECT_EQ(player["war"]["cup"].integer(), 150);
    EXPECT_TRUE(contains(resting.stored(), Json::parse(R"({"ladder":{"grade":7},"war":{"cup":200}})")));
    const Json mails = client.ask("api/mail/info")["data"]["mails"];
    EXPECT_TRUE(contains(
        mails, Json::parse(R"([{"award":{"diamond":100,"invade_jeton":200}},{"award":{"diamond":70}}])")))
        << mails.write();
}

TEST(Server, AsksNobodyForWhatIsClosed) {
    TestServer server;
    TestClient client(server);
    std::set<std::string> asked;
    for (int i = 0; i < 30; ++i) {
        client.logInAs(R"({"lv":4})");
        const Json drawn = client.ask("api/task/info")["data"]["daily_tasks"];
        const Json other = client.ask("api/task/refresh_daily_task", R"({"daily_task_index":1})")["data"];
        EXPECT_EQ(drawn.size(), 3);
        for (const Json& task : drawn.items()) asked.insert(task["task_id"].text());
        asked.insert(other["daily_tasks"][1]["task_id"].text());
    }
    EXPECT_GT(asked.size(), 3);
    for (const char* closed : {"Aday2", "Iday3", "Gday4"}) EXPECT_FALSE(asked.contains(closed)) << closed;

    // All his cards are at the highest level.
    client.logInAs(
        R"({"lv":40,"cards":{"1_card":{"lv":15},"2_card":{"lv":15},"3_card":{"lv":15},"6_card":{"lv":15}}})");
    for (int day = 0; day < 30; ++day) {
        server.control("clock", Json::parse(R"({"add":86400})"));
        EXPECT_EQ(client.ask("api/task/info").write().find("Aday6"), std::string::npos);
    }
}

// He wanted to be rid of yesterday's.
TEST(Server, ExchangesNoTaskThatNobodyHasSeen) {
    TestServer server;
    TestClient client(server);
    client.logInAs(R"({"lv":4})");
    server.control("clock", Json::parse(R"({"add":86400})"));
    for (const bool isSeen : {false, true}) {
        const Json tasks = client.ask("api/task/refresh_daily_task", R"({"daily_task_index":1})")["data"];
        EXPECT_EQ(tasks["daily_tasks"][1]["can_refresh"].flag(), !isSeen);
    }
}

// Three neighbours at war, from the first search to the prize of the week.
TEST(Server, LetsNeighboursFight) {
    TestServer server;
    TestClient tansy(server), cobb(server), osric(server);
    for (const auto& [player, name] :
         {std::pair(&tansy, "Tansy"), {&cobb, "Cobb the Real"}, {&osric, "Osric"}}) {
        player->logInAs(grownPlayer);
        player->change(Json::object({{"name", name}, {"nature", Json::list({3, 0, 0, 0, 0, 0})}}).write());
    }
    cobb.ask("api/invade/set_watch_team", R"({"team_index":"0","new_team":["1_card","","3_card",""]})");

    const char* team = R"({"team_index":0,"buff_city":"0","new_team":["1_card","2_card","",""]})";
    const char* answer =
        R"({"team_index":0,"buff_city":"0","new_team":["1_card","2_card","",""],"history_index":0})";
    const auto opponentOf = [](TestClient& player, const char* request) {
        return player.ask(request)["data"]["opponent"]["name"].text();
    };
    const auto lastAttackOn = [](TestClient& player) {
        const Json history = player.ask("api/invade/history")["data"]["history"];
        return history.empty() ? Json() : history.items().back();
    };

    // Found by both, struck by both: only the first blow takes anything.
    std::string received;
    for (TestClient* raider : {&tansy, &osric}) {
        EXPECT_EQ(opponentOf(*raider, "api/invade/find_opponent"), "Cobb the Real");
        const Json start = raider->ask("api/invade/start_invade", team);
        EXPECT_TRUE(contains(
            start["data"]["enemy"],
            Json::parse(
                R"({"team":["1_card","","3_card",""],"card_lv":[3,1,1,1],"card_favor":[0,0],"nature_0":3,"team_index_lv":1,"city_lv":1})")))
            << start.write();
        received += start.write();
    }
    for (TestClient* raider : {&tansy, &osric}) {
        received += raider->ask("api/invade/end_invade", R"({"win":true})").write();
        EXPECT_EQ(raider->stored()["war"]["cup"].integer(), 115);
    }
    EXPECT_EQ(cobb.stored()["coin"].integer(), 49500);
    EXPECT_EQ(cobb.stored()["war"]["cup"].integer(), 95);

    // The first attack is paid back, and that is the end of it.
    EXPECT_EQ(cobb.ask("api/invade/info")["data"]["has_new_history"], true);
    const Json history = cobb.ask("api/invade/history");
    EXPECT_TRUE(contains(
        history["data"]["history"],
        Json::parse(
            R"([{"status":0,"name":"Tansy","lose_coin":500,"answered":null},{"status":0,"name":"Osric"}])")))
        << history.write();
    EXPECT_EQ(cobb.ask("api/invade/info")["data"]["has_new_history"], false);
    const Json defence = cobb.ask("api/invade/start_defense", answer);
    EXPECT_EQ(defence["data"]["enemy"]["team"][0], "1_card");
    EXPECT_TRUE(cobb.ask("api/invade/end_defense", R"({"win":true})")["data"]["cup"].isInt());
    EXPECT_EQ(cobb.ask("api/invade/history")["data"]["history"][0]["answered"], true);
    EXPECT_TRUE(cobb.ask("api/invade/start_defense", answer).has("error_msg"));
    EXPECT_TRUE(
        contains(lastAttackOn(tansy), Json::parse(R"({"name":"Cobb the Real","status":0,"answered":true})")));
    EXPECT_TRUE(tansy.ask("api/invade/start_defense", answer).has("error_msg"));
    EXPECT_EQ(received.find(cobb.uid), std::string::npos);
    EXPECT_EQ((history.write() + defence.write()).find(tansy.uid), std::string::npos);

    // Found, and then protected before he could be struck: the next search is free.
    cobb.change(R"({"war":{"shield":0}})");
    osric.change(R"({"war":{"attackedToday":[]}})");
    EXPECT_EQ(opponentOf(osric, "api/invade/find_opponent"), "Cobb the Real");
    cobb.change(Json::object({{"war", Json::object({{"shield", testNoon + 8 * 3600}})}}).write());
    EXPECT_EQ(osric.ask("api/invade/start_invade", team)["error_msg"],
              "This city is protected. Search for another.");
    const Json war = osric.ask("api/invade/info")["data"];
    EXPECT_FALSE(war.has("opponent"));
    EXPECT_EQ(war["refresh_coin"], 0);
    const int gold = osric.stored()["coin"].integer();
    EXPECT_NE(opponentOf(osric, "api/invade/find_opponent"), "Cobb the Real") << "somebody made up";
    EXPECT_EQ(osric.stored()["coin"].integer(), gold);

    // Nobody is found twice running, and a defence that holds pays.
    cobb.change(R"({"war":{"shield":0,"fights":0}})");
    EXPECT_EQ(opponentOf(osric, "api/invade/find_opponent"), "Cobb the Real");
    EXPECT_NE(opponentOf(osric, "api/invade/find_opponent"), "Cobb the Real");
    EXPECT_EQ(opponentOf(osric, "api/invade/find_opponent"), "Cobb the Real");
    const Json promised = osric.ask("api/invade/info")["data"]["opponent"]["lose_award"]["cup"];
    osric.ask("api/invade/start_invade", team);
    osric.change(R"({"war":{"cup":600}})");
    osric.ask("api/invade/end_invade", R"({"win":false})");
    EXPECT_EQ(osric.stored()["war"]["cup"].integer(), 600 - promised.integer());
    EXPECT_EQ(lastAttackOn(cobb)["win_invade_jeton"], 15);
    EXPECT_EQ(opponentOf(cobb, "api/invade/find_opponent"), "Osric") << "who attacks needs no defenders";

    // Who has only defended is paid for the week, too. It is news for his letters, not for his log.
    server.control("clock", Json::object({{"add", 7 * 24 * 3600}}));
    cobb.logIn();
    EXPECT_EQ(cobb.ask("api/mail/info")["data"]["mails"][0]["type"], "war");
    EXPECT_EQ(cobb.ask("api/invade/info")["data"]["has_new_history"], false);
}

// Guests who left after a minute still have all the cups that one begins with.
TEST(Server, RanksTheWarAmongThoseWhoFight) {
    TestServer server;
    for (int i = 0; i < 5; ++i) TestClient(server).logIn();
    TestClient fighter(server);
    fighter.logInAs(grownPlayer);
    fighter.change(R"({"war":{"cup":95,"fights":1}})");
    EXPECT_EQ(fighter.ask("api/invade/info")["data"]["cup_rank"], 1);
    server.control("clock", Json::object({{"add", 7 * 24 * 3600}}));
    EXPECT_EQ(fighter.ask("api/mail/info")["data"]["mails"][0]["award"]["diamond"], 100);
}

// Else each attack on somebody who never looks would cost the server more than the one before.
TEST(Server, KeepsTheWarLogShort) {
    TestServer server;
    TestClient raider(server), sleeper(server);
    raider.logInAs(grownPlayer);
    sleeper.logInAs(grownPlayer);
    sleeper.change(
        Json::object({{"war", Json::object({{"log", Json::List(500, Json::object({{"lv", 7}}))}})}}).write());
    raider.change(R"({"battle":{"type":"invade","opponent":{"uid":")" + sleeper.uid + R"("}}})");
    raider.ask("api/invade/end_invade", R"({"win":false})");
    const Json log = sleeper.stored()["war"]["log"];
    EXPECT_EQ(log.size(), 200);
    EXPECT_EQ(log.items().back()["lv"], 20);
    EXPECT_EQ(sleeper.ask("api/invade/history")["data"]["history"].size(), 30);
}

// To close the game is no way out of a battle that goes badly.
TEST(Server, CountsABattleThatNobodyEndedAsLost) {
    const char* grown = R"({"pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"],"lose":1},
        "ladder":{"grade":9,"stars":2},"war":{"cup":100,"opponent":{"cup":100,"expire_time":1800000000}}})";
    const struct {
        const char *start, *team, *looks, *stored;
    } cases[] = {
        {"api/arena/start_fight", R"({"new_team":["1_card","2_card","3_card","6_card"],"team_index":"0"})",
         "api/arena/check_arena", R"({"pve":{"step":6,"lose":2}})"},
        {"api/pvp/start_botladder", "{}", "api/pvp/info", R"({"ladder":{"grade":9,"stars":1}})"},
        {"api/invade/start_invade",
         R"({"team_index":0,"buff_city":"0","new_team":["1_card","2_card","",""]})", "api/invade/info",
         R"({"war":{"cup":93}})"}};
    TestServer server;
    for (const auto& mode : cases) {
        for (const bool looks : {true, false}) {
            SCOPED_TRACE(mode.start);
            TestClient client(server);
            client.logInAs(grownPlayer);
            client.change(grown);
            EXPECT_FALSE(client.ask(mode.start, mode.team).has("error_msg"));
            client.logIn();
            if (looks) {
                client.ask(mode.looks, R"({"kind":"pve"})");
            } else {
                client.ask(
                    "api/dungeon/start",
                    R"({"dungeon_type":"conquer","city_id":"1","team_index":0,"buff_city":"0","new_team":["1_card","","",""]})");
            }
            EXPECT_TRUE(contains(client.stored(), Json::parse(mode.stored))) << client.stored().write();
        }
    }
}

TEST(Server, GivesAPlayerOnePlaceInTheRanking) {
    TestServer server;
    std::list<TestClient> equals;
    for (const char* name : {"Cobb", "Tansy", "Wren"}) {
        equals.emplace_back(server).logInAs(grownPlayer);
        equals.back().change(Json::object({{"name", name}}).write());
        equals.back().change(R"({"ladder":{"grade":9,"stars":2,"points":20,"duels":1}})");
    }
    for (TestClient& client : equals) {
        const Json ranking = client.ask("api/pvp/top")["data"];
        const int place = ranking["self_rank"].integer();
        ASSERT_GT(place, 0);
        EXPECT_EQ(ranking["tops"][static_cast<std::size_t>(place - 1)]["name"].text(),
                  client.stored()["name"].text());
    }
}

TEST(Server, TakesNoMoreFromWhoClosesTheGameThanFromWhoGivesUp) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    const auto fight = [&] {
        client.ask(
            "api/dungeon/start",
            R"({"dungeon_type":"conquer","city_id":"1","team_index":0,"buff_city":"0","new_team":["1_card","","",""]})");
        return client.stored()["stamina"].integer();
    };
    const int full = client.stored()["stamina"].integer(), first = fight();
    client.logIn();
    EXPECT_EQ(client.stored()["stamina"].integer(), full - 1);
    EXPECT_EQ(fight(), first - 1);

    // It was only the line: the end of the battle comes all the same.
    client.logIn();
    client.ask("api/dungeon/end", R"({"dungeon_type":"conquer","win":true,"city_id":"1"})");
    EXPECT_EQ(client.stored()["stamina"].integer(), first - 1);
}

// Only a script conquers a city in the blink of an eye. Lessons may be short.
TEST(Server, BelievesNoVictoryOfAMoment) {
    TestServer server(std::vector<std::string>(), false);
    TestClient client(server);
    client.logIn();
    const auto fight = [&](const char* room, int seconds) {
        client.ask(
            "api/dungeon/start",
            Json::parse(
                R"({"dungeon_type":"conquer","city_id":"0","team_index":0,"buff_city":"0","new_team":["1_card","","",""]})")
                .set("room", room));
        std::this_thread::sleep_for(std::chrono::seconds(seconds));
        return client.ask("api/dungeon/end", R"({"dungeon_type":"conquer","win":true,"city_id":"0"})");
    };
    int step = 0;
    for (const char* lesson : {"-7", "-6", "-5"}) {
        EXPECT_TRUE(fight(lesson, 0)["data"]["exp"].integer() > 0);
        client.ask("api/charactor/set_newbie_step", Json::object({{"step", ++step}}));
    }
    EXPECT_FALSE(fight("", 0)["update_userInfo"].has("cities"));
    EXPECT_EQ(fight("", 6)["update_userInfo"]["cities"]["0"]["cur_conquer"], 2);
}

// A room that is opened anew and won after the chest would pay for the next chest alone.
TEST(Server, ForgetsABattleOnAFloorWhoseChestIsOpened) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    client.change(
        R"({"cities":{"0":{"floors":{"1":{"status":2,"rooms":{"5":{"status":1}}}}}},
            "battle":{"type":"challenge","city":"0","floor":"1","room":"5","team":["1_card","","",""]}})");
    EXPECT_TRUE(client.ask("api/dungeon/get_challenge_floor_award", R"({"city_id":"0","floor":"1"})")
                    .has("update_userInfo"));
    const Json end =
        client.ask("api/dungeon/end", R"({"dungeon_type":"challenge","win":true,"city_id":"0"})");
    EXPECT_EQ(end["error_code"], 1);
    EXPECT_EQ(client.stored()["cities"]["0"]["floors"]["1"]["status"], 1);
}

TEST(Server, KeepsWhatWasPaidForLongerThanOtherLetters) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    client.ask("api/shop/shopping",
               R"({"shop_type":"diamond","index":"1","payway":"test","orderid":"order 1"})");
    server.control("clock", Json::object({{"add", 60 * 24 * 3600}}));
    client.logIn();
    const Json mails = client.ask("api/mail/info")["data"]["mails"];
    EXPECT_EQ(mails[0]["type"], "first_charge") << mails.write();
}

TEST(Server, TellsOfFameByLetter) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    const auto win = [&](const char* team) {
        client.change(std::string(R"({"battle":{"type":"replay","city":"0","stage":4,"team":)") + team +
                      "}}");
        client.ask("api/dungeon/end", R"({"dungeon_type":"replay","win":true,"city_id":"0"})");
        const Json letters = client.ask("api/mail/info")["data"]["mails"];
        std::string senders;
        for (const Json& mail : letters.items()) senders += mail["sender"].text() + ", ";
        client.change(R"({"mails":[]})");
        return senders;
    };
    client.change(
        R"({"cards":{"1_card":{"exp":9},"2_card":{"exp":39,"favor":1},"3_card":{"exp":119,"favor":2}}})");
    EXPECT_EQ(win(R"(["1_card","","",""])"), "Rowan Gatewarden, ");
    EXPECT_EQ(win(R"(["1_card","2_card","3_card",""])"), "Sela Greenbow and Osric Lampkeeper, ");
    client.change(R"({"cities":{"0":{"reputation":199}}})");
    EXPECT_EQ(win(R"(["1_card","","",""])"), "The Bellringers, ");
    EXPECT_EQ(win(R"(["1_card","","",""])"), "");

    // The last letter thanks for all cities. Who freed them before it was written gets it, too.
    client.change(R"({"cities":{"4":{"status":2,"cur_conquer":99}}})");
    client.logIn();
    EXPECT_EQ(client.ask("api/mail/info")["data"]["mails"].size(), 0);
    client.change(R"({"cities":{"0":{"status":2},"1":{"status":2},"2":{"status":2},"3":{"status":2}}})");
    for (int logins = 0; logins < 2; ++logins) client.logIn();
    const Json mails = client.ask("api/mail/info")["data"]["mails"];
    EXPECT_EQ(mails.size(), 1);
    EXPECT_EQ(mails[0]["type"], "city_4");
}

// A table in which each grade has one star, and one sale is over.
TEST(Server, FollowsNewTables) {
    const TestFolder tables, data;
    std::filesystem::copy(madeTables, tables.path, std::filesystem::copy_options::recursive);
    Json table = Json::parse(contentOf(tables.path / "server.json"));
    table.member("ladder").set("stars", std::vector<int>(15, 1));
    table.member("draws").member("coin").set("odds", std::vector<int>{1, 0, 0, 0, 3});
    table.member("shop").member("package").member("1").set("end_sale_time", "2023-11-15 11:00:00");
    table.member("shop").member("package").member("2").set("end_sale_time", "2023-11-15 13:00:00");
    tables.write("server.json", table.write());

    Store store(data.path);
    Player player;
    player.ladder.grade = 14;
    player.ladder.stars = 3;
    store.create(player, "");
    followStars(Tables(tables.path), store);
    const Ladder ladder = store.player(player.uid)->ladder;
    EXPECT_EQ(ladder.stars, 1);
    EXPECT_EQ(ladder.points, 2);

    TestServer server({"--tables", tables.path.string()});
    TestClient client(server);
    client.logInAs(grownPlayer);
    const Json shelf = client.ask("api/shop/show_shop")["data"]["package"];
    EXPECT_FALSE(shelf.has("1"));
    EXPECT_TRUE(shelf.has("2"));
    const std::string chances = client.ask("notice", R"({"resource_version":"13"})")["notice"].write();
    EXPECT_NE(chances.find("Frames: grey 25%, orange 75%."), std::string::npos) << chances;
}

TEST(Server, ServesPackages) {
    const TestFolder files;
    std::filesystem::create_directories(files.path / "update_14");
    std::filesystem::create_directories(files.path / "language_en");
    std::ofstream(files.path / "update_14" / "hello.txt") << std::string(5000, 'x');
    std::ofstream(files.path / "language_en" / "languages.xml") << "<languages/>";
    TestServer server({"--files", files.path.string()});
    TestClient client(server);
    const char* notice =
        R"({"platform":"android","version":"1.0.11","channel":"","resource_version":"13","arena":"iOS_Asia"})";
    const Json reply = client.ask("notice", notice);
    EXPECT_TRUE(
        contains(reply, Json::parse(R"({"update_files":["update_14.zip"],"latest_resource_version":"14"})")))
        << reply.write();
    EXPECT_TRUE(reply["downloadurlhead"].text().ends_with("/packages/"));
    EXPECT_EQ(reply["notice"][0].size(), 5u);

    const std::string zip = server.get("packages/update_14.zip");
    const std::filesystem::path file = files.path / "got.zip";
    std::ofstream(file, std::ios::binary) << zip;
    const unzFile archive = unzOpen(file.c_str());
    ASSERT_TRUE(archive);
    unz_file_info info;
    char name[64];
    std::string names;
    for (int entry = unzGoToFirstFile(archive); entry == UNZ_OK; entry = unzGoToNextFile(archive)) {
        unzGetCurrentFileInfo(archive, &info, name, sizeof name, nullptr, 0, nullptr, 0);
        names += std::string(name) + " ";
    }
    unzClose(archive);
    EXPECT_EQ(names, "update_14/ update_14/hello.txt ");

    long status = 0;
    EXPECT_EQ(server.get("packages/update_14.zip", "10-", &status), zip.substr(10));
    EXPECT_EQ(status, 206);
    EXPECT_EQ(server.get("packages/update_14.zip", "2-5"), zip.substr(2, 4));
    EXPECT_EQ(server.get("packages/language_en.zip", "0-1"), "PK");
    for (const char* name : {"packages/none.zip", "packages/..%2fplayers.db", "packages/", "api/pvp/info"}) {
        server.get(name, "", &status);
        EXPECT_EQ(status, 404) << name;
    }
}

// Else nobody could start the game: the notice is its first question.
TEST(Server, OffersNoUpdateThatItHasNoRoomToPack) {
    const TestFolder files;
    std::filesystem::create_directories(files.path / "update_14");
    TestServer server({"--files", files.path.string()});
    const std::filesystem::path inTheWay = server.data.path / "packages" / "update_14.zip.half";
    std::filesystem::create_directories(inTheWay);
    TestClient client(server);
    const auto isOffered = [&] {
        const Json reply = client.ask("notice", R"({"resource_version":"13"})");
        EXPECT_TRUE(reply.has("notice"));
        return reply.has("update_files");
    };
    EXPECT_FALSE(isOffered());
    std::filesystem::remove(inTheWay);
    EXPECT_TRUE(isOffered());
}

// The next request comes before the answer to the first.
TEST(Server, IsNotHeldUpByAnImpatientClient) {
    TestServer server;
    const std::string request = "POST /notice HTTP/1.1\r\nHost: x\r\nContent-Length: 5\r\n\r\nhello";
    for (int i = 0; i < 20; ++i) {
        const int client = connectTo(server.httpPort());
        EXPECT_GT(send(client, (request + request).data(), 2 * request.size(), MSG_NOSIGNAL), 0);
        ASSERT_FALSE(server.post("notice", "").empty());
        close(client);
    }
}

// The next request stands in the same packet: nobody reads it, and the client hears that he has to call anew.
TEST(Server, EndsAConnectionAfterARequestWithoutABody) {
    TestServer server;
    const std::string next =
        "POST /notice HTTP/1.1\r\nHost: x\r\nContent-Length: 20000\r\n\r\n" + std::string(20000, 'x');
    for (const char* first : {"GET /none HTTP/1.1\r\nHost: x\r\n\r\n",
                              "POST /notice HTTP/1.1\r\nHost: x\r\nContent-Length: 0\r\n\r\n"}) {
        const int client = connectTo(server.httpPort());
        const std::string packet = first + next;
        EXPECT_GT(send(client, packet.data(), packet.size(), MSG_NOSIGNAL), 0);
        std::string answer(64, '\0');
        answer.resize(static_cast<std::size_t>(std::max<ssize_t>(0, recv(client, answer.data(), 64, 0))));
        EXPECT_TRUE(answer.starts_with("HTTP/1.1 ")) << first;
        while (recv(client, answer.data(), 64, 0) > 0) {
        }
        close(client);
        ASSERT_FALSE(server.post("notice", "").empty()) << first;
    }
}

// Hundreds of sockets that say nothing leave room for requests and for duels.
TEST(Server, HasRoomForOthersWhateverTheChatDoes) {
    TestServer server;
    std::vector<int> sockets;
    const auto isAdmitted = [&](const std::string& path) {
        const std::string handshake = "GET " + path + " HTTP/1.1\r\nHost: x\r\n" + upgrade;
        sockets.push_back(connectTo(server.socketPort()));
        EXPECT_GT(send(sockets.back(), handshake.data(), handshake.size(), MSG_NOSIGNAL), 0);
        char answer[12] = "";
        recv(sockets.back(), answer, sizeof answer, 0);
        return std::string_view(answer, sizeof answer) == "HTTP/1.1 101";
    };
    int admitted = 0;
    for (int i = 0; i < 900; ++i) admitted += isAdmitted("/chat/");
    EXPECT_GT(admitted, 500);
    EXPECT_LT(admitted, 900);
    EXPECT_TRUE(isAdmitted("/ladder/"));
    EXPECT_FALSE(server.post("notice", "").empty());
    for (const int socket : sockets) close(socket);
}

TEST(Server, GivesEachAddressItsShareOfTheConnections) {
    TestServer server({"--connections-each", "5"});
    constexpr double moment = 0.2;
    std::vector<int> clients;
    for (int i = 0; i < 8; ++i) {
        const bool hasRoom = i < 5;
        clients.push_back(connectTo(i % 2 == 0 ? server.httpPort() : server.socketPort(), 2));
        EXPECT_EQ(isHungUp(clients.back(), hasRoom ? moment : 10), !hasRoom) << i;
    }
    const int other = connectTo(server.httpPort(), 3);
    EXPECT_FALSE(isHungUp(other, moment));
    close(clients[0]);
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    const int next = connectTo(server.httpPort(), 2);
    EXPECT_FALSE(isHungUp(next, moment)) << "a place is free again";
    for (const int client : clients) close(client);
    close(other);
    close(next);
}

TEST(Server, LetsEachAddressBringFewNewGuestsAMinute) {
    TestServer server({"--guests-each", "2"});
    const auto logIn = [&](unsigned from, const std::string& uid) {
        const std::string text =
            R"({"uid":")" + uid +
            R"(","timestamp":1,"last_update_time":1,"openid":"","token":"","platform":"","client_version":"","arena":""})";
        const std::string body = "data=" + text + "&captcha=" + signature(text, "lantern-salt");
        const std::string request =
            "POST /api/login/login HTTP/1.0\r\nHost: x\r\nContent-Length: " + std::to_string(body.size()) +
            "\r\n\r\n" + body;
        const int client = connectTo(server.httpPort(), from);
        EXPECT_GT(send(client, request.data(), request.size(), MSG_NOSIGNAL), 0);
        std::string answer;
        char bytes[4096];
        for (ssize_t more; (more = recv(client, bytes, sizeof bytes, 0)) > 0;)
            answer.append(bytes, static_cast<std::size_t>(more));
        close(client);
        const Json reply = Json::parse(answer.substr(answer.find("\r\n\r\n") + 4));
        return reply["data"]["user_info"]["uid"].text();
    };
    const std::string first = logIn(2, "");
    EXPECT_FALSE(first.empty());
    EXPECT_FALSE(logIn(2, "").empty());
    EXPECT_TRUE(logIn(2, "").empty());
    EXPECT_EQ(logIn(2, first), first) << "he is known";
    EXPECT_FALSE(logIn(3, "").empty());
}

// Who sends a byte now and then keeps no place for ever.
TEST(Server, EndsARequestThatDoesNotCome) {
    TestServer server({"--speed", "10"});
    const int client = connectTo(server.httpPort());
    std::string text = "POST /notice HTTP/1.1\r\nHost: x\r\nContent-Length: 500\r\n\r\n";
    const auto began = std::chrono::steady_clock::now();
    bool isOver = false;
    while (!isOver && std::chrono::steady_clock::now() - began < std::chrono::seconds(8)) {
        isOver = send(client, text.data(), text.size(), MSG_NOSIGNAL) < 0;
        text = "x";
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    EXPECT_TRUE(isOver);
    close(client);
}

// A phone that was put away in the middle of a download.
TEST(Server, EndsADownloadThatNobodyReads) {
    const TestFolder files;
    files.write("update_14.zip", std::string(20'000'000, 'x'));
    TestServer server({"--speed", "60", "--files", files.path.string()});
    const int client = connectTo(server.httpPort());
    const std::string request = "GET /packages/update_14.zip HTTP/1.1\r\nHost: x\r\n\r\n";
    EXPECT_GT(send(client, request.data(), request.size(), MSG_NOSIGNAL), 0);
    std::this_thread::sleep_for(std::chrono::seconds(4));
    std::string answer(20'000'000, '\0');
    std::size_t length = 0;
    for (ssize_t more = 1; more > 0 && length < answer.size(); length += static_cast<std::size_t>(more))
        more = std::max<ssize_t>(0, recv(client, answer.data(), answer.size(), 0));
    EXPECT_GT(length, 0);
    EXPECT_LT(length, answer.size());
    close(client);
}

// At the first port nobody listens to a socket. At the other one a request has nothing to look for, least of
// all one with more body than it announces.
TEST(Server, HangsUpOnWhoeverHasTakenTheWrongPort) {
    TestServer server;
    const std::pair<int, std::string> calls[] = {
        {server.httpPort(), "GET /chat/ HTTP/1.1\r\nHost: x\r\n" + upgrade},
        {server.socketPort(), "POST /notice HTTP/1.1\r\nHost: x\r\nContent-Length: 5\r\n\r\nhello there"}};
    for (const auto& [port, text] : calls) {
        const int client = connectTo(port);
        EXPECT_GT(send(client, text.data(), text.size(), MSG_NOSIGNAL), 0);
        EXPECT_TRUE(isHungUp(client)) << text;
        close(client);
    }
}

// Nobody can prove here that an order was paid or an account is his.
TEST(Server, TakesNobodysWordWhenOthersReachIt) {
    TestServer server({"--host", "0.0.0.0"});
    TestClient client(server);
    client.logInAs(grownPlayer);
    const char* order = R"({"shop_type":"diamond","index":"1","payway":"x","orderid":"made up"})";
    EXPECT_EQ(client.ask("api/shop/shopping", order)["error_msg"], "This order is not paid.");
    server.control("token", Json::parse(R"({"openid":"ann","token":"secret"})"));
    EXPECT_EQ(client.ask("api/login/login",
                         R"({"last_update_time":1,"openid":"ann","token":"secret","platform":"shop",
                             "client_version":"1.0.11","arena":"iOS_Asia"})")["error_msg"],
              "Only guests can play here.");
}

// His page still shows the old rewards.
TEST(Server, SendsTheRewardsOfAnEventThatIsOver) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    client.change(R"({"drawnCards":10})");
    client.logIn();
    server.control("clock", Json::parse(R"({"add":8640000})"));
    EXPECT_EQ(client.ask("api/activity/get_gachaward", R"({"step":0})")["error_msg"],
              "This event is over. Your rewards are in your mail.");
    EXPECT_EQ(client.stored()["mails"].items().back()["type"], "draws");
    EXPECT_TRUE(client.ask("api/mail/info")["data"]["mails"][0]["award"].has("coin"));
}

// One connection carries many requests, and what is long comes packed to whoever understands that.
TEST(Server, SparesTheLine) {
    TestServer server;
    const std::string text =
        R"({"uid":"","timestamp":1,"last_update_time":0,"openid":"","token":"","platform":"","client_version":"","arena":""})";
    const std::string body = "data=" + text + "&captcha=" + signature(text, "lantern-salt");
    const std::string address = "http://127.0.0.1:" + std::to_string(server.httpPort()) + "/api/login/login";
    CURL* client = curl_easy_init();
    curl_easy_setopt(client, CURLOPT_URL, address.c_str());
    curl_easy_setopt(client, CURLOPT_POSTFIELDS, body.c_str());
    curl_easy_setopt(
        client, CURLOPT_WRITEFUNCTION, +[](char* bytes, std::size_t, std::size_t count, void* target) {
            static_cast<std::string*>(target)->append(bytes, count);
            return count;
        });
    curl_off_t sizes[2] = {};
    for (const bool isPacked : {false, true}) {
        std::string reply;
        curl_easy_setopt(client, CURLOPT_WRITEDATA, &reply);
        curl_easy_setopt(client, CURLOPT_ACCEPT_ENCODING, isPacked ? "gzip" : nullptr);
        ASSERT_EQ(curl_easy_perform(client), CURLE_OK);
        EXPECT_TRUE(Json::parse(reply)["data"]["update_configs"]["card_config"].isText());
        long connects = 0;
        curl_easy_getinfo(client, CURLINFO_NUM_CONNECTS, &connects);
        EXPECT_EQ(connects, isPacked ? 0 : 1);
        curl_easy_getinfo(client, CURLINFO_SIZE_DOWNLOAD_T, &sizes[isPacked]);
    }
    EXPECT_LT(sizes[1] * 3, sizes[0]);
    curl_easy_cleanup(client);
}

TEST(Server, EndsWhenItIsAskedAndWithItsParent) {
    TestServer server;
    EXPECT_EQ(server.terminate(), 0);

    // The parent starts a server and leaves; the pipe closes when the last of its children is gone.
    const TestFolder data;
    const std::string command = std::string(serverProgram) +
                                " --with-parent $$ --port 0 --chat-port 0 --tables " + madeTables +
                                " --data " + data.path.string() + " &";
    FILE* output = popen(("sh -c '" + command + "'").c_str(), "r");
    const auto began = std::chrono::steady_clock::now();
    char line[100] = "";
    EXPECT_TRUE(fgets(line, sizeof line, output));
    while (fgets(line, sizeof line, output)) {
    }
    pclose(output);
    EXPECT_LT(std::chrono::steady_clock::now() - began, std::chrono::seconds(10));
}
