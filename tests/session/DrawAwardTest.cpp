// The event in which players get awards for opened card packs.
#include "AwardFixture.h"
#include "engine/base/Format.h"

namespace {

class DrawAwardTest : public AwardFixture {
protected:
    static constexpr int cardsForFirstAward = 9, cardsForSecondAward = 30;

    void openDrawAwards(int drawnCards) {
        // The event must not have ended yet. The server limits the remaining time to the event's usual
        // length.
        constexpr int farFuture = 1999999999;
        changeAndLogIn(format(R"({"drawnCards":%d,"drawAwardEnds":%d})", drawnCards, farFuture));
        open(Stage::Activities);
        tapAndWait(drawsTab);
    }
};

TEST_F(DrawAwardTest, EachAwardCanBeClaimedOnce) {
    constexpr int goldOfSecondAward = 300;
    openDrawAwards(cardsForSecondAward);
    const int gold = game->myMaster->coin;
    claimPromisedAward();
    EXPECT_EQ(game->allItems.gachaDiamondItem, 1);
    closeAward();
    claimPromisedAward();
    EXPECT_EQ(game->myMaster->coin, gold + goldOfSecondAward);
    closeAward();
    EXPECT_FALSE(isShown(claimButton));
    EXPECT_TRUE(isShown("30/60")) << "the cards that the third award needs";
}

TEST_F(DrawAwardTest, TheGoButtonOpensTheCardPacks) {
    openDrawAwards(cardsForSecondAward);
    tapAndWait(goButton);
    EXPECT_EQ(stage(), Stage::CardDraw);
}

TEST_F(DrawAwardTest, ANewEventReplacesAFinishedOne) {
    constexpr int longerThanAnEvent = 20 * day;
    openDrawAwards(cardsForFirstAward);
    moveClocks(longerThanAnEvent);
    tapAndWait(claimButton);
    closeMessage("This event is over. Your rewards are in your mail.");
    awaitShown("0/9");  // in the next event
    EXPECT_FALSE(isShown(claimButton));
    EXPECT_FALSE(isShown("0s")) << "Its countdown is running.";
}

}  // namespace
