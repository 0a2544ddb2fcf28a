// Tests that screens clean up when they close.
#include "LayoutNames.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "ScreenFixture.h"
#include "engine/base/NotificationCenter.h"

namespace {

TEST_F(ScreenTest, AClosedScreenLeavesNoObservers) {
    auto* scenes = SceneManager::getInctanse();
    const auto open = [&](enum_LyaerStage stage) {
        ASSERT_TRUE(scenes->RunScece(stage));
        waitForAnimation();
        EXPECT_TRUE(shown("128450")) << "The screen must show the player's gold.";
    };
    data->myMaster->coin = 128450;
    open(Stage::ArenaTicket);
    const int observers = NotificationCenter::getInstance()->observers();
    open(Stage::Hub);
    open(Stage::ArenaTicket);
    EXPECT_EQ(NotificationCenter::getInstance()->observers(), observers);
    tap(backButton);
    waitUntil([&] { return scenes->m_curStage == Stage::ArenaEntrance; });
}

}  // namespace
