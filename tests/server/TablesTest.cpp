// The game's tables, such as prices and odds. The owner of a server can change them, and clients download the
// tables that have changed when they log in.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>

#include "PatchedTables.h"
#include "RequestCases.h"
#include "StoredPlayer.h"
#include "TestClock.h"
#include "server/store/Tables.h"

// The server's clock starts at 11:00 on 15 November 2023.
TEST(NewTables, CanEndASale) {
    const PatchedTables tables(R"({"shop":{"package":{"1":{"end_sale_time":"2023-11-15 11:00:00"},
                                                      "2":{"end_sale_time":"2023-11-15 13:00:00"}}}})");
    TestServer server({"--tables", tables.path.string()});
    TestClient client(server);
    client.logInAs(grownPlayer);
    const Json packages = client.ask("api/shop/show_shop")["data"]["package"];
    EXPECT_FALSE(packages.has("1"));
    EXPECT_TRUE(packages.has("2"));
    EXPECT_EQ(client.ask("api/shop/shopping",
                         R"({"shop_type":"package","index":"1","payway":"","orderid":""})")["error_msg"],
              "This is not on sale now.");
}

TEST(NewTables, ChangeTheOddsOnTheNoticeBoard) {
    // The relative odds of cards with a grey, green, blue, purple and orange frame.
    const PatchedTables tables(R"({"draws":{"coin":{"odds":[1,0,0,0,3]},"diamond":{"odds":[0,0,1,1,0]}}})");
    TestServer server({"--tables", tables.path.string()});
    TestClient client(server);
    const std::string notice = client.ask("notice", R"({"resource_version":"13"})")["notice"].write();
    EXPECT_THAT(notice, testing::ContainsRegex("Gold pack.*Frames: grey 25%, orange 75%\\..*"
                                               "Diamond pack.*Frames: blue 50%, purple 50%\\."));
}

TEST(NewTables, ChangeTheRewardsOfTheWar) {
    // Rank 0 stands for all ranks that are not in the list.
    const PatchedTables tables(R"({"war":{"rank_awards":[{"rank":1,"award":{"diamond":9}},
                                                         {"rank":0,"award":{"diamond":2}}]}})");
    TestServer server({"--tables", tables.path.string()});
    TestClient winner(server), second(server);
    constexpr const char* fighter = R"({"war":{"fights":1}})";
    winner.logInAs(fighter);
    second.logInAs(fighter);
    changePlayer(winner, [](Player& player) { player.war.cup = 100; });
    changePlayer(second, [](Player& player) { player.war.cup = 90; });
    advanceClock(server, week);
    const auto diamonds = [](TestClient& client) {
        return client.ask("api/mail/info")["data"]["mails"][0]["award"]["diamond"];
    };
    EXPECT_EQ(diamonds(winner), 9);
    EXPECT_EQ(diamonds(second), 2);
}

// The folder assets/tables contains the sources of the tables, under the same file names. If a server used
// them by mistake, players would have no stamina and meet enemies of level 0.
TEST(Tables, MustBeBuiltBeforeTheServerLoadsThem) {
    try {
        const ::Tables tables(projectFile("assets/tables"));
        ADD_FAILURE() << "the sources were accepted";
    } catch (const std::runtime_error& refusal) {
        EXPECT_THAT(refusal.what(), testing::HasSubstr("build/pack/tables"));
    }
}

namespace {

// Tables that were changed at 8:00, except for card_config.json, which was changed at 10:00.
struct DatedTables : TestFolder {
    DatedTables() {
        std::filesystem::copy(madeTables, path, std::filesystem::copy_options::recursive);
        for (const auto& table : std::filesystem::directory_iterator(path))
            setTime(table.path().filename(), 8);
        setTime("card_config.json", 10);
    }
    void setTime(const std::string& table, int timeOfDay) const {
        std::filesystem::last_write_time(path / table, midnight + std::chrono::hours(timeOfDay));
    }

    // Not a real midnight, but the tests only compare times.
    const std::filesystem::file_time_type midnight =
        std::filesystem::file_time_type::clock::now() - std::chrono::hours(48);
};

// At login, a client sends the time of its newest table. If the server has a table from exactly this time, it
// sends only newer ones. Otherwise, the client's tables may be from another server, so it sends all.
class TableDownload : public testing::Test {
protected:
    // Each reply with tables also contains the time of the newest one.
    static constexpr std::size_t none = 0, oneAndItsTime = 2, allAndTheirTime = 18;

    static std::size_t tablesFor(TestClient& client) {
        return client.logIn()["data"]["update_configs"].size();
    }
    // Changes a table other than card_config.json while the server is off.
    void changeTableAt(int timeOfDay) {
        server.killAndRestart([&] { tables.setTime("common_config.json", timeOfDay); });
    }

    const DatedTables tables;
    TestServer server{{"--tables", tables.path.string()}};
    TestClient client{server};
};

}  // namespace

TEST_F(TableDownload, ContainsAllTablesAtTheFirstLogin) {
    EXPECT_EQ(tablesFor(client), allAndTheirTime);
    EXPECT_EQ(tablesFor(client), none);
}

TEST_F(TableDownload, ContainsOnlyNewerTables) {
    client.logIn();
    changeTableAt(12);
    EXPECT_EQ(tablesFor(client), oneAndItsTime);
    EXPECT_EQ(tablesFor(client), none);
}

TEST_F(TableDownload, ContainsAllTablesIfTheServerHasRestoredAnOlderVersion) {
    changeTableAt(12);
    client.logIn();
    changeTableAt(8);  // an older version was restored
    EXPECT_EQ(tablesFor(client), allAndTheirTime);
    EXPECT_EQ(tablesFor(client), none);
}

TEST_F(TableDownload, IsCompleteForPlayersFromAnotherServer) {
    TestClient guest(server);
    client.logIn();
    guest.tablesDate = client.tablesDate + hour;  // the newest table of the other server is from 11:00
    EXPECT_EQ(tablesFor(guest), allAndTheirTime);
    EXPECT_EQ(tablesFor(guest), none);
    changeTableAt(12);
    EXPECT_EQ(tablesFor(guest), oneAndItsTime) << "the guest now has the tables of this server";
}
