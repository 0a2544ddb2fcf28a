#include "StateFixture.h"

namespace {

// Players regain one point of stamina every few minutes. The server sends the time of the next point, and the
// game counts from there by the server's clock.
TEST_F(StateTest, StaminaRegeneratesWithTheServersClock) {
    struct Case {
        int minutesPerPoint, secondsSinceDuePoint, stamina, maxStamina;
        int regained, secondsUntilFull, secondsUntilNext;
    };
    const Case cases[] = {
        {5, -100, 10, 15, 0, 1300, 100},  // the next point comes in 100 seconds, the other four later
        {5, 0, 10, 15, 1, 1200, 300},    {5, 601, 10, 15, 3, 599, 299},
        {5, 601, 10, 12, 2, 0, 0},       // only two of three points fit
        {5, 1000, 15, 15, 0, 0, 0},      // stamina is full
        {5, 1000, 20, 15, 0, 0, 0},      // a gift has raised it above the maximum
        {0, -100, 10, 15, 0, 100, 100},  // the interval is not known yet
        {0, 601, 10, 15, 0, 0, 0},
    };
    data->setServerNow(clock.now + 50);
    for (const Case& one : cases) {
        SCOPED_TRACE(testing::Message()
                     << "a point every " << one.minutesPerPoint << " min, " << one.secondsSinceDuePoint
                     << " s after the point that was due, " << one.stamina << " of " << one.maxStamina);
        data->staminaRecoverGapMin = one.minutesPerPoint;
        data->nextRecoverStaminaTime = static_cast<int>(data->getTimeStamp()) - one.secondsSinceDuePoint;
        data->myMaster->stamina = one.stamina;
        data->myMaster->maxStamina = one.maxStamina;
        EXPECT_EQ(data->getNowStaminaRev(), one.regained);
        EXPECT_EQ(data->getNowStaminaRevTime(), one.secondsUntilFull);
        EXPECT_EQ(data->getNowOneStaminaRevTime(), one.secondsUntilNext);
    }
}

TEST_F(StateTest, RegainedStaminaIsAddedOnce) {
    data->staminaRecoverGapMin = 5;
    data->nextRecoverStaminaTime = static_cast<int>(data->getTimeStamp()) - 601;
    data->myMaster->stamina = 10;
    data->myMaster->maxStamina = 15;
    for (int again = 0; again < 2; ++again) {
        data->takeRegainedStamina();
        EXPECT_EQ(data->myMaster->stamina, 13);
        EXPECT_EQ(data->getNowOneStaminaRevTime(), 299);
    }
}

TEST_F(StateTest, TheServersClockContinuesBetweenReplies) {
    EXPECT_EQ(data->getTimeStamp(), clock.now);
    data->setServerNow(clock.now - 30);
    clock.now += 100;
    EXPECT_EQ(data->getTimeStamp(), clock.now - 30);
    EXPECT_EQ(data->getServerNow(), clock.now - 130) << "the time of the last reply";
}

TEST_F(StateTest, ANewFeatureIsAnnouncedOnce) {
    data->closedFlagsAtLogin = {"pvp", "task"};
    data->myMaster->closeFlags = {"task"};
    EXPECT_TRUE(data->isThisFlagNewOpen("pvp"));
    EXPECT_FALSE(data->isThisFlagNewOpen("pvp"));
    EXPECT_FALSE(data->isThisFlagNewOpen("task")) << "It is still closed.";
}

TEST_F(StateTest, GuideFlagsOfOneTypeAreRemovedOneByOne) {
    data->guideFlags = {{"city", 1}, {"city", 2}};
    data->setValueOfNewBieType("city", 3);
    EXPECT_EQ(data->valueOfNewBieType("city"), 1) << "Only 0 has an effect.";
    data->setValueOfNewBieType("city", 0);
    EXPECT_EQ(data->valueOfNewBieType("city"), 2);
    EXPECT_EQ(data->valueOfNewBieType("arena"), 0);
}

}  // namespace
