#include <gtest/gtest.h>

#include <list>

#include "RequestCases.h"
#include "TestServer.h"

// A city war between three players, from the first search to the reward of the week.
TEST(Rivals, FightInTheCityWar) {
    TestServer server;
    TestClient tansy(server), cobb(server), osric(server);
    for (const auto& [player, name] :
         {std::pair(&tansy, "Tansy"), {&cobb, "Cobb the Real"}, {&osric, "Osric"}}) {
        player->logInAs(grownPlayer);
        player->change(Json::object({{"name", name}, {"nature", Json::list({3, 0, 0, 0, 0, 0})}}).write());
    }
    // The defenders' flag is not the one of the capital.
    cobb.change(R"({"capital_city":"1","cities":{"1":{"status":2}}})");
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

    // Both raiders find and attack the same player, but only the first one takes anything.
    std::string received;
    for (TestClient* raider : {&tansy, &osric}) {
        EXPECT_EQ(opponentOf(*raider, "api/invade/find_opponent"), "Cobb the Real");
        const Json start = raider->ask("api/invade/start_invade", team);
        EXPECT_TRUE(contains(
            start["data"]["enemy"],
            Json::parse(
                R"({"team":["1_card","","3_card",""],"card_lv":[3,1,1,1],"card_favor":[0,0],"nature_0":3,"team_index":"0","team_index_lv":1,"city_lv":1})")))
            << start.write();
        received += start.write();
    }
    for (TestClient* raider : {&tansy, &osric}) {
        received += raider->ask("api/invade/end_invade", R"({"win":true})").write();
        EXPECT_EQ(raider->stored()["war"]["cup"].integer(), 115);
        EXPECT_EQ(raider->stored()["cards"]["1_card"]["exp"], 1) << "a victory raises the cards' favour";
    }
    EXPECT_EQ(cobb.stored()["coin"].integer(), 49500);
    EXPECT_EQ(cobb.stored()["war"]["cup"].integer(), 95);

    // The victim can fight back once. The other player cannot answer to that.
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
    EXPECT_EQ(cobb.stored()["cards"]["1_card"]["exp"], 1) << "revenge raises it, too";
    EXPECT_EQ(cobb.ask("api/invade/history")["data"]["history"][0]["answered"], true);
    EXPECT_TRUE(cobb.ask("api/invade/start_defense", answer).has("error_msg"));
    EXPECT_TRUE(
        contains(lastAttackOn(tansy), Json::parse(R"({"name":"Cobb the Real","status":0,"answered":true})")));
    EXPECT_TRUE(tansy.ask("api/invade/start_defense", answer).has("error_msg"));
    EXPECT_EQ(received.find(cobb.uid), std::string::npos);
    EXPECT_EQ((history.write() + defence.write()).find(tansy.uid), std::string::npos);

    // If an opponent gets a shield after the search, the next search is free.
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
    EXPECT_NE(opponentOf(osric, "api/invade/find_opponent"), "Cobb the Real") << "this must be a bot";
    EXPECT_EQ(osric.stored()["coin"].integer(), gold);

    // The search after a bot is free, too. Nobody is found twice in a row, and a successful defence is
    // rewarded.
    cobb.change(R"({"war":{"shield":0,"fights":0}})");
    EXPECT_EQ(opponentOf(osric, "api/invade/find_opponent"), "Cobb the Real");
    EXPECT_EQ(osric.stored()["coin"].integer(), gold);
    EXPECT_NE(opponentOf(osric, "api/invade/find_opponent"), "Cobb the Real");
    EXPECT_LT(osric.stored()["coin"].integer(), gold)
        << "the last opponent was a player, so the search costs gold";
    EXPECT_EQ(opponentOf(osric, "api/invade/find_opponent"), "Cobb the Real");
    const int cups = cobb.stored()["war"]["cup"].integer();
    const Json promised = osric.ask("api/invade/info")["data"]["opponent"]["lose_award"]["cup"];
    osric.ask("api/invade/start_invade", team);
    osric.change(R"({"war":{"cup":600}})");
    osric.ask("api/invade/end_invade", R"({"win":false})");
    EXPECT_EQ(osric.stored()["war"]["cup"].integer(), 600 - promised.integer());
    EXPECT_EQ(lastAttackOn(cobb)["win_invade_jeton"], 15);
    EXPECT_EQ(cobb.stored()["war"]["cup"].integer(), cups + 10);
    EXPECT_NE(opponentOf(osric, "api/invade/find_opponent"), "Cobb the Real")
        << "a player can be attacked once a day";
    EXPECT_EQ(opponentOf(cobb, "api/invade/find_opponent"), "Osric")
        << "players who attack can be attacked without choosing defenders";

    // Players who have only defended are rewarded at the end of the week, too. They get a mail, but the war
    // history shows no news.
    server.control("clock", Json::object({{"add", 7 * 24 * 3600}}));
    cobb.logIn();
    EXPECT_EQ(cobb.ask("api/mail/info")["data"]["mails"][0]["type"], "war");
    EXPECT_EQ(cobb.ask("api/invade/info")["data"]["has_new_history"], false);
}

