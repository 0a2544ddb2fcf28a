// Awards that players claim on the page for events: the calendar's daily gift, the gifts for new players, and
// the awards for opened card packs. Midnight brings the next ones.
#include <functional>

#include "AwardFixture.h"
#include "engine/base/Format.h"

namespace {

class DailyAwardTest : public AwardFixture {
protected:
    void TearDown() override { expectServerAgrees(); }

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
    open(Stage::Activities);
    spoil("api/activity/get_sign_award", refusal);
    tapAndWait(claimButton);
    closeRefusal();
    constexpr int firstGift = 500;
    const int gold = game->myMaster->coin;
    tapAndWait(claimButton);
    EXPECT_EQ(game->myMaster->coin, gold + firstGift);
}

TEST_F(DailyAwardTest, AnAwardCoversTheWholePage) {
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

TEST_F(DailyAwardTest, TheGiftsForNewPlayersDoNotStartAgain) {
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

// --- Midnight

class MidnightTest : public DailyAwardTest {
protected:
    void claimCalendarAndNewPlayersGift() {
        for (const char* tab : {signInTab, giftsTab}) {
            tap(tab);
            tap(claimButton);
            closeAward();
        }
        EXPECT_FALSE(game->signValue.canSignToday);
    }
    void openTasks() const {
        requests->send_taskInfo();
        awaitStage(Stage::Tasks);
    }
    void expectNewGiftsAfter(const std::function<void()>& night) {
        open(Stage::Activities);
        const int calendarDay = game->signValue.nowSignDay, gift = game->newServerGift.giftIndex;
        claimCalendarAndNewPlayersGift();
        night();
        EXPECT_TRUE(game->signValue.canSignToday);
        EXPECT_EQ(game->signValue.nowSignDay, calendarDay + 1);
        EXPECT_EQ(game->newServerGift.giftIndex, gift + 1);
        claimCalendarAndNewPlayersGift();
    }
};

TEST_F(MidnightTest, NewGiftsAppearWhileThePageIsOpen) {
    expectNewGiftsAfter([this] { letTimePass(day); });
}

TEST_F(MidnightTest, NewGiftsAppearWhenThePageIsOpenedAgain) {
    expectNewGiftsAfter([this] {
        moveClocks(day);
        open(Stage::Activities);
    });
}

TEST_F(MidnightTest, NewTasksAppearWhileTheirScreenIsOpen) {
    openTasks();
    const RefPtr<TaskInfo> oldTask = game->dailyTaskList.front();
    letTimePass(day);
    EXPECT_TRUE(playUntil([&] { return game->dailyTaskList.front() != oldTask.get(); }));
    EXPECT_EQ(stage(), Stage::Tasks);
}

TEST_F(MidnightTest, StaminaIsFullAndCheapAgain) {
    changeAndLogIn(R"({"buy_stamina_cnt":2,"stamina":5})");
    openTasks();
    letTimePass(day);
    const int full = game->myMaster->maxStamina;
    awaitShown(format("%d/%d", full, full));
    EXPECT_EQ(game->staminaPricesLeft().size(), game->buyStaminaCostDiamond.size());
}

TEST_F(MidnightTest, TheCapitalOffersItsNextAward) {
    changeAndLogIn(R"({"capital_city":"0"})");
    openTasks();
    game->capitalAwardPending = false;  // as if the player had claimed today's award
    letTimePass(day);
    EXPECT_TRUE(game->capitalAwardPending);
}

// --- The awards for opened card packs

class DrawAwardTest : public DailyAwardTest {
protected:
    static constexpr int cardsForFirstAward = 9, cardsForSecondAward = 30;

    void openDrawAwards(int drawnCards) {
        // The event is running. The server shortens the remaining time to the event's usual length.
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
