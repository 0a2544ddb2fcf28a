// The screen with the ladder's four chests. The first one refills by itself, the others are won in duels. A
// chest opens after its countdown, or at once for diamonds, and only one chest can count down at a time.
#include "SessionTest.h"
#include "UI/Chests/ChestRules.h"
#include "engine/base/Format.h"

namespace {

// The values are indexes into both `places` and the game's list of chests, so their order must
// match the order on the screen.
enum Chest : size_t { First, Second, Third, Fourth };
constexpr Vec2 places[] = {{177, 260}, {507, 260}, {837, 260}, {1167, 260}};
constexpr int minute = 60, hour = 60 * minute;

class ChestScreenTest : public SessionTest {
protected:
    static constexpr int refillSeconds = 150 * minute;  // for the first chest

    ChestScreenTest() { logInAs({}); }  // At login, the game reads the server's clock.
    void TearDown() override { expectServerAgrees(); }

    // Only the second and third chest can be opened: the first is still refilling, and the fourth place is
    // locked.
    void openScreen(const std::string& second, const std::string& third, int diamonds = 100) {
        // There are no daily tasks, so opening a chest cannot bring up a notice about a finished
        // task. A test that needs one adds it after this login.
        constexpr const char* record = R"({"lv":12,"diamond":%d,"dailyTasks":[],
            "chests":[{"status":%d,"can_get_time":%ld,"award_name":"Lamp chest","award":{"coin":7}},
                      %s,%s,{"status":%d}]})";
        logInAs({format(record, diamonds, ChestStatus::Counting, game->getTimeStampStr() + refillSeconds,
                        second, third, ChestStatus::Locked)});
        open(Stage::LadderChests);
    }
    static std::string waiting(int seconds) {
        return format(R"({"status":%d,"wait_time":%d,"award_name":"Oak box","quality":"b",
                          "award":{"coin":500,"card":[["9_card",1]]}})",
                      ChestStatus::Waiting, seconds);
    }
    // The end is a point in time, unlike the duration in `waiting`. Tests call this before
    // `openScreen` logs in, so the clock must already be known from the login in the constructor.
    std::string counting(long seconds) const {
        return format(R"({"status":%d,"can_get_time":%ld,"award_name":"Tin box","quality":"a",
                          "award":{"coin":200}})",
                      ChestStatus::Counting, game->getTimeStampStr() + seconds);
    }
    std::string ready() const { return counting(-1); }  // The countdown has ended.
    static std::string noChest() { return format(R"({"status":%d})", ChestStatus::Empty); }
    int status(Chest chest) const { return game->chestList.at(chest).status; }
};

// --- Countdowns

TEST_F(ChestScreenTest, OnlyOneChestCountsDown) {
    openScreen(waiting(hour), waiting(30 * minute));
    tap(places[Second]);
    EXPECT_TRUE(isShown("Oak box"));
    tapAndWait(startCountdownButton);
    EXPECT_FALSE(isShown(startCountdownButton)) << "The box has closed.";
    EXPECT_EQ(status(Second), ChestStatus::Counting);

    tap(places[Third]);
    EXPECT_FALSE(isShown(startCountdownButton));
    EXPECT_TRUE(isShown("One chest opens at a time."));
}

TEST_F(ChestScreenTest, AChestOpensAfterItsCountdown) {
    openScreen(counting(10 * minute), waiting(hour));
    // The extra second puts the end of the countdown in the past: 601 seconds pass for a countdown
    // of 600.
    letTimePass(10 * minute + 1);
    EXPECT_EQ(status(Second), ChestStatus::Ready);
    tap(places[Second]);
    closeAward();
    EXPECT_EQ(status(Second), ChestStatus::Empty);
}

TEST_F(ChestScreenTest, TheFirstChestRefills) {
    openScreen(waiting(hour), waiting(hour));
    letTimePass(refillSeconds);
    EXPECT_EQ(status(First), ChestStatus::Ready);
    tap(places[First]);
    closeAward();
    // Unlike the chests from duels, which leave an empty place, the first chest starts its next
    // countdown when it is opened.
    EXPECT_EQ(status(First), ChestStatus::Counting);
}

TEST_F(ChestScreenTest, TheHubShowsTheNextChestsCountdown) {
    // The countdown begins at 1490 seconds, or 24 minutes and 50 seconds, so the text can start
    // with "24m" even if up to 50 seconds have gone by. The third chest's shorter time must not
    // appear, because its countdown has not started.
    openScreen(counting(25 * minute - 10), waiting(10 * minute));
    open(Stage::Hub);
    EXPECT_TRUE(textIn(countdownText).starts_with("24m"));
    letTimePass(25 * minute);
    EXPECT_FALSE(isShown(countdownText)) << "The chest can be opened now.";
}

// --- Prices: 2 diamonds, and 2 more for each full 10 minutes of the countdown

