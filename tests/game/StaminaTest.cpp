#include "StateFixture.h"

namespace {

TEST_F(StateTest, StaminaComesBackByTheServersClock) {
    struct Case {
        int gap, sinceNext, stamina, most;
        int regained, untilFull, untilNext;
    };
    const Case cases[] = {
        {5, -100, 10, 15, 0, 100 + 4 * 300, 100},  // before the next point
        {5, 601, 10, 12, 2, 0, 0},                 // three points are due, two fit
        {5, 601, 10, 15, 3, 599, 299},
        {5, 0, 10, 15, 1, 300 + 3 * 300, 300},
        {5, 1000, 15, 15, 0, 0, 0},      // full
        {5, 1000, 20, 15, 0, 0, 0},      // above full, from a gift
        {0, -100, 10, 15, 0, 100, 100},  // no common table yet
        {0, 601, 10, 15, 0, 0, 0},
    };
    data->setServerNow(clock.now + 50);
    for (const Case& one : cases) {
        SCOPED_TRACE(testing::Message() << "gap " << one.gap << ", " << one.sinceNext
                                        << " s after the next point, " << one.stamina << " of " << one.most);
        data->staminaRecoverGapMin = one.gap;
        data->nextRecoverStaminaTime = static_cast<int>(data->getTimeStamp()) - one.sinceNext;
        data->myMaster->stamina = one.stamina;
        data->myMaster->maxStamina = one.most;
        EXPECT_EQ(data->getNowStaminaRev(), one.regained);
        EXPECT_EQ(data->getNowStaminaRevTime(), one.untilFull);
        EXPECT_EQ(data->getNowOneStaminaRevTime(), one.untilNext);
    }
}

TEST_F(StateTest, WhatCameBackIsTakenOnce) {
    data->staminaRecoverGapMin = 5;
    data->nextRecoverStaminaTime = static_cast<int>(data->getTimeStamp()) - 601;
    data->myMaster->stamina = 10;
    data->myMaster->maxStamina = 15;
    for (int looks = 0; looks < 2; ++looks) {
        data->takeRegainedStamina();
        EXPECT_EQ(data->myMaster->stamina, 13);
        EXPECT_EQ(data->getNowOneStaminaRevTime(), 299);
    }
}

TEST_F(StateTest, TheServersClockRunsOn) {
    EXPECT_EQ(data->getTimeStamp(), clock.now);
    data->setServerNow(clock.now - 30);
    clock.now += 100;
    EXPECT_EQ(data->getTimeStamp(), clock.now - 30);
    EXPECT_EQ(data->getServerNow(), clock.now - 130);
}

TEST_F(StateTest, FeaturesOpenOnceAndFlagsGoOneByOne) {
    data->closedFlagsAtLogin = {"pvp", "task"};
    data->myMaster->closeFlags = {"task"};
    EXPECT_TRUE(data->isThisFlagNewOpen("pvp"));
    EXPECT_FALSE(data->isThisFlagNewOpen("pvp"));
    EXPECT_FALSE(data->isThisFlagNewOpen("task"));

    data->guideFlags = {{"city", 1}, {"city", 2}};
    data->setValueOfNewBieType("city", 3);
    EXPECT_EQ(data->valueOfNewBieType("city"), 1);
    data->setValueOfNewBieType("city", 0);
    EXPECT_EQ(data->valueOfNewBieType("city"), 2);
    EXPECT_EQ(data->valueOfNewBieType("arena"), 0);
}

}  // namespace
