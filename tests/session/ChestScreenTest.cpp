#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/Chests/ChestRules.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "host/NodeTree.h"

namespace {

constexpr Vec2 places[] = {{177, 260}, {507, 260}, {837, 260}, {1167, 260}};

// The ladder's chests: one refills by itself, the others are won in duels. Game and server must always agree
// on what the player owns.
class ChestScreenTest : public SessionTest {
protected:
    ChestScreenTest() { logInAs({}); }  // sets the game's clock, which the chests' times refer to
    ~ChestScreenTest() override { EXPECT_EQ(ownedHere(), ownedThere()); }

    // The first chest refills hours later, the fourth place is empty.
    void openScreen(const std::string& second, const std::string& third, int diamonds = 100) {
        constexpr const char* record = R"({"lv":12,"diamond":%d,"dailyTasks":[],
            "chests":[{"status":3,"can_get_time":%ld,"award_name":"Lamp chest","award":{"coin":7}},
                      %s,%s,{"status":0}]})";
        logInAs({format(record, diamonds, game->getTimeStampStr() + 9000, second, third)});
        SceneManager::getInctanse()->RunScece(Stage::LadderChests);
        play(1);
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
    int status(size_t place) const { return game->chestList.at(place).status; }
    void waitSeconds(long seconds) {  // on the clocks of the server and of the game
        control("clock", format(R"({"add":%ld})", seconds));
        game->serverTimeOffset += static_cast<int>(seconds);
        play(1.1f);
    }
    static void closeAwards() {
        play(1.4f);
        tap(closeGiftButton);
        play(0.5f);
    }
};

TEST_F(ChestScreenTest, AFinishedTaskIsAnnouncedAfterTheRewardsOfAChest) {
    openScreen(counting(-1), counting(3600));
    change(R"({"dailyTasks":[{"task":6,"current":1}]})");  // open two chests
    tap(places[1]);
    play(0.2f);
    EXPECT_TRUE(isShown("opened")) << "The open chest is shown before its rewards.";
    play(0.6f);
    EXPECT_FALSE(isShown("Daily task complete!"));
    closeAwards();
    EXPECT_TRUE(isShown("Daily task complete!"));
    tap(closeNoticeButton);
    play(0.5f);
    EXPECT_FALSE(isShown("Daily task complete!"));
}

TEST_F(ChestScreenTest, ChestsCountDownOneAtATime) {
    openScreen(waiting(3600), waiting(1800));
    tap(places[1]);
    EXPECT_TRUE(isShown("Oak box"));
    tap(startCountdownButton);
    play(0.5f);
    EXPECT_FALSE(isShown(startCountdownButton)) << "The box has closed.";
    EXPECT_EQ(status(1), ChestStatus::Counting);

    tap(places[2]);  // this chest must wait, or be opened for diamonds
    EXPECT_FALSE(isShown(startCountdownButton));
    EXPECT_TRUE(isShown("One chest opens at a time."));
    EXPECT_TRUE(isShown("8")) << "the price: 2 diamonds, and 2 more for each full 10 minutes";
    tap(openNowButton);
    closeAwards();
    EXPECT_EQ(game->myMaster->diamond, 92);
    EXPECT_EQ(status(2), ChestStatus::Empty);

    tap(places[1]);
    waitSeconds(3597);  // 3 seconds before the countdown ends
    EXPECT_TRUE(isShown("2")) << "The price falls while the chest is on screen.";
    tap(backButton);
    play(0.5f);
    waitSeconds(4);
    EXPECT_EQ(status(1), ChestStatus::Ready) << "The countdown ends while the screen is open.";
    tap(places[1]);
    closeAwards();
    EXPECT_EQ(status(1), ChestStatus::Empty);
    EXPECT_EQ(game->myMaster->diamond, 92);

    waitSeconds(9000);
    tap(places[0]);
    closeAwards();
    EXPECT_EQ(status(0), ChestStatus::Counting) << "The first chest refills.";
}

TEST_F(ChestScreenTest, TheHubShowsTheNextChestsCountdown) {
    openScreen(counting(1490), waiting(600));
    SceneManager::getInctanse()->RunScece(Stage::Hub);
    play(1.2f);
    EXPECT_TRUE(textOf(shown(countdownText)).starts_with("24m"));
    waitSeconds(1500);
    EXPECT_FALSE(isShown(countdownText)) << "The chest can be opened now.";
}

TEST_F(ChestScreenTest, AChestCanBeOpenedForDiamondsDuringItsCountdown) {
    openScreen(counting(1500), waiting(600), 5);
    tap(places[1]);
    EXPECT_TRUE(isShown("160~240")) << "The screen only reveals roughly that the chest contains 200 gold.";
    EXPECT_FALSE(isShown("One chest opens at a time.")) << "No other chest is counting down.";
    tap(openNowButton);
    play(0.5f);
    EXPECT_TRUE(isShown("You need more diamonds.")) << "The price is 6 diamonds.";
    EXPECT_EQ(status(1), ChestStatus::Counting);

    openScreen(counting(1500), waiting(600), 6);
    tap(places[1]);
    tap(openNowButton);
    closeAwards();
    EXPECT_EQ(game->myMaster->diamond, 0);
    EXPECT_EQ(status(1), ChestStatus::Empty);
    for (Vec2 place : {places[0], places[1], places[3]}) {
        tap(place);
        EXPECT_FALSE(isShown(openNowButton) || isShown(startCountdownButton))
            << "Nothing can be opened here.";
    }
}

TEST_F(ChestScreenTest, OpeningAChestCanBeRetriedAfterARefusal) {
    openScreen(counting(-10), waiting(600));
    spoil("api/activity/open_timing_box", refusal);
    tap(places[1]);
    play(0.5f);
    tap("OK");
    play(1);
    tap(places[1]);
    closeAwards();
    EXPECT_EQ(status(1), ChestStatus::Empty);
}

TEST_F(ChestScreenTest, StartingACountdownCanBeRetriedAfterARefusal) {
    openScreen(waiting(3600), waiting(600));
    spoil("api/activity/start_ladder_timing", refusal);
    tap(places[2]);
    tap(startCountdownButton);
    play(0.5f);
    tap("OK");
    play(1);
    tap(startCountdownButton);
    play(0.5f);
    EXPECT_EQ(status(2), ChestStatus::Counting);
}

}  // namespace