TEST_F(ChestScreenTest, AWaitingChestCanBeOpenedForDiamonds) {
    // The price of a waiting chest follows from its whole waiting time: 30 minutes hold three full
    // 10 minutes, so it costs 2 + 3 * 2 = 8. The countdown of the second chest does not prevent
    // this.
    openScreen(counting(hour), waiting(30 * minute));
    const int diamonds = game->myMaster->diamond;
    tap(places[Third]);
    EXPECT_TRUE(isShown("8"));
    tap(openNowButton);
    closeAward();
    EXPECT_EQ(game->myMaster->diamond, diamonds - 8);
    EXPECT_EQ(status(Third), ChestStatus::Empty);
}

TEST_F(ChestScreenTest, TheDisplayedPriceFallsWithTheCountdown) {
    openScreen(counting(hour), waiting(hour));
    tap(places[Second]);
    EXPECT_FALSE(isShown("2"));
    // At most 10 seconds remain, which hold no full 10 minutes, so only the basic 2 diamonds are
    // left. The box stays open meanwhile and must update its price without another tap.
    letTimePass(hour - 10);
    EXPECT_TRUE(isShown("2"));
}

// 25 minutes hold two full 10 minutes: 2 + 2 * 2 = 6. The five minutes left over keep the price
// stable while the test runs.
constexpr int priceOf25Minutes = 6;

TEST_F(ChestScreenTest, AChestStaysClosedIfThePlayerIsOneDiamondShort) {
    openScreen(counting(25 * minute), waiting(hour), priceOf25Minutes - 1);
    tap(places[Second]);
    EXPECT_FALSE(isShown("One chest opens at a time.")) << "No other chest is counting down.";
    tapAndWait(openNowButton);
    EXPECT_TRUE(isShown("You need more diamonds."));
    EXPECT_EQ(status(Second), ChestStatus::Counting);
}

TEST_F(ChestScreenTest, AChestCanBeOpenedEarlyWithExactlyEnoughDiamonds) {
    openScreen(counting(25 * minute), waiting(hour), priceOf25Minutes);
    tap(places[Second]);
    tap(openNowButton);
    closeAward();
    EXPECT_EQ(game->myMaster->diamond, 0);
    EXPECT_EQ(status(Second), ChestStatus::Empty);
}

TEST_F(ChestScreenTest, TheFirstChestAndUnusedSlotsCannotBeOpenedForDiamonds) {
    openScreen(noChest(), waiting(hour));
    for (Vec2 place : {places[First], places[Second], places[Fourth]}) {
        tap(place);
        EXPECT_FALSE(isShown(openNowButton));
        EXPECT_FALSE(isShown(startCountdownButton));
    }
}

// --- Rewards and refusals

TEST_F(ChestScreenTest, AClosedChestShowsItsGoldAsARange) {
    openScreen(counting(hour), waiting(hour));
    tap(places[Second]);
    // The range reaches a fifth below and above the content: 200 - 40 = 160 and 200 + 40 = 240.
    EXPECT_TRUE(isShown("160~240")) << "The chest contains 200 gold.";
}

TEST_F(ChestScreenTest, AFinishedTaskIsAnnouncedAfterTheRewardsOfAChest) {
    constexpr const char* oneOfTwoChestsOpened = R"({"dailyTasks":[{"task":6,"current":1}]})";
    constexpr const char* openedChest = "opened";  // the name of its picture
    openScreen(ready(), counting(hour));
    change(oneOfTwoChestsOpened);
    // If the picture were already visible here, the wait after the tap would end at once and prove
    // nothing.
    ASSERT_FALSE(isShown(openedChest));
    tap(places[Second]);
    ASSERT_TRUE(playUntil([] { return isShown(openedChest); }));
    EXPECT_FALSE(isShown(closeGiftButton)) << "The open chest must be shown before its rewards.";
    awaitShown(closeGiftButton);
    EXPECT_FALSE(isShown("Daily task complete!"));
    closeAward();
    EXPECT_TRUE(isShown("Daily task complete!"));
    tapAndWait(closeNoticeButton);
    EXPECT_FALSE(isShown("Daily task complete!"));
}

TEST_F(ChestScreenTest, AChestCanBeOpenedAfterTheServerRefusedOnce) {
    openScreen(ready(), waiting(hour));
    // One request is refused, so the second tap below can succeed.
    spoil("api/activity/open_timing_box", refusal);
    tapAndWait(places[Second]);
    closeRefusal();
    tap(places[Second]);
    closeAward();
    EXPECT_EQ(status(Second), ChestStatus::Empty);
}

TEST_F(ChestScreenTest, ACountdownCanBeStartedAfterTheServerRefusedOnce) {
    // No chest from a duel is counting down, so the refusal is the only thing that stops the
    // start. The first chest's refill does not count.
    openScreen(waiting(hour), waiting(hour));
    spoil("api/activity/start_ladder_timing", refusal);
    tap(places[Third]);
    tapAndWait(startCountdownButton);
    closeRefusal();
    tapAndWait(startCountdownButton);
    EXPECT_EQ(status(Third), ChestStatus::Counting);
}

}  // namespace
