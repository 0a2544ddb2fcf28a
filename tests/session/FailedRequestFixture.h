#pragma once

#include "NetWork/WaittingLayer.h"
#include "SessionTest.h"
#include "SystemManager.h"
#include "engine/net/Http.h"

// As long as this object exists, a connection is closed after a few seconds without a reply.
struct ShortTimeout {
    static constexpr int usualSeconds = 20;

    explicit ShortTimeout(int seconds = 3) { Http::setTimeoutForRead(seconds); }
    ~ShortTimeout() { Http::setTimeoutForRead(usualSeconds); }
    ShortTimeout(const ShortTimeout&) = delete;
    ShortTimeout& operator=(const ShortTimeout&) = delete;
};
inline constexpr const char* noReplyInTime = R"({"do":"late","seconds":60})";

// A player who has gold, diamonds and card packs, but whose requests fail.
class FailedRequestFixture : public SessionTest {
protected:
    static void startAsRichPlayer() {
        open(Stage::Hub);
        logInAs({R"({"coin":5000,"diamond":500,"stamina":60,"items":{"gachacoin_item":2}})"});
        ASSERT_EQ(game->myMaster->coin, goldAtStart);
    }
    static void expectFinished() {
        while (requests->isLoginReply) requests->loadingDisplyLogic();  // reads the rest of a login's reply
        EXPECT_FALSE(isWaiting());
        expectServerAgrees();
    }
    static void expectFinishedWith(const char* currency, int amount) {
        expectFinished();
        EXPECT_EQ(ownedInGame()[currency], amount);
    }
    // True while the game blocks the screen, because a request has no reply yet.
    static bool isWaiting() { return SystemManager::getInstance()->waitOverlay; }

    // A simple request for tests that need only one.
    static constexpr const char* pathOfPack = "api/gacha/buy_gacha_item";
    static constexpr int goldAtStart = 5000, packPrice = 500;
    static void buyPack() { requests->send_DrawCardsBag("coin"); }
};
