#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>

#include "IPv6.h"
#include "ProjectFile.h"
#include "RequestCases.h"
#include "TestServer.h"
#include "server/rules/Ladder.h"

TEST(Server, InjectsErrorsWhenTestsAskForThem) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    const struct {
        const char *fault, *reply;  // "" if the connection breaks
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

// In this table, each grade has one star, one sale is over, and only the winner of the war gets nine
// diamonds.
TEST(Server, FollowsNewTables) {
    const TestFolder tables, data;
    std::filesystem::copy(madeTables, tables.path, std::filesystem::copy_options::recursive);
    Json table = Json::parse(contentOf(tables.path / "server.json"));
    table.member("ladder").set("stars", std::vector<int>(15, 1));
    table.member("draws").member("coin").set("odds", std::vector<int>{1, 0, 0, 0, 3});
    table.member("draws").member("diamond").set("odds", std::vector<int>{0, 0, 1, 1, 0});
    table.member("shop").member("package").member("1").set("end_sale_time", "2023-11-15 11:00:00");
    table.member("shop").member("package").member("2").set("end_sale_time", "2023-11-15 13:00:00");
    table.member("war").set(
        "rank_awards", Json::parse(R"([{"rank":1,"award":{"diamond":9}},{"rank":0,"award":{"diamond":2}}])"));
    tables.write("server.json", table.write());

    Store store(data.path);
    Player player;
    player.ladder.grade = 14;
    player.ladder.stars = 3;
    store.create(player, "");
    adaptToStars(Tables(tables.path), store);
    const Ladder ladder = store.player(player.uid)->ladder;
    EXPECT_EQ(ladder.stars, 1);
    EXPECT_EQ(ladder.points, 2);

    TestServer server({"--tables", tables.path.string()});
    TestClient client(server);
    client.logInAs(grownPlayer);
    const Json shelf = client.ask("api/shop/show_shop")["data"]["package"];
    EXPECT_FALSE(shelf.has("1"));
    EXPECT_TRUE(shelf.has("2"));
    EXPECT_EQ(client.ask("api/shop/shopping",
                         R"({"shop_type":"package","index":"1","payway":"","orderid":""})")["error_msg"],
              "This is not on sale now.");
    const std::string chances = client.ask("notice", R"({"resource_version":"13"})")["notice"].write();
    EXPECT_THAT(chances, testing::ContainsRegex("Gold pack.*Frames: grey 25%, orange 75%\\..*"
                                                "Diamond pack.*Frames: blue 50%, purple 50%\\."));

    TestClient second(server);
    second.logInAs(R"({"war":{"fights":1,"cup":90}})");
    client.change(R"({"war":{"fights":1}})");
    server.control("clock", Json::object({{"add", 7 * 24 * 3600}}));
    EXPECT_EQ(client.ask("api/mail/info")["data"]["mails"][0]["award"]["diamond"], 9);
    EXPECT_EQ(second.ask("api/mail/info")["data"]["mails"][0]["award"]["diamond"], 2);
}

// The sources have the same file names. With them, players would have no stamina and meet enemies of level 0.
TEST(Server, RejectsTheSourcesOfTheTables) {
    try {
        const Tables tables(projectFile("assets/tables"));
        ADD_FAILURE() << "the sources were accepted";
    } catch (const std::runtime_error& refusal) {
        EXPECT_THAT(refusal.what(), testing::HasSubstr("build/pack/tables"));
    }
}

// The guest's own server has tables from 11:00. The tables of this server are from 8:00, but one is from
// 10:00, and another one changes to 12:00, back to 8:00 and then to 13:00.
TEST(Server, SendsAllTablesToPlayersFromAnotherServer) {
    const TestFolder here, there;
    const auto morning = std::filesystem::file_time_type::clock::now() - std::chrono::hours(48);
    const auto date = [&](const std::filesystem::path& table, int hour) {
        std::filesystem::last_write_time(table, morning + std::chrono::hours(hour));
    };
    for (const auto& [folder, hour] : {std::pair(here.path, 8), {there.path, 11}}) {
        std::filesystem::copy(madeTables, folder, std::filesystem::copy_options::recursive);
        for (const auto& table : std::filesystem::directory_iterator(folder)) date(table, hour);
    }
    date(here.path / "card_config.json", 10);
    TestServer server({"--tables", here.path.string()}), other({"--tables", there.path.string()});
    TestClient host(server), alone(other), guest(server);
    const auto tablesFor = [](TestClient& client) { return client.logIn()["data"]["update_configs"].size(); };
    constexpr std::size_t none = 0, one = 2, all = 18;  // the time of the tables is one of them
    EXPECT_EQ(tablesFor(host), all);
    EXPECT_EQ(tablesFor(alone), all);
    guest.tablesFrom = alone.tablesFrom;
    const struct {
        int hour;
        std::size_t forHost, forGuest;
    } prices[] = {{12, one, all}, {8, all, all}, {13, one, one}};
    for (const auto& price : prices) {
        SCOPED_TRACE(price.hour);
        server.killAndRestart([&] { date(here.path / "common_config.json", price.hour); });
        EXPECT_EQ(tablesFor(host), price.forHost);
        EXPECT_EQ(tablesFor(guest), price.forGuest);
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
    for (const auto& [option, value] : {std::pair("--host", "0.0.0.0"),
                                        {"--host", hasIPv6() ? "::" : "0.0.0.0"},
                                        {"--connections-each", "0"}}) {
        SCOPED_TRACE(value);
        TestServer server({option, value}, false);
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
