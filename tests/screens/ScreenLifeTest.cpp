// Tests that screens clean up when they close.
#include "Parse/Master.h"
#include "SceneManager.h"
#include "ScreenFixture.h"
#include "engine/base/NotificationCenter.h"

namespace {

TEST_F(ScreenTest, AClosedScreenLeavesNoObservers) {
    auto* scenes = SceneManager::getInctanse();
    data->myMaster->coin = 128450;
    ASSERT_TRUE(scenes->RunScece(Stage::ArenaTicket));
    wait(0.5);
    const int observers = NotificationCenter::getInstance()->observers();
    EXPECT_TRUE(shown("128450"));  // the player's gold

    ASSERT_TRUE(scenes->RunScece(Stage::Hub));
    wait(0.5);
    EXPECT_TRUE(shown("128450"));

    ASSERT_TRUE(scenes->RunScece(Stage::ArenaTicket));
    wait(0.1);
    EXPECT_EQ(NotificationCenter::getInstance()->observers(), observers);
    tap("btn_FH");
    wait(0.4);
    EXPECT_EQ(scenes->m_curStage, Stage::ArenaEntrance);
}

}  // namespace
