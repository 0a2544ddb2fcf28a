// Tests that screens clean up when they close.
#include "LayoutNames.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "ScreenFixture.h"
#include "engine/base/NotificationCenter.h"

namespace {

using ScreenLifeTest = ScreenTest;

TEST_F(ScreenLifeTest, AClosedScreenLeavesNoObservers) {
    auto* scenes = SceneManager::getInctanse();
    const auto open = [&](enum_LyaerStage stage) {
        ASSERT_TRUE(scenes->RunScece(stage));
        letScreenChange();
        EXPECT_TRUE(isShown("128450")) << "The screen must show the player's gold.";
    };
    // `open` looks for this amount on each screen, so it is set first.
    data->myMaster->coin = 128450;
    open(Stage::ArenaTicket);
    // Both counts are taken with the same screen open, so an observer left behind by a closed one
    // would raise the second.
    const int observers = NotificationCenter::getInstance()->observers();
    // `RunScece` refuses the screen that is already open, so another must come between.
    open(Stage::Hub);
    open(Stage::ArenaTicket);
    EXPECT_EQ(NotificationCenter::getInstance()->observers(), observers);
    tap(backButton);
    ASSERT_TRUE(playUntil([&] { return scenes->m_curStage == Stage::ArenaEntrance; }));
}

}  // namespace
