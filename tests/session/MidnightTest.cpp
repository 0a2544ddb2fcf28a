// Midnight brings new gifts and tasks and full stamina, even if the player does not leave the screen.
#include <functional>

#include "AwardFixture.h"
#include "engine/base/Format.h"

namespace {

class MidnightTest : public AwardFixture {
protected:
    // Needs the activities page to be open and the gifts of both tabs to be unclaimed.
    void claimTodaysGifts() {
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
    // `night` has to move the time by one day and leave the activities page open, because the new
    // gifts are claimed from it. Claiming before and after the night shows that they can really be
    // taken.
    void expectNewGiftsAfter(const std::function<void()>& night) {
        open(Stage::Activities);
        // Copied before the night, so that a step of exactly one can be checked.
        const int calendarDay = game->signValue.nowSignDay, gift = game->newServerGift.giftIndex;
        claimTodaysGifts();
        night();
        EXPECT_TRUE(game->signValue.canSignToday);
        EXPECT_EQ(game->signValue.nowSignDay, calendarDay + 1);
        EXPECT_EQ(game->newServerGift.giftIndex, gift + 1);
        claimTodaysGifts();
    }
};

TEST_F(MidnightTest, NewGiftsAppearWhileThePageIsOpen) {
    expectNewGiftsAfter([this] { letTimePass(day); });
}

TEST_F(MidnightTest, NewGiftsAppearWhenThePageIsOpenedAgain) {
    expectNewGiftsAfter([this] {
        // The clocks jump while the old page is open; new gifts are expected only once it has been
        // opened again.
        moveClocks(day);
        open(Stage::Activities);
    });
}

TEST_F(MidnightTest, NewTasksAppearWhileTheirScreenIsOpen) {
    openTasks();
    // The RefPtr keeps the old task alive. Otherwise a new task could get the same address, and
    // the comparison below would miss the change.
    const RefPtr<TaskInfo> oldTask = game->dailyTaskList.front();
    letTimePass(day);
    EXPECT_TRUE(playUntil([&] { return game->dailyTaskList.front() != oldTask.get(); }));
    EXPECT_EQ(stage(), Stage::Tasks);
}

TEST_F(MidnightTest, StaminaIsRefilledAndItsPricesAreReset) {
    // Both values differ from a fresh day's, so the refill and the return of all prices become
    // visible.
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
    // The flag was cleared above, so only the new day can have set it.
    EXPECT_TRUE(game->capitalAwardPending);
}

}  // namespace
