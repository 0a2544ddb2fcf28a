#include <gtest/gtest.h>
#include <sqlite3.h>

#include <chrono>
#include <fstream>
#include <thread>

#include "RequestCases.h"
#include "TestServer.h"

namespace {

// Returns the content of the database file, including everything that was still in the write-ahead log.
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

}  // namespace

TEST(Store, HandlesARepeatedRequestOnce) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    const auto buy = [&] { return client.ask("api/gacha/buy_gacha_item", R"({"gacha_type":"coin"})"); };
    const auto told = [](const Json& reply) { return reply["update_userInfo"]["coin"].integer(); };

    server.control("fault", Json::parse(R"({"on":"api/gacha/buy_gacha_item","do":"lose"})"));
    buy();
    EXPECT_TRUE(client.isBroken);
    EXPECT_EQ(told(client.askAgain()), 49500);
    EXPECT_EQ(told(client.askAgain()), 49500) << "even if the first reply arrived";
    // A slow connection delivers the first request again, long after others.
    TestClient slow = client;
    for (int i = 0; i < 10; ++i) EXPECT_EQ(told(buy()), 49000 - 500 * i);
    server.control("clock", Json::parse(R"({"add":20})"));
    EXPECT_EQ(told(slow.askAgain()), 44500) << "the current amount";
    EXPECT_EQ(client.stored()["coin"].integer(), 44500);
    // The same text for another path is another request.
    client.ask("api/activity/get_sign_award");
    client.timestamp--;
    EXPECT_FALSE(client.ask("api/activity/get_launchgift").has("error_msg"));
    EXPECT_EQ(client.stored()["giftTakenOn"], client.stored()["signedOn"]);
    // The server only stores the last replies, but always the newest one.
    for (int i = 0; i < 20; ++i) buy();
    const Json coins = client.stored()["coin"];
    client.askAgain();
    EXPECT_EQ(client.stored()["coin"], coins);
}

// Otherwise, opening the shop over and over would fill the disk. The end of a battle is always stored,
// because a slow connection may deliver it again during the next battle.
TEST(Store, StoresNoRepliesToRequestsThatChangeNothing) {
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
    } requests[] = {{"api/shop/show_shop", "{}", 0},
                    {"api/pvp/top", "{}", 0},
                    {"api/gacha/buy_gacha_item", R"({"gacha_type":"coin"})", 1},
                    {"api/pvp/end_ladder", R"({"get_city_jeton":0,"win":true,"is_bot":false})", 2}};
    for (const auto& request : requests) {
        EXPECT_FALSE(client.ask(request.path, request.members).has("error_msg")) << request.path;
        EXPECT_FALSE(client.askAgain().has("error_msg")) << request.path;
        EXPECT_EQ(remembered(), request.replies) << request.path;
    }
}

TEST(Store, SendsChangesAgainIfTheReplyWasLost) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    client.change(R"({"pk_jeton":7,"coin":8})");
    server.control("fault", Json::parse(R"({"on":"api/charactor/turn_guide_flags","do":"lose"})"));
    client.ask("api/charactor/turn_guide_flags", R"({"flag":"conquer"})");
    EXPECT_EQ(client.ask("api/pvp/info")["update_userInfo"]["pk_jeton"], 7);
    const Json update = client.ask("api/pvp/info")["update_userInfo"];
    EXPECT_FALSE(update.has("pk_jeton"));
    EXPECT_EQ(update["coin"], 8) << "another device may have spent money";
    EXPECT_EQ(update["items"]["gachacoin_item"], 2) << "and opened packs";
}

TEST(Store, LosesNothingWhenTheServerIsKilled) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    // so that the week does not end when the server restarts
    client.change(R"({"war":{"cup":200,"fights":1}})");
    server.control("fault", Json::parse(R"({"on":"api/gacha/buy_gacha_item","do":"lose"})"));
    client.ask("api/gacha/buy_gacha_item", R"({"gacha_type":"coin"})");
    const Json before = client.stored();
    server.killAndRestart();
    EXPECT_EQ(client.stored(), before);
    EXPECT_EQ(client.askAgain()["update_userInfo"]["coin"].integer(), 49500);
    EXPECT_EQ(client.stored(), before);
    const Json update = client.ask("api/gacha/buy_gacha_item", R"({"gacha_type":"coin"})")["update_userInfo"];
    EXPECT_TRUE(update.has("diamond")) << "the new server does not know what the client knows";
    EXPECT_FALSE(update.has("uid"));
}

// A single wrong bit changes the name of a member, and the player would have no cards.
TEST(Store, KeepsCorruptRecordsForRepair) {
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
    // The corrupt record must not affect other players or the end of the week.
    cobb.logInAs(grownPlayer);
    EXPECT_TRUE(cobb.ask("api/invade/find_opponent")["data"].has("opponent"));
    server.control("clock", Json::parse(R"({"add":604800})"));
    EXPECT_FALSE(cobb.logIn().has("error_msg"));

    server.killAndRestart([&] { change(file, R"(,"bards":)", R"(,"cards":)"); });
    EXPECT_EQ(tansy.stored()["cards"], before["cards"]);
    EXPECT_FALSE(tansy.logIn().has("error_msg"));
}

