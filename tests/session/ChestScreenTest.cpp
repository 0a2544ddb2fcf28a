// The screen with the ladder's four chests. The first one refills by itself, the others are won in duels. A
// chest opens after its countdown, or at once for diamonds, and only one chest can count down at a time.
#include "SessionTest.h"
#include "UI/Chests/ChestRules.h"
#include "engine/base/Format.h"

namespace {

constexpr Vec2 places[] = {{177, 260}, {507, 260}, {837, 260}, {1167, 260}};
constexpr int hour = 3600;

class ChestScreenTest : public SessionTest {
protected:
    ChestScreenTest() { logInAs({}); }  // sets the game's clock, which the chests' times refer to
    void TearDown() override { expectServerAgrees(); }

    // The other two chests cannot be opened: the first one is still refilling, and the fourth place is
    // locked.
    void openScreen(const std::string& second, const std::string& third, int diamonds = 100) {
        constexpr const char* record = R"({"lv":12,"diamond":%d,"dailyTasks":[],
            "chests":[{"status":3,"can_get_time":%ld,"award_name":"Lamp chest","award":{"coin":7}},
                      %s,%s,{"status":0}]})";
        constexpr int refillSeconds = 9000;
        logInAs({format(record, diamonds, game->getTimeStampStr() + refillSeconds, second, third)});
        open(Stage::LadderChests);
    }
    static std::string waiting(int seconds) {
        return format(R"({"status":2,"wait_time":%d,"award_name":"Oak box","quality":"b",
                          "award":{"coin":500,"card":[["9_card",1]]}})",
                      seconds);
    }
    std::string counting(long seconds) const {
        return format(R"({"status":3,"can_get_time":%ld,"award_name":"Tin box","quality":"a",
                          "award":{"coin":200}})",
                      game->getTimeStampStr() + seconds);
    }
    std::string ready() const { return counting(-1); }
    int status(size_t place) const { return game->chestList.at(place).status; }
    static void closeAwards() {
        play(1.4f);  // the chest opens
        tapAndWait(closeGiftButton);
    }
};

// --- Countdowns

TEST_F(ChestScreenTest, OnlyOneChestCountsDown) {
    openScreen(waiting(hour), waiting(hour / 2));
    tap(places[1]);
    EXPECT_TRUE(isShown("Oak box"));
    tapAndWait(startCountdownButton);
    EXPECT_FALSE(isShown(startCountdownButton)) << "The box has closed.";
    EXPECT_EQ(status(1), ChestStatus::Counting);

    tap(places[2]);
    EXPECT_FALSE(isShown(startCountdownButton));
    EXPECT_TRUE(isShown("One chest opens at a time."));
}

TEST_F(ChestScreenTest, AChestOpensAfterItsCountdown) {
    openScreen(counting(100), waiting(hour));
    letTimePass(101);
    EXPECT_EQ(status(1), ChestStatus::Ready);
    tap(places[1]);
    closeAwards();
    EXPECT_EQ(status(1), ChestStatus::Empty);
}

TEST_F(ChestScreenTest, TheFirstChestRefills) {
    openScreen(waiting(hour), waiting(hour));
    letTimePass(9000);
    EXPECT_EQ(status(0), ChestStatus::Ready);
    tap(places[0]);
    closeAwards();
    EXPECT_EQ(status(0), ChestStatus::Counting);
}

TEST_F(ChestScreenTest, TheHubShowsTheNextChestsCountdown) {
    openScreen(counting(1490), waiting(600));
    open(Stage::Hub);
    EXPECT_TRUE(textIn(countdownText).starts_with("24m"));
    letTimePass(1500);
    EXPECT_FALSE(isShown(countdownText)) << "The chest can be opened now.";
}

// --- Prices

// The price is 2 diamonds, and 2 more for each full 10 minutes.
TEST_F(ChestScreenTest, AWaitingChestCanBeOpenedForDiamonds) {
    openScreen(counting(hour), waiting(hour / 2));
    tap(places[2]);
    EXPECT_TRUE(isShown("8"));
    tap(openNowButton);
    closeAwards();
    EXPECT_EQ(game->myMaster->diamond, 92);
    EXPECT_EQ(status(2), ChestStatus::Empty);
}

TEST_F(ChestScreenTest, ThePriceFallsWhileItIsOnTheScreen) {
    openScreen(counting(hour), waiting(hour));
    tap(places[1]);
    EXPECT_FALSE(isShown("2"));
    letTimePass(hour - 10);
    EXPECT_TRUE(isShown("2"));
}

TEST_F(ChestScreenTest, ACountingChestCanBeOpenedForExactlyItsPrice) {
    constexpr int price = 6;
    openScreen(counting(1500), waiting(600), price - 1);
    tap(places[1]);
    EXPECT_FALSE(isShown("One chest opens at a time.")) << "No other chest is counting down.";
    tapAndWait(openNowButton);
    EXPECT_TRUE(isShown("You need more diamonds."));
    EXPECT_EQ(status(1), ChestStatus::Counting);

    openScreen(counting(1500), waiting(600), price);
    tap(places[1]);
    tap(openNowButton);
    closeAwards();
    EXPECT_EQ(game->myMaster->diamond, 0);
    EXPECT_EQ(status(1), ChestStatus::Empty);
}

TEST_F(ChestScreenTest, TheFirstChestAndEmptyPlacesCannotBeBought) {
    openScreen(R"({"status":1})", waiting(hour));
    for (Vec2 place : {places[0], places[1], places[3]}) {
        tap(place);
        EXPECT_FALSE(isShown(openNowButton) || isShown(startCountdownButton));
    }
}

// --- Rewards and refusals

TEST_F(ChestScreenTest, AClosedChestRevealsItsGoldOnlyRoughly) {
    openScreen(counting(hour), waiting(hour));
    tap(places[1]);
    EXPECT_TRUE(isShown("160~240")) << "The chest contains 200 gold.";
}

TEST_F(ChestScreenTest, AFinishedTaskIsAnnouncedAfterTheRewardsOfAChest) {
    constexpr const char* oneOfTwoChestsOpened = R"({"dailyTasks":[{"task":6,"current":1}]})";
    constexpr const char* openedChest = "opened";  // the name of its picture
    openScreen(ready(), counting(hour));
    change(oneOfTwoChestsOpened);
    tap(places[1]);
    play(0.2f);
    EXPECT_TRUE(isShown(openedChest)) << "The open chest is shown before its rewards.";
    play(0.6f);
    EXPECT_FALSE(isShown("Daily task complete!"));
    closeAwards();
    EXPECT_TRUE(isShown("Daily task complete!"));
    tapAndWait(closeNoticeButton);
    EXPECT_FALSE(isShown("Daily task complete!"));
}

TEST_F(ChestScreenTest, OpeningAChestCanBeRetriedAfterARefusal) {
    openScreen(ready(), waiting(600));
    spoil("api/activity/open_timing_box", refusal);
    tapAndWait(places[1]);
    closeRefusal();
    tap(places[1]);
    closeAwards();
    EXPECT_EQ(status(1), ChestStatus::Empty);
}

TEST_F(ChestScreenTest, StartingACountdownCanBeRetriedAfterARefusal) {
    openScreen(waiting(hour), waiting(600));
    spoil("api/activity/start_ladder_timing", refusal);
    tap(places[2]);
    tapAndWait(startCountdownButton);
    closeRefusal();
    tapAndWait(startCountdownButton);
    EXPECT_EQ(status(2), ChestStatus::Counting);
}

}  // namespace