// Without rivals, the player would pay for an arena without opponents. A run that has started can be
// finished.
TEST(Rivals, UnlockTheEliteArena) {
    TestServer server;
    TestClient tansy(server), cobb(server);
    tansy.logInAs(R"({"lv":6,"coin":2000,"diamond":40,"counts":{"arenaRuns":1,"duel_ended":1},
        "guidesDone":["conquer","opencity"]})");
    cobb.logInAs(R"({"lv":4})");
    const auto ask = [&](const char* path, const char* members) { return tansy.ask(path, members); };
    const auto isLedThere = [&] {
        return tansy.logIn()["data"]["user_info"]["guide_flags"].has("arena_pvp");
    };
    const auto isTicketOnTheShelf = [&] { return ask("api/shop/show_shop", "{}")["data"]["item"].has("3"); };
    const auto buysTicket = [&] {
        return !ask("api/shop/shopping", R"({"shop_type":"item","index":"3","payway":"","orderid":""})")
                    .has("error_msg");
    };
    const char *elite = R"({"kind":"pvp"})", *begin = "api/arena/new_arena";
    EXPECT_EQ(ask(begin, elite)["error_msg"],
              "You meet only other players here, and nobody else has come this far yet.");
    EXPECT_EQ(tansy.stored()["coin"], 2000);
    EXPECT_FALSE(isLedThere());
    EXPECT_FALSE(isTicketOnTheShelf());
    EXPECT_FALSE(buysTicket());

    cobb.change(R"({"lv":5})");
    EXPECT_TRUE(isLedThere());
    EXPECT_TRUE(isTicketOnTheShelf());
    EXPECT_TRUE(buysTicket());
    EXPECT_FALSE(ask(begin, elite).has("error_msg"));

    cobb.change(R"({"lv":4})");
    const Json run = ask("api/arena/check_arena", elite)["data"];
    const Json pick = Json::object({{"kind", "pvp"}, {"step", 1}, {"card_id", run["cards_pool"][0][0]}});
    EXPECT_FALSE(tansy.ask("api/arena/select_card", pick).has("error_msg"));
}

// The host's database contains players from the time when the server was open, but none of them can join now.
TEST(Rivals, DoNotCountOnAPrivateServer) {
    TestServer open;
    TestClient host(open), friendly(open);
    host.logInAs(R"({"lv":6,"coin":2000,"counts":{"arenaRuns":1}})");
    friendly.logInAs(R"({"lv":6,"coin":2000,"counts":{"arenaRuns":1}})");
    const char *elite = R"({"kind":"pvp"})", *begin = "api/arena/new_arena";
    EXPECT_FALSE(friendly.ask(begin, elite).has("error_msg"));
    open.terminate();

    const std::vector<std::string> sameStore{"--data", open.data.path.string()};
    TestServer alone(sameStore, false);
    TestClient home(alone), guest(alone);
    home.uid = host.uid;
    guest.uid = friendly.uid;
    home.logIn();
    guest.logIn();
    EXPECT_EQ(home.ask(begin, elite)["error_msg"],
              "You meet only other players here, and nobody else has come this far yet.");
    EXPECT_FALSE(home.ask("api/shop/show_shop", "{}")["data"]["item"].has("3"));
    EXPECT_EQ(guest.ask("api/arena/check_arena", elite)["data"]["step"], 1) << "an open run continues";
}

