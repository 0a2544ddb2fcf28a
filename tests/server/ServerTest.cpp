#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <vector>

#include "IPv6.h"
#include "ProjectFile.h"
#include "RequestCases.h"
#include "TestServer.h"
#include "server/rules/Ladder.h"

namespace {

// The game's tables with a merge patch for server.json.
struct PatchedTables : TestFolder {
    explicit PatchedTables(const char* patch) {
        std::filesystem::copy(madeTables, path, std::filesystem::copy_options::recursive);
        Json table = Json::parse(contentOf(path / "server.json"));
        table.merge(Json::parse(patch));
        write("server.json", table.write());
    }
};

// Servers in test mode can cause errors on the network, so that tests see how the game reacts. In these
// tests, the client buys a gold pack for 500 gold and meets such an error.
class InjectedFaults : public testing::Test {
protected:
    InjectedFaults() { client.logInAs(grownPlayer); }

    Json buyPackWith(const char* fault) {
        server.control("fault", Json::parse(fault).set("on", "api/gacha/buy_gacha_item"));
        return client.ask("api/gacha/buy_gacha_item", R"({"gacha_type":"coin"})");
    }
    int gold() { return client.stored()["coin"].integer(); }

    TestServer server;
    TestClient client{server};
};

}  // namespace

TEST_F(InjectedFaults, CanReplaceTheReplyBeforeOrAfterThePurchase) {
    constexpr const char* none = "";  // the connection breaks without a complete reply
    constexpr bool isBought = true, isNotBought = false;
    const struct {
        const char *fault, *reply;
        bool isPackBought;
    } cases[] = {{R"({"do":"refuse"})", none, isNotBought},
                 {R"({"do":"lose"})", none, isBought},
                 {R"({"do":"cut","bytes":20})", none, isBought},
                 {R"({"do":"text","text":"{}"})", "{}", isBought},
                 {R"({"do":"error","code":3,"msg":"Full moon"})",
                  R"({"error_code":3,"error_msg":"Full moon"})", isNotBought},
                 {R"({"do":"merge","patch":{"data":{"x":[1]},"timestamp":null}})",
                  R"({"data":{"x":[1]},"timestamp":null})", isBought}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.fault);
        const int goldBefore = gold();
        const Json reply = buyPackWith(test.fault);
        EXPECT_EQ(client.isBroken, test.reply == std::string(none));
        if (!client.isBroken) {
            EXPECT_TRUE(contains(reply, Json::parse(test.reply))) << reply.write();
        }
        EXPECT_EQ(gold(), test.isPackBought ? goldBefore - 500 : goldBefore);
    }
}

TEST_F(InjectedFaults, CanDelayTheReply) {
    const auto start = std::chrono::steady_clock::now();
    const Json reply = buyPackWith(R"({"do":"late","seconds":0.3})");
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(300));
    EXPECT_TRUE(reply["data"].isObject()) << reply.write();
}

TEST_F(InjectedFaults, CanStartLateAndStopAfterAFewRequests) {
    server.control(
        "fault", Json::parse(R"({"on":"api/pvp/info","do":"error","code":2,"msg":"x","skip":1,"times":2})"));
    std::vector<int> errorCodes;  // 0 for a normal reply
    for (int i = 0; i < 4; ++i) errorCodes.push_back(client.ask("api/pvp/info")["error_code"].integer());
    EXPECT_THAT(errorCodes, testing::ElementsAre(0, 2, 2, 0));
}

TEST(Server, ShowsTestsTheRequestsThatHaveArrived) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    server.control("seen");  // returns the requests so far, and forgets them
    client.ask("api/card/off_new", R"({"card_id":"1_card"})");
    EXPECT_TRUE(contains(server.control("seen"),
                         Json::parse(R"([{"on":"api/card/off_new","content":{"card_id":"1_card"}}])")));
}

TEST(Server, SeparatesAccountsAndGuests) {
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
    // Even with the right uid, a guest login gives no access to a registered account.
    EXPECT_NE(uidOf(logIn("", "", ann)), ann);
}

