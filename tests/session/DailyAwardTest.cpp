// Awards that players claim once a day on the page for events: the calendar's gift and the gifts for new
// players.
#include "AwardFixture.h"

namespace {

class DailyAwardTest : public AwardFixture {
protected:
    void comeBackTomorrow() {
        moveClocks(day);
        logInAgain();
        open(Stage::Activities);
    }

    static constexpr int giftsForNewPlayers = 7;
};

// --- The calendar, which starts again after seven gifts

TEST_F(DailyAwardTest, AMissedDayDoesNotSkipACalendarGift) {
    constexpr int giftBeforeMissedDay = 3;
    open(Stage::Activities);
    for (int gift : {1, 2, 3, 4, 5, 6, 7, 1}) {
        SCOPED_TRACE(gift);
        EXPECT_EQ(game->signValue.nowSignDay, gift);
        const Belongings before = ownedInGame();
        tapAndWait(claimButton);
        expectShownAward(before);
        closeAward();
        EXPECT_FALSE(isShown(claimButton));
        comeBackTomorrow();
        if (gift == giftBeforeMissedDay) comeBackTomorrow();
    }
}

TEST_F(DailyAwardTest, AClaimCanBeRetriedIfTheServerRefusesIt) {
    constexpr int goldInFirstGift = 500;
    open(Stage::Activities);
    spoil("api/activity/get_sign_award", refusal);
    tapAndWait(claimButton);
    closeRefusal();
    const int gold = game->myMaster->coin;
    tapAndWait(claimButton);
    EXPECT_EQ(game->myMaster->coin, gold + goldInFirstGift);
}

TEST_F(DailyAwardTest, TheAwardPopupCoversTheWholePage) {
    open(Stage::Activities);
    tapAndWait(claimButton);
    tapAndWait(giftsTab);  // the award covers this button, so the tap closes the award
    EXPECT_FALSE(isShown(closeGiftButton));
    EXPECT_TRUE(isShown(calendarText)) << "The calendar is still open.";
}

// --- The gifts for new players

TEST_F(DailyAwardTest, NewPlayersGetOneGiftADay) {
    open(Stage::Activities);
    for (int gift = 1; gift < giftsForNewPlayers; ++gift) {
        SCOPED_TRACE(gift);
        tapAndWait(giftsTab);
        claimPromisedAward();
        closeAward();
        EXPECT_FALSE(isShown(claimButton));
        comeBackTomorrow();
    }
}

TEST_F(DailyAwardTest, TheGiftsForNewPlayersAreGivenOnlyOnce) {
    open(Stage::Activities);
    for (int gift = 1; gift <= giftsForNewPlayers; ++gift) {
        tap(giftsTab);
        tap(claimButton);
        closeAward();
        if (gift < giftsForNewPlayers) comeBackTomorrow();
    }
    for (int nights = 0; nights < 2; ++nights) {
        letTimePass(day);  // while the page is open
        EXPECT_TRUE(isShown(giftsFinishedSign));
        EXPECT_FALSE(isShown(claimButton));
        EXPECT_FALSE(isShown(nextGiftText));
    }
    logInAgain();
    EXPECT_TRUE(game->newServerGift.days.empty());
}

}  // namespace
