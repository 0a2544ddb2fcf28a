// At login and after some requests, the server tells the client which guides to show. A tour leads the player
// to a new feature, one tour at a time. Other guides only make a button pulse.
#include <gtest/gtest.h>

#include "JsonContains.h"
#include "TestServer.h"

namespace {

constexpr int tour = 1, pulse = 2;

}  // namespace

TEST(Guides, PulsingButtonsDoNotDelayTours) {
    TestServer server;
    TestClient client(server);
    client.logInAs(R"({"newbie_step":8,"lv":20,"guidesDone":["conquer","gacha"],"nature_remain":1,
        "cards":{"2_card":{"num":1},"3_card":{"num":1},"4_card":{"num":1},"5_card":{"num":1}},
        "cities":{"0":{"status":2},"1":{"status":0}}})");
    const Json atLogin = client.logIn()["data"]["user_info"]["guide_flags"];
    EXPECT_TRUE(contains(atLogin, Json::object({{"cards", pulse}, {"charactor", pulse}, {"city", tour}})))
        << atLogin.write();
    EXPECT_FALSE(atLogin.has("opencity")) << "the next tour comes later";
    const Json afterTour =
        client.ask("api/charactor/turn_guide_flags", R"({"flag":"city"})")["update_userInfo"]["guide_flags"];
    EXPECT_EQ(afterTour["opencity"], tour) << afterTour.write();
}

TEST(Guides, SkipToursToFeaturesThatThePlayerHasUsed) {
    const struct {
        const char *used, *nextTour;
    } cases[] = {{"{}", "arena_pve"},
                 {R"({"pve":{"step":5}})", "pvp"},
                 {R"({"counts":{"arenaRuns":1}})", "pvp"},
                 {R"({"counts":{"arenaRuns":1,"duel_ended":1}})", "invade"},
                 {R"({"counts":{"arenaRuns":1,"duel_ended":1,"war_won":1}})", "arena_pvp"}};
    TestServer server;
    for (const auto& [used, nextTour] : cases) {
        TestClient client(server);
        client.logInAs(R"({"lv":20,"capital_city":"0","cities":{"0":{"status":2}},"guidesDone":[
            "conquer","gacha","cards","city","opencity","team_index_normal","team_index_special"]})");
        client.change(used);
        Json guides = client.logIn()["data"]["user_info"]["guide_flags"];
        for (const char* pulsing : {"task", "charactor"}) guides.erase(pulsing);
        EXPECT_EQ(guides, Json::object({{nextTour, tour}})) << used << guides.write();
    }
}
