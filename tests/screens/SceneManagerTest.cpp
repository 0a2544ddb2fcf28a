// How the scene manager changes from one screen to another. `m_curStage` is the open screen. `m_lastStage` is
// the same, except while a battle is loading: then, it is still the screen before.
#include "Platform/LayoutNode.h"
#include "Platform/PlatformTools.h"
#include "SceneManagerFixture.h"
#include "Stages.h"

namespace {

TEST_F(SceneManagerTest, EveryScreenNumberOpensItsScreen) {
    // The screens with stories need a text. Without one, they open the next screen at once.
    data->conversationConfig = R"({"0":{"0":{"after":[["1","","Good evening."]]}}})";
    data->challationConfig = R"({"0":{"1":{"1":{"after":[["1","","Good evening."]]}}}})";
    const RefPtr<CurentCityData> city = owned(new CurentCityData);
    city->cityId = "0";
    data->allCityData.pushBack(city);
    data->cityWarInfo = std::make_unique<CityWarAttribute>();
    int lastStage = 0;
    for (int screen = Stage::Login; isStage(screen); ++screen) {
        if (screen == Stage::Battle) continue;  // needs an opponent
        SCOPED_TRACE(screen);
        data->challengeFloor = data->challengeRoom = "1";  // some screens reset them
        const WeakPtr<Layer> before = scenes().m_curLayer;
        ASSERT_TRUE(open(screen));
        const bool opensUpdater = screen == Stage::Start;
        const int expected = opensUpdater ? int{Stage::Updater} : screen;
        EXPECT_EQ(scenes().m_curStage, expected);
        if (screen != Stage::BattleLoading) lastStage = expected;
        EXPECT_EQ(scenes().m_lastStage, lastStage);

        const auto& shown = Director::getInstance()->getRunningScene()->getChildren();
        ASSERT_EQ(shown.size(), 1u);
        EXPECT_EQ(shown[0], scenes().m_curLayer.get());
        EXPECT_FALSE(before) << "The previous screen still exists.";
    }
    EXPECT_TRUE(scenes().m_rootScene);
}

TEST_F(SceneManagerTest, AnInvalidScreenNumberChangesNothing) {
    ASSERT_TRUE(open(Stage::Hub));
    Layer* hub = scenes().m_curLayer;
    data->isTestFight = true;  // a change of the screen would reset this
    int unknown = Stage::Login;
    while (isStage(unknown)) ++unknown;
    const int alreadyOpen = Stage::Hub;
    for (int screen : {-1, unknown, alreadyOpen}) {
        EXPECT_FALSE(open(screen)) << screen;
        EXPECT_EQ(scenes().m_curLayer.get(), hub);
        EXPECT_EQ(scenes().m_curStage, Stage::Hub);
        EXPECT_TRUE(data->isTestFight);
    }
}

TEST_F(SceneManagerTest, TheScreenBeforeTheLoadingScreenCannotOpenAgainAtOnce) {
    ASSERT_TRUE(open(Stage::Hub));
    data->isTestFight = true;
    ASSERT_TRUE(open(Stage::BattleLoading));
    EXPECT_FALSE(data->isTestFight);
    EXPECT_FALSE(open(Stage::Hub));
    ASSERT_TRUE(open(Stage::Tasks));
    EXPECT_TRUE(open(Stage::Hub));
}

TEST_F(SceneManagerTest, StaminaRefilledInTheHubIsAddedOnlyOnce) {
    constexpr int gap = 5 * 60;
    data->setServerNow(clock.now);
    data->staminaRecoverGapMin = 5;
    // Three points have become due: 601 seconds, 301 seconds and 1 second ago.
    data->nextRecoverStaminaTime = static_cast<int>(clock.now) - 2 * gap - 1;
    data->myMaster->stamina = 10;
    data->myMaster->maxStamina = 60;
    for (int screen : {Stage::Hub, Stage::BattleLoading, Stage::Tasks, Stage::Hub, Stage::Tasks})
        open(screen);
    EXPECT_EQ(data->myMaster->stamina, 10 + 3);
    EXPECT_EQ(data->nextRecoverStaminaTime, clock.now + gap - 1);
}

TEST_F(SceneManagerTest, AForcedLoginOverridesAnotherScreenChangeInTheSameFrame) {
    scenes().RunScece(Stage::Tasks);
    wait(0.02);
    scenes().RunScece(Stage::Hub);
    PlatformTools::getInstance()->compelToLoad();
    wait(0.1);
    EXPECT_EQ(scenes().m_curStage, Stage::Login2);
    EXPECT_FALSE(Director::getInstance()->getRunningScene()->getChildByTag(LayoutNode::reloginTag))
        << "The question whether to log in again is closed.";
}

}  // namespace