TEST(NewTables, TakeStarsThatAGradeNoLongerHas) {
    const TestFolder data;
    Store store(data.path);
    Player player;
    player.ladder.grade = 14;
    player.ladder.stars = 3;
    store.create(player, "");
    const PatchedTables oneStarPerGrade(R"({"ladder":{"stars":[1,1,1,1,1,1,1,1,1,1,1,1,1,1,1]}})");
    adaptToStars(Tables(oneStarPerGrade.path), store);
    const Ladder ladder = store.player(player.uid)->ladder;
    EXPECT_EQ(ladder.stars, 1);
    EXPECT_EQ(ladder.points, 2) << "this star, and the one of the lowest grade, 15";
}

TEST(NewTables, EndRunningSales) {
    const PatchedTables tables(R"({"shop":{"package":{"1":{"end_sale_time":"2023-11-15 11:00:00"},
                                                      "2":{"end_sale_time":"2023-11-15 13:00:00"}}}})");
    TestServer server({"--tables", tables.path.string()});  // its clock starts at noon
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
    // The odds are relative, and start with grey frames.
    const PatchedTables tables(R"({"draws":{"coin":{"odds":[1,0,0,0,3]},"diamond":{"odds":[0,0,1,1,0]}}})");
    TestServer server({"--tables", tables.path.string()});
    TestClient client(server);
    const std::string notice = client.ask("notice", R"({"resource_version":"13"})")["notice"].write();
    EXPECT_THAT(notice, testing::ContainsRegex("Gold pack.*Frames: grey 25%, orange 75%\\..*"
                                               "Diamond pack.*Frames: blue 50%, purple 50%\\."));
}

TEST(NewTables, ChangeTheRewardsOfTheWar) {
    const PatchedTables tables(R"({"war":{"rank_awards":[{"rank":1,"award":{"diamond":9}},
                                                         {"rank":0,"award":{"diamond":2}}]}})");
    TestServer server({"--tables", tables.path.string()});
    TestClient winner(server), second(server);
    winner.logInAs(R"({"war":{"fights":1,"cup":100}})");
    second.logInAs(R"({"war":{"fights":1,"cup":90}})");
    server.control("clock", Json::object({{"add", 7 * 24 * 3600}}));  // the week ends
    EXPECT_EQ(winner.ask("api/mail/info")["data"]["mails"][0]["award"]["diamond"], 9);
    EXPECT_EQ(second.ask("api/mail/info")["data"]["mails"][0]["award"]["diamond"], 2)
        << "rank 0 means all other players";
}

// The sources have the same file names. With them, players would have no stamina and meet enemies of level 0.
TEST(Server, RejectsTablesThatHaveNotBeenBuilt) {
    try {
        const Tables tables(projectFile("assets/tables"));
        ADD_FAILURE() << "the sources were accepted";
    } catch (const std::runtime_error& refusal) {
        EXPECT_THAT(refusal.what(), testing::HasSubstr("build/pack/tables"));
    }
}