// Guests who left after a minute still have all the cups that players start with.
TEST(Rivals, InactivePlayersHaveNoWarRank) {
    TestServer server;
    for (int i = 0; i < 5; ++i) TestClient(server).logIn();
    TestClient fighter(server);
    fighter.logInAs(grownPlayer);
    fighter.change(R"({"war":{"cup":95,"fights":1}})");
    EXPECT_EQ(fighter.ask("api/invade/info")["data"]["cup_rank"], 1);
    // The player fought in only one of the two weeks.
    for (int week = 0; week < 2; ++week) {
        server.control("clock", Json::object({{"add", 7 * 24 * 3600}}));
        const Json mails = fighter.ask("api/mail/info")["data"]["mails"];
        EXPECT_EQ(mails.size(), 1);
        EXPECT_EQ(mails[0]["award"]["diamond"], 100);
    }
}

// Otherwise, each attack on an inactive player would cost the server more than the last one.
TEST(Rivals, TheWarHistoryHasALimit) {
    TestServer server;
    TestClient raider(server), sleeper(server);
    raider.logInAs(grownPlayer);
    sleeper.logInAs(grownPlayer);
    sleeper.change(
        Json::object({{"war", Json::object({{"log", Json::List(500, Json::object({{"lv", 7}}))}})}}).write());
    int level = 20;
    // The second raider closes the game and only opens the war screen later.
    for (const char* path : {"api/invade/end_invade", "api/invade/info"}) {
        raider.change(Json::object({{"lv", ++level}}).write());
        raider.change(R"({"battle":{"type":"invade","opponent":{"uid":")" + sleeper.uid + R"("}}})");
        raider.ask(path, R"({"win":false})");
        const Json log = sleeper.stored()["war"]["log"];
        EXPECT_EQ(log.size(), 200);
        EXPECT_EQ(log.items().back()["lv"], level);
    }
    EXPECT_EQ(sleeper.ask("api/invade/history")["data"]["history"].size(), 30);
}

// Players must not avoid a defeat by closing the game.
TEST(Rivals, UnfinishedBattlesCountAsLost) {
    const char* grown = R"({"pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"],"lose":1},
        "ladder":{"grade":9,"stars":2},"war":{"cup":100,"opponent":{"cup":100,"expire_time":1800000000},"log":[{"status":0,"attacker":"@me"}]}})";
    const struct {
        const char *start, *team, *looks, *stored;
    } cases[] = {
        {"api/arena/start_fight", R"({"new_team":["1_card","2_card","3_card","6_card"],"team_index":"0"})",
         "api/arena/check_arena", R"({"pve":{"step":6,"lose":2}})"},
        {"api/pvp/start_botladder", "{}", "api/pvp/info", R"({"ladder":{"grade":9,"stars":1}})"},
        {"api/invade/start_invade",
         R"({"team_index":0,"buff_city":"0","new_team":["1_card","2_card","",""]})", "api/invade/info",
         R"({"war":{"cup":93}})"},
        {"api/invade/start_defense",
         R"({"team_index":0,"buff_city":"0","new_team":["1_card","2_card","",""],"history_index":0})",
         "api/invade/info", R"({"war":{"cup":93}})"}};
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

TEST(Rivals, PlayersWithEqualPointsHaveDifferentRanks) {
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

TEST(Rivals, DefendersUseTheCapitalsFlagByDefault) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    client.change(R"({"capital_city":"1","cities":{"1":{"status":2},"2":{"status":2}}})");
    EXPECT_EQ(client.ask("api/invade/info")["data"]["watch_team_index"], "1");
    for (const char* flag : {"0", "2"}) {
        client.ask("api/invade/set_watch_team",
                   Json::object({{"team_index", flag}, {"new_team", Json::list({"1_card", "", "", ""})}}));
        EXPECT_EQ(client.ask("api/invade/info")["data"]["watch_team_index"], flag);
    }
}
