#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "RequestCases.h"
#include "TestServer.h"

// A new player's requests from the first login to the first conquered stage.
TEST(Conquest, StartsWithTheTutorialBattles) {
    TestServer server;
    TestClient client(server);
    const Json login = client.logIn()["data"];
    EXPECT_EQ(login["update_configs"].size(), 18u);
    EXPECT_TRUE(contains(login["user_info"],
                         Json::parse(R"({"name":"","newbie_step":0,"lv":1,"coin":500,"stamina":60})")));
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
        {"api/mail/info", "{}", R"({"data":{"mails":[{"award":{"coin":300,"diamond":50}}]}})"},
        {"-7", "",
         R"({"data":{"battle":1,"enemy_team":["53_card"],"enemy_lv":[1],"enemy_favor":0,"enemy_nature":0}})"},
        {"api/dungeon/end", won,
         R"({"data":{"exp":8,"coin":100},"update_userInfo":{"coin":600,"cities":{"0":{"cur_conquer":1}}}})"},
        {"-7", "", R"({"data":{"battle":2,"enemy_team":["53_card"]}})"},
        // the reward is paid only once
        {"api/dungeon/end", won, R"({"data":{"coin":null},"update_userInfo":{"coin":600}})"},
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
         R"({"data":{"get_cards":["5_card","29_card","9_card"]},
             "update_userInfo":{"cards":{"5_card":{"num":1},"29_card":{"num":1},"9_card":{"num":1}}}})"}};
    for (const auto& step : steps) {
        const Json reply = *step.path == '-' ? start(step.path) : client.ask(step.path, step.members);
        EXPECT_TRUE(contains(reply, Json::parse(step.reply))) << step.path << step.members << "\n"
                                                              << reply.write();
    }
    const Json again = client.logIn()["data"];
    EXPECT_FALSE(again.has("update_configs"));
    EXPECT_TRUE(contains(again["user_info"], Json::parse(R"({"name":"Tansy","newbie_step":8})")));
}

// Pulsing buttons do not delay a tour, and the tour to the next city follows at once.
TEST(Conquest, PulsingButtonsDoNotDelayTheNextGuide) {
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

// The next guide is shown instead.
TEST(Conquest, SkipsGuidesToKnownFeatures) {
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

TEST(Conquest, UnlocksCitiesInOrder) {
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

TEST(Conquest, ConqueringACityUnlocksItsRoomsAndCards) {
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
            "cards":{"1_card":{"exp":10,"favor":1},"29_card":{"num":0},"9_card":null},"items":{"gachacoin_item":1},"guide_flags":{"city":1}})")))
        << reply.write();
    EXPECT_EQ(client.ask("api/mail/info")["data"]["mails"][0]["sender"], "The Bellringers");
}

TEST(Conquest, ClosingTheGameCostsAsMuchStaminaAsGivingUp) {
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

    // If the player only lost the connection, they can still win the battle.
    client.logIn();
    client.ask("api/dungeon/end", R"({"dungeon_type":"conquer","win":true,"city_id":"1"})");
    EXPECT_EQ(client.stored()["stamina"].integer(), first - 1);
}

// Nobody can win a battle within seconds by hand, so such a victory is rejected as cheating. Tutorial battles
// may be short.
TEST(Conquest, RejectsVictoriesWithinSeconds) {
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

// Otherwise, the player could reopen and win a single room and get the next chest for it.
TEST(Conquest, OpeningAFloorsChestCancelsItsBattle) {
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

// They count for the task "Open 2 chests".
TEST(Conquest, ChestsOfFloorsAndCapitalCountForTheDailyTask) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    client.change(R"({"dailyTasks":[{"task":6}],"cities":{"0":{"floors":{"1":{"status":2}}}}})");
    for (int tries = 0; tries < 2; ++tries) {  // the second time, the chest is empty
        client.ask("api/dungeon/get_challenge_floor_award", R"({"city_id":"0","floor":"1"})");
        EXPECT_EQ(client.stored()["dailyTasks"][0]["current"].integer(), 1);
    }
    EXPECT_TRUE(contains(client.ask("api/city/get_city_award"),
                         Json::parse(R"({"update_userInfo":{"daily_task_award":{"diamond":10}}})")));
}

TEST(Conquest, SendsMailsAboutFavourAndReputation) {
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
    client.change(R"({"cities":{"0":{"reputation":197}}})");
    EXPECT_EQ(win(R"(["1_card","","",""])"), "The Bellringers, ");
    EXPECT_EQ(client.stored()["cities"]["0"]["lv"], 3);
    EXPECT_EQ(win(R"(["1_card","","",""])"), "");

    // The last mail thanks for all cities. Players who conquered them before this mail existed get it, too.
    client.change(R"({"cities":{"4":{"status":2,"cur_conquer":99}}})");
    client.logIn();
    EXPECT_EQ(client.ask("api/mail/info")["data"]["mails"].size(), 0);
    client.change(R"({"cities":{"0":{"status":2},"1":{"status":2},"2":{"status":2},"3":{"status":2}}})");
    for (int logins = 0; logins < 2; ++logins) client.logIn();
    const Json mails = client.ask("api/mail/info")["data"]["mails"];
    EXPECT_EQ(mails.size(), 1);
    EXPECT_EQ(mails[0]["type"], "city_4");
}