// At login, a client sends the time of its newest table. If the server has a table from exactly this time, it
// sends only newer ones. Otherwise, the client's tables may be from another server, so it sends all.
TEST(Server, SendsAllTablesToPlayersFromAnotherServer) {
    const TestFolder here, elsewhere;
    const auto midnight = std::filesystem::file_time_type::clock::now() - std::chrono::hours(48);
    const auto setTime = [&](const std::filesystem::path& table, int hour) {
        std::filesystem::last_write_time(table, midnight + std::chrono::hours(hour));
    };
    const auto copyTables = [&](const std::filesystem::path& folder, int hour) {
        std::filesystem::copy(madeTables, folder, std::filesystem::copy_options::recursive);
        for (const auto& table : std::filesystem::directory_iterator(folder)) setTime(table, hour);
    };
    copyTables(here.path, 8);
    setTime(here.path / "card_config.json", 10);
    copyTables(elsewhere.path, 11);
    TestServer server({"--tables", here.path.string()}), otherServer({"--tables", elsewhere.path.string()});

    const auto tablesFor = [](TestClient& client) { return client.logIn()["data"]["update_configs"].size(); };
    constexpr std::size_t none = 0, oneAndItsTime = 2, allAndTheirTime = 18;
    TestClient host(server), guest(server), guestAtHome(otherServer);
    EXPECT_EQ(tablesFor(host), allAndTheirTime);
    EXPECT_EQ(tablesFor(guestAtHome), allAndTheirTime);
    guest.tablesDate = guestAtHome.tablesDate;  // it is the same device

    // Another table changes several times while the server is off.
    const struct {
        int hour;
        std::size_t forHost, forGuest;
        const char* reason;
    } changes[] = {
        {12, oneAndItsTime, allAndTheirTime, "the host has the table from 10:00, the guest one from 11:00"},
        {8, allAndTheirTime, allAndTheirTime, "both have the table from 12:00, which is gone"},
        {13, oneAndItsTime, oneAndItsTime, "both have the table from 10:00"}};
    for (const auto& change : changes) {
        SCOPED_TRACE(change.reason);
        server.killAndRestart([&] { setTime(here.path / "common_config.json", change.hour); });
        EXPECT_EQ(tablesFor(host), change.forHost);
        EXPECT_EQ(tablesFor(guest), change.forGuest);
        EXPECT_EQ(tablesFor(host), none);
        EXPECT_EQ(tablesFor(guest), none);
    }
}

TEST(Server, TellsOldAppsToUpdate) {
    TestServer server({"--oldest-app", "1.0.11", "--new-app", "http://x/app"});
    TestClient client(server);
    for (const auto& [version, path] : {std::pair("1.0.9", "http://x/app"), {"1.0.11", ""}, {"1.1", ""}}) {
        const Json news = client.ask("notice", Json::object({{"version", version}}));
        EXPECT_EQ(news["new_version_path"].text(), path) << version;
    }
}

// The server cannot check accounts and payments.
TEST(Server, RejectsAccountsAndPaymentsIfOthersCanJoin) {
    constexpr bool isTest = false;  // a server as players run it
    for (const auto& [option, value] : {std::pair("--host", "0.0.0.0"),
                                        {"--host", hasIPv6() ? "::" : "0.0.0.0"},
                                        {"--connections-each", "0"}}) {
        SCOPED_TRACE(value);
        TestServer server({option, value}, isTest);
        TestClient client(server);
        client.logIn();
        const char* order = R"({"shop_type":"diamond","index":"1","payway":"x","orderid":"made up"})";
        EXPECT_TRUE(contains(client.ask("api/shop/shopping", order),
                             Json::parse(R"({"error_code":8,"error_msg":"This order is not paid."})")));
        EXPECT_EQ(client.ask("api/login/login",
                             R"({"last_update_time":1,"openid":"ann","token":"secret","platform":"shop",
                             "client_version":"1.0.11","arena":"iOS_Asia"})")["error_msg"],
                  "Only guests can play here.");
    }
}

TEST(Server, ExitsOnSigtermAndWhenItsParentExits) {
    TestServer server;
    server.interrupt();  // Ctrl-C is meant for the parent, which saves its data and then ends the server
    long status = 0;
    server.get("packages/none", "", &status);
    EXPECT_EQ(status, 404);
    EXPECT_EQ(server.terminate(), 0);

    // The shell starts a server and ends. The pipe closes when the server has ended, too.
    const TestFolder data;
    const std::string command = std::string(serverProgram) +
                                " --with-parent $$ --port 0 --chat-port 0 --tables " + madeTables +
                                " --data " + data.path.string() + " &";
    FILE* output = popen(("sh -c '" + command + "'").c_str(), "r");
    char line[100] = "";
    EXPECT_TRUE(fgets(line, sizeof line, output));
    while (fgets(line, sizeof line, output)) {  // this would never end if the server kept running
    }
    pclose(output);
}
