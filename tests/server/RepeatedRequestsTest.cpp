// If a reply is lost, the client sends the request again. The server must not handle it twice, so it stores
// the latest replies. In most of these tests, the player buys gold packs.
#include <gtest/gtest.h>

#include "RequestCases.h"
#include "StoredPlayer.h"
#include "TestClock.h"
#include "TestDatabase.h"

namespace {

constexpr int price = 500;  // of a gold pack

class RepeatedRequest : public testing::Test {
protected:
    RepeatedRequest() {
        client.logInAs(grownPlayer);
        startGold = gold();
    }

    Json buyPack() { return client.ask("api/gacha/buy_gacha_item", R"({"gacha_type":"coin"})"); }
    void loseNextReply(const char* path) {
        server.control("fault", Json::object({{"on", path}, {"do", "lose"}}));
    }
    int gold() { return storedPlayer(client).coin; }

    TestServer server;
    TestClient client{server};
    int startGold = 0;
};

int goldIn(const Json& reply) {
    return reply["update_userInfo"]["coin"].integer();
}

}  // namespace

TEST_F(RepeatedRequest, IsHandledOnce) {
    loseNextReply("api/gacha/buy_gacha_item");
    buyPack();
    EXPECT_TRUE(client.isBroken);
    EXPECT_EQ(goldIn(client.askAgain()), startGold - price);
    EXPECT_EQ(goldIn(client.askAgain()), startGold - price) << "repeated although the reply has arrived";
    EXPECT_EQ(gold(), startGold - price);
}

TEST_F(RepeatedRequest, IsHandledOnceEvenIfItArrivesLate) {
    buyPack();
    TestClient slowConnection = client;  // will repeat this request after later ones
    constexpr int packsSince = 10, secondsSince = 20;
    for (int i = 0; i < packsSince; ++i) buyPack();
    advanceClock(server, secondsSince);
    const int goldNow = startGold - (1 + packsSince) * price;
    EXPECT_EQ(goldIn(slowConnection.askAgain()), goldNow) << "the reply contains the current amount";
    EXPECT_EQ(gold(), goldNow);
}

// Only a limited number of replies is stored. The newest one must never be dropped.
TEST_F(RepeatedRequest, IsHandledOnceEvenIfOlderRepliesHaveBeenDropped) {
    constexpr int moreThanAreStored = 30;
    for (int i = 0; i < moreThanAreStored; ++i) buyPack();
    const int goldBefore = gold();
    client.askAgain();
    EXPECT_EQ(gold(), goldBefore);
}

// Two different requests can have the same text if the client sends them in the same second.
TEST_F(RepeatedRequest, IsNotRecognisedByItsTextAlone) {
    EXPECT_FALSE(client.ask("api/activity/get_sign_award").has("error_msg"));
    client.timestamp--;  // `ask` adds 1, so the next request has the same timestamp
    EXPECT_FALSE(client.ask("api/activity/get_launchgift").has("error_msg"));
    const Player player = storedPlayer(client);
    EXPECT_EQ(player.signedOn, player.today);
    EXPECT_EQ(player.giftTakenOn, player.today);
}

// To save space, the server only stores replies to requests that change something. It always stores the reply
// to the end of a battle, which a slow connection may report again during the next battle.
TEST_F(RepeatedRequest, IsOnlyRememberedIfItHasChangedSomething) {
    // The server only accepts the report about a duel if it knows the duel's result.
    client.change(R"({"ladder":{"result":{"data":{"get_city_jeton":0},"update":{}}}})");
    const struct {
        const char *path, *members = "{}";
        bool isReplyStored = false;
    } cases[] = {
        {.path = "api/shop/show_shop"},
        {.path = "api/pvp/top"},
        {.path = "api/gacha/buy_gacha_item", .members = R"({"gacha_type":"coin"})", .isReplyStored = true},
        {.path = "api/pvp/end_ladder",
         .members = R"({"get_city_jeton":0,"win":true,"is_bot":false})",
         .isReplyStored = true},
    };
    for (const auto& [path, members, isReplyStored] : cases) {
        SCOPED_TRACE(path);
        const int repliesBefore = TestDatabase(server).rowsIn("replies");
        EXPECT_FALSE(client.ask(path, members).has("error_msg"));
        EXPECT_FALSE(client.askAgain().has("error_msg"));
        EXPECT_EQ(TestDatabase(server).rowsIn("replies"), repliesBefore + (isReplyStored ? 1 : 0));
    }
}

// Replies only contain values that the client does not know yet. After a lost reply, the next one repeats its
// values.
TEST_F(RepeatedRequest, IsNotNeededToReceiveLostChanges) {
    changePlayer(client, [](Player& player) {
        player.pk_jeton = 7;
        player.coin = 8;
        player.items["gachacoin_item"] = 2;
    });
    loseNextReply("api/charactor/turn_guide_flags");
    client.ask("api/charactor/turn_guide_flags", R"({"flag":"conquer"})");
    EXPECT_EQ(client.ask("api/pvp/info")["update_userInfo"]["pk_jeton"], 7);
    const Json update = client.ask("api/pvp/info")["update_userInfo"];
    EXPECT_FALSE(update.has("pk_jeton"));
    EXPECT_EQ(update["coin"], 8) << "another device may have spent money";
    EXPECT_EQ(update["items"]["gachacoin_item"], 2) << "another device may have opened packs";
}

TEST_F(RepeatedRequest, IsHandledOnceEvenIfTheServerWasKilled) {
    changePlayer(client, [](Player& player) {
        player.war.cup = 200;  // if the restart ended the week, the player would lose cups
        player.war.fights = 1;
    });
    loseNextReply("api/gacha/buy_gacha_item");
    buyPack();
    const Json before = client.stored();
    server.killAndRestart();
    EXPECT_EQ(client.stored(), before);
    EXPECT_EQ(goldIn(client.askAgain()), startGold - price);
    EXPECT_EQ(client.stored(), before);
}

using RestartedServer = RepeatedRequest;

TEST_F(RestartedServer, SendsAllValuesThatCanChange) {
    buyPack();
    server.killAndRestart();
    const Json update = buyPack()["update_userInfo"];
    EXPECT_TRUE(update.has("diamond"));
    EXPECT_FALSE(update.has("uid")) << "the uid never changes";
}
