// How the scene manager changes from one screen to another. `m_curStage` is the open screen. `m_lastStage` is
// the last screen that was not the loading screen of a battle.
#include <functional>

#include "LayoutNames.h"
#include "Platform/LayoutNode.h"
#include "Platform/PlatformTools.h"
#include "SceneManagerFixture.h"
#include "Stages.h"

namespace {

// Opens all screens, one after the other. The game has the data that each of them needs.
class AllScreensTest : public SceneManagerTest {
protected:
    AllScreensTest() {
        // Without a text, the story screens would open the next screen at once.
        data->conversationConfig = R"({"0":{"0":{"after":[["1","","Good evening."]]}}})";
        data->challationConfig = R"({"0":{"1":{"1":{"after":[["1","","Good evening."]]}}}})";
        const RefPtr<CurentCityData> city = owned(new CurentCityData);
        city->cityId = "0";
        data->allCityData.pushBack(city);
        data->cityWarInfo = std::make_unique<CityWarAttribute>();
    }

    void forEachScreen(const std::function<void(int screen)>& openAndCheck) {
        for (int screen = Stage::Login; isStage(screen); ++screen) {
            if (screen == Stage::Battle) continue;  // needs an opponent
            SCOPED_TRACE(screen);
            data->challengeFloor = data->challengeRoom = "1";  // some screens reset them
            openAndCheck(screen);
        }
    }
};

TEST_F(AllScreensTest, EveryScreenNumberOpensItsScreen) {
    forEachScreen([](int screen) {
        ASSERT_TRUE(open(screen));
        const bool opensUpdater = screen == Stage::Start;
        EXPECT_EQ(scenes().m_curStage, opensUpdater ? int{Stage::Updater} : screen);
        const auto& shown = Director::getInstance()->getRunningScene()->getChildren();
        ASSERT_EQ(shown.size(), 1u);
        EXPECT_EQ(shown[0], scenes().m_curLayer.get());
        EXPECT_FALSE(Director::getInstance()->getRunningScene()->getPhysicsWorld())
            << "Only battles need one.";
    });
    EXPECT_TRUE(scenes().m_rootScene);
}

TEST_F(AllScreensTest, OpeningAScreenDeletesThePreviousOne) {
    forEachScreen([](int screen) {
        const WeakPtr<Layer> previous = scenes().m_curLayer;
        open(screen);
        EXPECT_FALSE(previous) << "The previous screen still exists.";
    });
}

TEST_F(AllScreensTest, TheLoadingScreenIsNeverStoredAsThePreviousScreen) {
    int lastScreen = scenes().m_lastStage;
    forEachScreen([&lastScreen](int screen) {
        open(screen);
        if (screen != Stage::BattleLoading) lastScreen = scenes().m_curStage;
        EXPECT_EQ(scenes().m_lastStage, lastScreen);
    });
}

TEST_F(SceneManagerTest, ARefusedScreenNumberChangesNothing) {
    ASSERT_TRUE(open(Stage::Hub));
    Layer* hub = scenes().m_curLayer;
    data->isTestFight = true;  // a change of the screen would reset this
    int unknown = Stage::Login;
    while (isStage(unknown)) ++unknown;
    const int alreadyOpen = Stage::Hub;
    for (int screen : {-1, unknown, alreadyOpen}) {
        SCOPED_TRACE(screen);
        EXPECT_FALSE(open(screen));
        EXPECT_EQ(scenes().m_curLayer.get(), hub);
        EXPECT_EQ(scenes().m_curStage, Stage::Hub);
        EXPECT_TRUE(data->isTestFight);
    }
}

// The way from a city to the world map, whose layout is missing at first.
TEST_F(SceneManagerTest, TheOldScreenCanBeUsedIfTheNextOneCannotBeBuilt) {
    const RefPtr<CurentCityData> city = owned(new CurentCityData);
    city->cityId = data->currentCityId = "0";
    data->allCityData.pushBack(city);
    ASSERT_TRUE(open(Stage::CityHub));
    letPanelsSlideIn();
    data->fightType = FightType::CityWar;  // a change of the screen would reset both
    scenes().m_armyMode = ArmyMode::Arena;

    const std::vector<std::string> intactFiles = Files::getSearchPaths();
    Files::setSearchPaths({});
    tap(barBackButton);
    letScreenChange();
    Files::setSearchPaths(intactFiles);
    Faults::clear();
    EXPECT_EQ(scenes().m_curStage, Stage::CityHub);
    EXPECT_EQ(data->fightType, FightType::CityWar);
    EXPECT_EQ(scenes().m_armyMode, ArmyMode::Arena);

    tap(barBackButton);
    awaitStage(Stage::WorldMap);
}

TEST_F(SceneManagerTest, OpeningAnotherScreenEndsTheTestFight) {
    data->isTestFight = true;
    ASSERT_TRUE(open(Stage::BattleLoading));
    EXPECT_FALSE(data->isTestFight);
}

TEST_F(SceneManagerTest, TheHubCannotReopenUntilTheLoadingScreenHasBeenReplaced) {
    ASSERT_TRUE(open(Stage::Hub));
    ASSERT_TRUE(open(Stage::BattleLoading));
    EXPECT_FALSE(open(Stage::Hub));
    ASSERT_TRUE(open(Stage::Tasks));
    EXPECT_TRUE(open(Stage::Hub));
}

TEST_F(SceneManagerTest, RegainedStaminaIsAddedOnlyOnce) {
    constexpr int minutesPerPoint = 5, secondsPerPoint = 60 * minutesPerPoint;
    constexpr int secondsSinceLastPoint = 1, points = 3;
    data->setServerNow(clock.now);
    data->staminaRecoverGapMin = minutesPerPoint;
    // Three points are due, the last one since a second ago. This is the time of the first one.
    data->nextRecoverStaminaTime =
        static_cast<int>(clock.now) - secondsSinceLastPoint - (points - 1) * secondsPerPoint;
    data->myMaster->stamina = 10;
    data->myMaster->maxStamina = 60;
    // Every new screen adds the stamina points that are due.
    for (int screen : {Stage::Hub, Stage::BattleLoading, Stage::Tasks, Stage::Hub, Stage::Tasks})
        ASSERT_TRUE(open(screen));
    EXPECT_EQ(data->myMaster->stamina, 10 + points);
    EXPECT_EQ(data->nextRecoverStaminaTime, clock.now - secondsSinceLastPoint + secondsPerPoint);
}

TEST_F(SceneManagerTest, AForcedLoginOverridesAnotherScreenChangeInTheSameFrame) {
    ASSERT_TRUE(open(Stage::Tasks));
    scenes().RunScece(Stage::Hub);
    PlatformTools::getInstance()->compelToLoad();
    letScreenChange();
    EXPECT_EQ(scenes().m_curStage, Stage::Login2);
    EXPECT_FALSE(Director::getInstance()->getRunningScene()->getChildByTag(LayoutNode::reloginTag))
        << "The question whether to log in again is still open.";
}

}  // namespace
