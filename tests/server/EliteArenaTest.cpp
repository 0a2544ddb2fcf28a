// In the Elite Arena, players meet only other players. A new run needs a rival: another player who has
// reached the level of the arena, 5. Otherwise, the player would pay for an arena with nobody to fight.
#include <gtest/gtest.h>

#include "TestServer.h"

namespace {

// A player who can pay for a run and a ticket, and has finished all guides before the Elite Arena's guide.
constexpr const char* player =
    R"({"lv":6,"coin":2000,"diamond":40,"counts":{"arenaRuns":1,"duel_ended":1},"guidesDone":["conquer","opencity"]})";
constexpr const char* rival = R"({"lv":5})";
constexpr const char* tooLowForARival = R"({"lv":4})";

constexpr const char* eliteArena = R"({"kind":"pvp"})";
constexpr const char* noRivals = "You meet only other players here, and nobody else has come this far yet.";
constexpr const char* ticket = "3";  // its number in the shop

Json startRun(TestClient& client) {
    return client.ask("api/arena/new_arena", eliteArena);
}
bool isTicketInShop(TestClient& client) {
    return client.ask("api/shop/show_shop")["data"]["item"].has(ticket);
}
bool canBuyTicket(TestClient& client) {
    const Json request =
        Json::object({{"shop_type", "item"}, {"index", ticket}, {"payway", ""}, {"orderid", ""}});
    return !client.ask("api/shop/shopping", request).has("error_msg");
}
bool isGuidedToEliteArena(TestClient& client) {
    return client.logIn()["data"]["user_info"]["guide_flags"].has("arena_pvp");
}

class EliteArena : public testing::Test {
protected:
    EliteArena() {
        tansy.logInAs(player);
        cobb.logInAs(tooLowForARival);
    }

    TestServer server;
    TestClient tansy{server}, cobb{server};
};

}  // namespace

TEST_F(EliteArena, IsLockedWithoutARival) {
    EXPECT_EQ(startRun(tansy)["error_msg"], noRivals);
    EXPECT_EQ(tansy.stored()["coin"], 2000) << "the player has paid nothing";
    EXPECT_FALSE(isGuidedToEliteArena(tansy));
    EXPECT_FALSE(isTicketInShop(tansy));
    EXPECT_FALSE(canBuyTicket(tansy));
}

TEST_F(EliteArena, IsUnlockedWhenARivalExists) {
    cobb.change(rival);
    EXPECT_TRUE(isGuidedToEliteArena(tansy));
    EXPECT_TRUE(isTicketInShop(tansy));
    EXPECT_TRUE(canBuyTicket(tansy));
    EXPECT_FALSE(startRun(tansy).has("error_msg"));
}

TEST_F(EliteArena, LetsPlayersFinishARunWithoutRivals) {
    cobb.change(rival);
    EXPECT_FALSE(startRun(tansy).has("error_msg"));
    cobb.change(tooLowForARival);
    const Json run = tansy.ask("api/arena/check_arena", eliteArena)["data"];
    const Json firstPick = Json::object({{"kind", "pvp"}, {"step", 1}, {"card_id", run["cards_pool"][0][0]}});
    EXPECT_FALSE(tansy.ask("api/arena/select_card", firstPick).has("error_msg"));
}

// The database contains players from the time when the server was open to others, but they can no longer
// join.
TEST_F(EliteArena, HasNoRivalsOnAPrivateServer) {
    cobb.logInAs(player);  // now, both players are rivals
    EXPECT_FALSE(startRun(cobb).has("error_msg"));
    server.terminate();

    const std::vector<std::string> sameDatabase{"--data", server.data.path.string()};
    constexpr bool isTestMode = false;  // in test mode, a server never counts as private
    TestServer privateServer(sameDatabase, isTestMode);
    TestClient tansyAgain(privateServer), cobbAgain(privateServer);
    tansyAgain.uid = tansy.uid;
    cobbAgain.uid = cobb.uid;
    tansyAgain.logIn();
    cobbAgain.logIn();
    EXPECT_EQ(startRun(tansyAgain)["error_msg"], noRivals);
    EXPECT_FALSE(isTicketInShop(tansyAgain));
    EXPECT_EQ(cobbAgain.ask("api/arena/check_arena", eliteArena)["data"]["step"], 1)
        << "an open run continues";
}
