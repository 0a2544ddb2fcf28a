// At login and after some requests, the server tells the client which guides to show. A tour leads the player
// to a new feature, one tour at a time. Other guides only make a button pulse.
#include <gtest/gtest.h>

#include "JsonContains.h"
#include "StoredPlayer.h"

namespace {

constexpr int tour = 1, pulse = 2;

Json guidesAtLogin(TestClient& client) {
    return client.logIn()["data"]["user_info"]["guide_flags"];
}

Json toursIn(const Json& guides) {
    Json tours = Json::object();
    for (const auto& [name, kind] : guides.members()) {
        if (kind == tour) tours.set(name, kind);
    }
    return tours;
}

// Returns the guides that the server sends when the player has finished this one.
Json guidesAfter(const char* finished, TestClient& client) {
    const Json request = Json::object({{"flag", finished}});
    return client.ask("api/charactor/turn_guide_flags", request)["update_userInfo"]["guide_flags"];
}

}  // namespace

TEST(Guides, StartOnlyOneTourAtATime) {
    TestServer server;
    TestClient client(server);
    client.logInAs(R"({"lv":20,"guidesDone":["conquer","gacha"]})");
    changePlayer(client, [](Player& player) {
        player.nature_remain = 1;  // the button "charactor" pulses
        // With these cards, the button "cards" pulses.
        for (const char* card : {"2_card", "3_card", "4_card", "5_card"}) player.cards[card].num = 1;
        // These cities start the tours "city" and "opencity".
        player.cities["0"].status = City::conquered;
        player.cities["1"].status = City::closed;
    });
    const Json atLogin = guidesAtLogin(client);
    EXPECT_TRUE(contains(atLogin, Json::object({{"cards", pulse}, {"charactor", pulse}, {"city", tour}})))
        << atLogin.write();
    EXPECT_FALSE(atLogin.has("opencity")) << "the next tour comes later";
    EXPECT_EQ(toursIn(guidesAfter("city", client)), Json::object({{"opencity", tour}}));
}

TEST(Guides, SkipFeaturesThatThePlayerHasUsed) {
    const struct {
        const char *used, *nextTour;
    } cases[] = {
        {.used = "{}", .nextTour = "arena_pve"},
        {.used = R"({"pve":{"step":5}})", .nextTour = "pvp"},  // has picked the cards for an arena run
        {.used = R"({"counts":{"arenaRuns":1}})", .nextTour = "pvp"},
        {.used = R"({"counts":{"arenaRuns":1,"duel_ended":1}})", .nextTour = "invade"},
        {.used = R"({"counts":{"arenaRuns":1,"duel_ended":1,"war_won":1}})", .nextTour = "arena_pvp"},
    };
    TestServer server;
    for (const auto& [used, nextTour] : cases) {
        TestClient client(server);
        client.logInAs(R"({"lv":20,"guidesDone":["conquer","gacha","cards","city","opencity",
                                                 "team_index_normal","team_index_special"]})");
        changePlayer(client, [](Player& player) {
            player.capital_city = "0";
            player.cities["0"].status = City::conquered;
        });
        client.change(used);
        EXPECT_EQ(toursIn(guidesAtLogin(client)), Json::object({{nextTour, tour}})) << used;
    }
}
