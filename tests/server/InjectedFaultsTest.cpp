// In test mode, the server can cause errors on the network, so that tests see how the game reacts. In most of
// these tests, the client buys a gold pack and meets such an error.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <optional>
#include <vector>

#include "JsonContains.h"
#include "RequestCases.h"
#include "TestServer.h"

namespace {

// Each test starts with a fresh server and a logged-in player whose gold is noted before the
// purchase. A test passes one fault to the purchase helper and checks what reaches the client. The
// stored gold then shows whether the purchase took effect, which the reply alone cannot prove. The
// last test sets its fault itself and compares error codes instead.
class InjectedFaults : public testing::Test {
protected:
    InjectedFaults() {
        client.logInAs(grownPlayer);
        goldBefore = gold();
        constexpr int price = 500;
        goldAfterPurchase = goldBefore - price;
    }

    // Returns nothing if the connection breaks before the client has the whole reply.
    std::optional<Json> buyPackWith(const char* fault) {
        // The fault must be set before the request that it affects. Callers leave out "on",
        // because it is added here.
        server.control("fault", Json::parse(fault).set("on", "api/gacha/buy_gacha_item"));
        const Json reply = client.ask("api/gacha/buy_gacha_item", R"({"gacha_type":"coin"})");
        // An empty optional differs from an empty reply: "{}" still counts as received.
        if (client.isBroken) return std::nullopt;
        return reply;
    }
    int gold() { return client.stored()["coin"].integer(); }

    // The server must be declared before the client, which is constructed from it.
    TestServer server;
    TestClient client{server};
    int goldBefore = 0, goldAfterPurchase = 0;
};

}  // namespace

TEST_F(InjectedFaults, CanBreakTheConnectionBeforeThePurchase) {
    EXPECT_FALSE(buyPackWith(R"({"do":"refuse"})"));
    EXPECT_EQ(gold(), goldBefore);
}

TEST_F(InjectedFaults, CanBreakTheConnectionAfterThePurchase) {
    EXPECT_FALSE(buyPackWith(R"({"do":"lose"})"));
    // The gold has fallen by 500 although the client got no reply.
    EXPECT_EQ(gold(), goldAfterPurchase);
}

TEST_F(InjectedFaults, CanBreakTheConnectionInTheMiddleOfTheReply) {
    EXPECT_FALSE(buyPackWith(R"({"do":"cut","bytes":20})"));
    EXPECT_EQ(gold(), goldAfterPurchase);
}

TEST_F(InjectedFaults, CanRefuseThePurchaseWithAnError) {
    const auto reply = buyPackWith(R"({"do":"error","code":3,"msg":"Full moon"})");
    // Stops the test here, because an empty optional must not be dereferenced below.
    ASSERT_TRUE(reply);
    EXPECT_TRUE(contains(*reply, Json::parse(R"({"error_code":3,"error_msg":"Full moon"})")))
        << reply->write();
    EXPECT_EQ(gold(), goldBefore);
}

TEST_F(InjectedFaults, CanReplaceTheReplyToASuccessfulPurchase) {
    // This also fails if the connection breaks, since an empty optional never equals an object.
    EXPECT_EQ(buyPackWith(R"({"do":"text","text":"{}"})"), Json::object());
    EXPECT_EQ(gold(), goldAfterPurchase);
}

TEST_F(InjectedFaults, CanChangePartOfTheReplyToASuccessfulPurchase) {
    const auto reply = buyPackWith(R"({"do":"merge","patch":{"data":{"x":[1]},"timestamp":null}})");
    ASSERT_TRUE(reply);
    EXPECT_EQ((*reply)["data"]["x"][0], 1) << reply->write();
    EXPECT_FALSE(reply->has("timestamp")) << "null removes a member";
    EXPECT_EQ(gold(), goldAfterPurchase);
}

TEST_F(InjectedFaults, CanDelayTheReply) {
    const auto start = std::chrono::steady_clock::now();
    const auto reply = buyPackWith(R"({"do":"late","seconds":0.3})");
    // There is no upper limit, so a slow machine cannot fail the test.
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(300));
    ASSERT_TRUE(reply);
    EXPECT_TRUE((*reply)["data"].isObject()) << reply->write();
}

TEST_F(InjectedFaults, CanStartAtTheSecondRequestAndEndAfterTwoErrors) {
    // With "skip" 1 and "times" 2, request 1 succeeds, 2 and 3 fail, and 4 succeeds again.
    server.control(
        "fault", Json::parse(R"({"on":"api/pvp/info","do":"error","code":2,"msg":"x","skip":1,"times":2})"));
    std::vector<int> errorCodes;
    for (int i = 0; i < 4; ++i) errorCodes.push_back(client.ask("api/pvp/info")["error_code"].integer());
    constexpr int noError = 0;
    EXPECT_THAT(errorCodes, testing::ElementsAre(noError, 2, 2, noError));
}
