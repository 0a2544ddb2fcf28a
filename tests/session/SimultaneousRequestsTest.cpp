// Two requests that wait for their replies at the same time.
#include "FailedRequestFixture.h"

namespace {

class SimultaneousRequestsTest : public FailedRequestFixture {};

// The game does not block the screen while it reports the end of a guide, so the player can start a battle.
TEST_F(SimultaneousRequestsTest, TwoRequestsGetTheirOwnReplies) {
    for (const char* slower : {"api/charactor/turn_guide_flags", "api/dungeon/start"}) {
        SCOPED_TRACE(slower);
        startAsRichPlayer();
        game->guideEndBlocked = true;  // until the server knows that the player has seen the guide
        game->guideFlagName = "city";
        Ear guideEnd("newbiesetmaincity"), battleStart("cmd_startfight");
        spoil(slower, late);
        requests->send_NewBieEndFlag("city");
        EXPECT_FALSE(isWaiting());
        requests->send_fightStart(0, "0");
        EXPECT_TRUE(isWaiting());
        settle();
        EXPECT_EQ(guideEnd.heard, 1);
        EXPECT_EQ(battleStart.heard, 1);
        EXPECT_FALSE(isWaiting());
        expectServerAgrees();
    }
}

TEST_F(SimultaneousRequestsTest, AnOldReplyDoesNotRestoreSpentGold) {
    for (const char* fault : {late, loseReply}) {
        SCOPED_TRACE(fault);
        startAsRichPlayer();
        spoil(pathOfPack, fault);
        buyPack();
        buyPack();
        settle();
        if (isShown(connectionLost)) sendAgain();  // the first purchase
        expectFinishedWith("coin", goldAtStart - 2 * packPrice);
    }
}

TEST_F(SimultaneousRequestsTest, OnlyTheFailedRequestIsSentAgain) {
    startAsRichPlayer();
    spoil(pathOfPack, noReplyInTime);
    const ShortTimeout timeout;
    buyPack();
    requests->send_NewBieEndFlag("conquer");
    ASSERT_TRUE(isWaiting());
    EXPECT_TRUE(SystemManager::getInstance()->waitOverlay->isVisible());
    settle();
    forgetRequests();
    sendAgain();
    EXPECT_EQ(lastRequest(), R"({SENDER,"gacha_type":"coin"})");
    expectFinishedWith("coin", goldAtStart - packPrice);
}

}  // namespace