// The first format had no columns for the checksum, the weekly reset and inactive guests. If a member of the
// record is renamed, every player loses its value.
TEST(Store, UpgradesTheFirstDatabaseFormat) {
    const std::string record = R"({"uid":"abcdefgh01234567","publicId":"L7","name":"Tansy","exp":9,"lv":8,
        "vip_lv":1,"stamina":7,"next_recover_stamina_time":1700046300,"capital_city":"0","diamond":6,"coin":5,
        "pk_jeton":4,"heroSoul":3,"invade_jeton":2,"picture":1,"subpicture":2,"nature":[1,2,3,4,5,6],
        "nature_remain":7,"buy_stamina_cnt":1,"newbie_step":8,"items":{"gachacoin_item":2},
        "cards":{"1_card":{"exp":9,"favor":1,"lv":2,"num":3,"is_new":true}},
        "cities":{"0":{"status":2,"lv":2,"cur_conquer":9,"reputation":60,"reputation_lv":1,"jeton":40,"floors":{
            "1":{"status":1,"claims":2,"refill":1700046400,"boxCard":"5_card","rooms":{
                "1":{"status":2,"score":1,"isExtraPaid":true}}}}}},
        "teams":[{"cards":["1_card","","",""],"flag":"1"}],"cur_team_index":1,"guidesDone":["city","gacha"],
        "chests":[{"status":3,"can_get_time":1700046500,"wait_time":60,"award_name":"Crate","quality":"b",
            "award":{"coin":9}},{"status":0},{"status":0},{"status":0}],
        "mails":[{"id":1,"title":"Hello","content":"Hello, Tansy","sender":"Cobb","type":"welcome",
            "created":1700046000,"expires":1800000000,"award":{"coin":8},"isRead":true,"isClaimed":true}],
        "mailsShown":[1],
        "battle":{"number":3,"type":"challenge","city":"0","stage":4,"floor":"1","room":"2","stamina":5,
            "returned":4,"began":1700046000,"team":["1_card","","",""],"opponent":{"uid":"x"}},
        "battles":3,
        "pve":{"step":5,"picks":["1_card"],"pools":[["1_card"]],"win":1,"lose":1,"order":["1_card","","",""],
            "flag":"1"},
        "pvp":{"step":6},"discountCards":["5_card"],
        "ladder":{"grade":9,"stars":2,"points":20,"duels":3,"result":{"data":{"exp":4}}},
        "war":{"cup":300,"shield":1700046100,"fights":2,"watch":{"cards":["1_card","","",""],"flag":"1"},
            "opponent":{"uid":"y"},"attackedToday":["y"],"hasNews":true,
            "log":[{"status":1,"attacker":"z","name":"Osric","capital_city":"1","lv":5,"cup":90,
                "time":1700046200,"lose_coin":7,"win_invade_jeton":6,"isAnswered":true}]},
        "today":20231115,"dailyTasks":[{"task":2,"current":1,"isDone":true,"canRefresh":false}],
        "boughtToday":{"item7":1},"cityAwardOn":20231115,"signDay":2,"signedOn":20231115,"giftDay":3,
        "giftTakenOn":20231115,"drawAwardEnds":1700100000,"drawnCards":5,"drawAwardsTaken":[1],
        "boughtEver":{"item7":2},"isFirstCharge":false,"counts":{"mails":1},"tasksTaken":{"1":2}})";
    TestServer server;
    TestClient client(server);
    client.logIn();
    server.killAndRestart([&] {
        sqlite3* store = nullptr;
        sqlite3_open((server.data.path / "players.db").c_str(), &store);
        const std::string downgrade =
            "DROP TRIGGER repaired; DROP INDEX war; DROP INDEX movers; DROP INDEX strays;"
            "ALTER TABLE players DROP COLUMN sum; ALTER TABLE players DROP COLUMN moves;"
            "ALTER TABLE players DROP COLUMN stray;"
            "UPDATE players SET uid = 'abcdefgh01234567', state = '" +
            record + "'";
        EXPECT_EQ(sqlite3_exec(store, downgrade.c_str(), nullptr, nullptr, nullptr), SQLITE_OK)
            << sqlite3_errmsg(store);
        sqlite3_close(store);
    });
    client.uid = "abcdefgh01234567";
    const Json expected = Json::parse(record), upgraded = client.stored();
    for (const auto& [member, value] : expected.members())
        EXPECT_TRUE(contains(upgraded[member], value)) << member << ": " << upgraded[member].write();
    server.control("clock", Json::object({{"add", 7 * 24 * 3600}}));
    EXPECT_EQ(client.stored()["war"]["cup"], 200);
}

// Such a record may come from an older server or from a repair by hand.
TEST(Store, ReadsRecordsWithMissingMembers) {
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
        for (const RequestCase& request : requestCases) {
            client.ask(request.path, request.members);
            ASSERT_FALSE(client.isBroken) << request.path;
        }
    }

    // Missing data must not affect other players either. The same is true for gaps within a member.
    TestClient raider(server);
    raider.logInAs(R"({"teams":null})");
    client.change(whole.write());
    client.change(R"({"pve":{"step":2},"war":{"log":[{"attacker":")" + raider.uid + R"("}]}})");
    const struct {
        const char *path, *members;
    } requests[] = {{"api/arena/select_card", R"({"kind":"pve","step":2,"card_id":"1_card"})"},
                    {"api/invade/start_defense",
                     R"({"team_index":0,"buff_city":"0","new_team":["1_card","","",""],"history_index":0})"}};
    for (const auto& request : requests) {
        client.ask(request.path, request.members);
        EXPECT_FALSE(client.isBroken) << request.path;
    }
}

TEST(Store, DeletesGuestsWhoNeverPlayed) {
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

TEST(Store, MovesTheWriteAheadLogInTheBackground) {
    TestServer server;
    const std::filesystem::path file = server.data.path / "players.db";
    const auto before = std::filesystem::file_size(file);
    server.control("crowd", Json::parse(R"({"count":3000})"));
    const auto isMoved = [&] { return std::filesystem::file_size(file) > before + 3000 * 1000; };
    for (int i = 0; i < 3000 && !isMoved(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_TRUE(isMoved());
}
