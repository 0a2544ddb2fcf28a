/*
 * Checks results that depend on more than the player's latest request: on which other players
 * exist, and on battles left unfinished. Each test starts its own server, sets up the stored
 * players through logInAs and change, and then compares replies or stored records. The steps of a
 * test build on each other, so their order matters. One test also hands the data of a stopped
 * server to a second one.
 */
#include <gtest/gtest.h>

#include <list>

#include "RequestCases.h"
#include "TestServer.h"

// Without rivals, the player would pay for an arena without opponents. A run that has started can be
// finished.
TEST(Rivals, UnlockTheEliteArena) {
    TestServer server;
    TestClient tansy(server), cobb(server);
    tansy.logInAs(R"({"lv":6,"coin":2000,"diamond":40,"counts":{"arenaRuns":1,"duel_ended":1},
        "guidesDone":["conquer","opencity"]})");
    // Tansy's own record stays fit for the elite arena throughout the test. Only Cobb's level
    // decides: at 4 he is no rival, at 5 he is.
    cobb.logInAs(R"({"lv":4})");
    const auto ask = [&](const char* path, const char* members) { return tansy.ask(path, members); };
    // The guide flags are read from the reply to a login, so each call logs in again to get the
    // current ones.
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
    // The refused request must not have taken the price: Tansy still has the 2000 coins she began
    // with.
    EXPECT_EQ(tansy.stored()["coin"], 2000);
    EXPECT_FALSE(isLedThere());
    EXPECT_FALSE(isTicketOnTheShelf());
    EXPECT_FALSE(buysTicket());

    cobb.change(R"({"lv":5})");
    EXPECT_TRUE(isLedThere());
    EXPECT_TRUE(isTicketOnTheShelf());
    EXPECT_TRUE(buysTicket());
    EXPECT_FALSE(ask(begin, elite).has("error_msg"));

    // This takes away the only rival after the run has begun. The requests below must still work.
    cobb.change(R"({"lv":4})");
    const Json run = ask("api/arena/check_arena", elite)["data"];
    // The card comes from the first pool in the reply, so the server has really offered it.
    const Json pick = Json::object({{"kind", "pvp"}, {"step", 1}, {"card_id", run["cards_pool"][0][0]}});
    EXPECT_FALSE(tansy.ask("api/arena/select_card", pick).has("error_msg"));
}

// The host's database contains players from the time when the server was open, but none of them can join now.
TEST(Rivals, AreIgnoredOnAPrivateServer) {
    TestServer open;
    TestClient host(open), friendly(open);
    host.logInAs(R"({"lv":6,"coin":2000,"counts":{"arenaRuns":1}})");
    friendly.logInAs(R"({"lv":6,"coin":2000,"counts":{"arenaRuns":1}})");
    const char *elite = R"({"kind":"pvp"})", *begin = "api/arena/new_arena";
    // The host has the same level and counts as a rival here, so the run can begin. It is left
    // open for the last check of this test.
    EXPECT_FALSE(friendly.ask(begin, elite).has("error_msg"));
    // The first server has to end before another one opens the same data folder.
    open.terminate();

    const std::vector<std::string> sameStore{"--data", open.data.path.string()};
    constexpr bool isTest = false;  // a server in test mode is not private
    TestServer alone(sameStore, isTest);
    TestClient home(alone), guest(alone);
    // With the old uids, the new clients continue as the stored players. They must be set before
    // the logins.
    home.uid = host.uid;
    guest.uid = friendly.uid;
    home.logIn();
    guest.logIn();
    EXPECT_EQ(home.ask(begin, elite)["error_msg"],
              "You meet only other players here, and nobody else has come this far yet.");
    EXPECT_FALSE(home.ask("api/shop/show_shop", "{}")["data"]["item"].has("3"));
    EXPECT_EQ(guest.ask("api/arena/check_arena", elite)["data"]["step"], 1) << "an open run continues";
}

// Players must not avoid a defeat by closing the game.
TEST(Rivals, UnfinishedBattlesCountAsLost) {
    const char* grown = R"({"pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"],"lose":1},
        "ladder":{"grade":9,"stars":2},"war":{"cup":100,"opponent":{"cup":100,"expire_time":1800000000},"log":[{"status":0,"attacker":"@me"}]}})";
    // Each case compares with the values in `grown`. The arena run goes from step 5 with one
    // defeat to step 6 with two, the ladder drops from two stars to one, and both battles of the
    // war lower the cups from 100 to 93.
    const struct {
        const char *start, *team;  // the request that starts the battle, and its members
        const char* look;          // the request that opens the screen of this kind of battle
        const char* afterDefeat;   // a part of the stored player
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
    for (const auto& battle : cases) {
        // After the next login, the player opens this screen again or starts another battle.
        for (const bool isScreenOpened : {true, false}) {
            SCOPED_TRACE(battle.start);
            // Each pass gets a player of its own. With a shared one, the defeats would add up, and
            // the ladder would no longer show one star in the second pass.
            TestClient client(server);
            client.logInAs(grownPlayer);
            client.change(grown);
            EXPECT_FALSE(client.ask(battle.start, battle.team).has("error_msg"));
            // No request has ended the battle, so for the server this login looks like a game that
            // was closed and opened again.
            client.logIn();
            if (isScreenOpened) {
                client.ask(battle.look, R"({"kind":"pve"})");
            } else {
                // This battle is of a kind that is not in the table, so the defeat must be
                // recorded even if the player does not return to the old screen.
                client.ask(
                    "api/dungeon/start",
                    R"({"dungeon_type":"conquer","city_id":"1","team_index":0,"buff_city":"0","new_team":["1_card","","",""]})");
            }
            EXPECT_TRUE(contains(client.stored(), Json::parse(battle.afterDefeat)))
                << client.stored().write();
        }
    }
}

TEST(Rivals, PlayersWithEqualPointsHaveDifferentRanks) {
    TestServer server;
    // A list constructs each client in place and does not move it when it grows, so TestClient
    // need not be movable.
    std::list<TestClient> equals;
    for (const char* name : {"Cobb", "Tansy", "Wren"}) {
        equals.emplace_back(server).logInAs(grownPlayer);
        equals.back().change(Json::object({{"name", name}}).write());
        // All three get the same values, so points cannot decide their order.
        equals.back().change(R"({"ladder":{"grade":9,"stars":2,"points":20,"duels":1}})");
    }
    for (TestClient& client : equals) {
        const Json ranking = client.ask("api/pvp/top")["data"];
        const int place = ranking["self_rank"].integer();
        // Stops the test here, because a rank of 0 would turn into a huge index below.
        ASSERT_GT(place, 0);
        // Ranks start at 1 and the list at 0, so rank 2 is looked up at index 1. If two players
        // shared a rank, both would find the same entry, and the name would be wrong for one of
        // them. This is why the names must differ.
        EXPECT_EQ(ranking["tops"][static_cast<std::size_t>(place - 1)]["name"].text(),
                  client.stored()["name"].text());
    }
}
