#include "SceneManager.h"

#include "NetWork/NetworkManager.h"
#include "Platform/LayoutNode.h"
#include "Platform/PlatformTools.h"
#include "ScreenFixture.h"
#include "Stages.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/NoviceGuideManager.h"
#include "engine/base/Errand.h"
#include "engine/scene/Director.h"
#include "engine/scene/Physics.h"
#include "engine/scene/Scene.h"

namespace {

class SceneManagerTest : public ScreenTest {
protected:
    SceneManagerTest() {
        Director::getInstance()->reset();
        SceneManager::ReleaseSceneManager();
    }
    ~SceneManagerTest() override {
        while (Errand::underWay() > 0) Director::getInstance()->step(0);  // waits for the updater's thread
        NetworkManager::getInstance()->forgetRequests();
        SceneManager::ReleaseSceneManager();
    }

    static bool run(int stage) {
        bool changed = SceneManager::getInctanse()->RunScece(static_cast<enum_LyaerStage>(stage));
        Director::getInstance()->step(0);
        return changed;
    }
    static Scene* shown() { return Director::getInstance()->getRunningScene(); }
    static SceneManager& scenes() { return *SceneManager::getInctanse(); }
};

TEST_F(SceneManagerTest, EveryNumberOpensItsScreen) {
    // Stories without any text would open the next screen at once.
    data->conversationConfig = R"({"0":{"0":{"after":[["1","","Good evening."]]}}})";
    data->challationConfig = R"({"0":{"1":{"1":{"after":[["1","","Good evening."]]}}}})";
    auto* city = new CurentCityData;
    city->cityId = "0";
    data->allCityData.pushBack(city);
    city->release();
    data->cityWarInfo = std::make_unique<CityWarAttribute>();
    for (int stage = Stage::Login; isStage(stage); ++stage) {
        if (stage == Stage::Battle) continue;
        SCOPED_TRACE(stage);
        data->challengeFloor = data->challengeRoom = "1";
        WeakPtr<Layer> before = scenes().m_curLayer;
        ASSERT_TRUE(run(stage));
        int expected = stage == Stage::Start ? int{Stage::Updater} : stage;
        EXPECT_EQ(scenes().m_curStage, expected);
        EXPECT_EQ(scenes().m_lastStage, stage == Stage::BattleLoading ? int{Stage::RoleCreation} : expected);
        ASSERT_EQ(shown()->getChildren().size(), 1u);
        EXPECT_EQ(shown()->getChildren()[0], scenes().m_curLayer.get());
        EXPECT_EQ(shown()->getPhysicsWorld(), nullptr);
        EXPECT_EQ(before.get(), nullptr) << "The previous screen still exists.";
    }
    EXPECT_NE(scenes().m_rootScene.get(), nullptr);
}

TEST_F(SceneManagerTest, AnInvalidNumberChangesNothing) {
    ASSERT_TRUE(run(Stage::Hub));
    Layer* hub = scenes().m_curLayer;
    data->isTestFight = true;
    int unknown = Stage::Login;
    while (isStage(unknown)) ++unknown;
    for (int stage : {-1, unknown, int{Stage::Hub}}) {
        EXPECT_FALSE(run(stage)) << stage;
        EXPECT_EQ(scenes().m_curLayer.get(), hub);
        EXPECT_EQ(scenes().m_curStage, Stage::Hub);
        EXPECT_TRUE(data->isTestFight);
    }
    // The loading screen is not remembered as the last screen, so the hub still counts as open.
    ASSERT_TRUE(run(Stage::BattleLoading));
    EXPECT_FALSE(data->isTestFight);
    EXPECT_FALSE(run(Stage::Hub));
    ASSERT_TRUE(run(Stage::Tasks));
    EXPECT_TRUE(run(Stage::Hub));
}

TEST_F(SceneManagerTest, StaminaRefilledInTheHubIsAddedOnlyOnce) {
    data->setServerNow(clock.now);
    data->staminaRecoverGapMin = 5;
    data->nextRecoverStaminaTime = static_cast<int>(clock.now) - 601;
    data->myMaster->stamina = 10;
    data->myMaster->maxStamina = 60;
    for (int stage : {Stage::Hub, Stage::BattleLoading, Stage::Tasks, Stage::Hub, Stage::Tasks}) run(stage);
    EXPECT_EQ(data->myMaster->stamina, 13);
    EXPECT_EQ(data->nextRecoverStaminaTime, clock.now + 299);
}

TEST_F(SceneManagerTest, AForcedLoginReplacesAnotherScreenOfTheSameFrame) {
    scenes().RunScece(Stage::Tasks);
    seconds(0.02);
    scenes().RunScece(Stage::Hub);
    PlatformTools::getInstance()->compelToLoad();
    seconds(0.1);
    EXPECT_EQ(scenes().m_curStage, Stage::Login2);
    EXPECT_FALSE(Director::getInstance()->getRunningScene()->getChildByTag(LayoutNode::reloginTag));
}

TEST_F(SceneManagerTest, AGuideStartsOnlyOnItsScreen) {
    constexpr int none = -1;
    struct Case {
        std::vector<newBieMap> flags;
        int stage, armyMode;
        const char* previousGuide;
        int guider;
        bool areGuidesOn = true;
    };
    const Case cases[] = {
        {{{"cards", 1}}, Stage::Handbook, 0, "", GuiderId::HandBook},
        {{{"cards", 1}}, Stage::Handbook, 0, "", none, false},
        {{{"cards", 0}}, Stage::Handbook, 0, "", none},
        {{{"cards", 1}}, Stage::Tasks, 0, "", none},
        {{{"challenge", 5}}, Stage::CityHub, 0, "", none},
        {{{"challenge", 6}}, Stage::CityHub, 0, "", GuiderId::Challenge},
        {{{"opencity", 1}}, Stage::Hub, 0, "", none},
        {{{"opencity", 1}, {"city", 1}}, Stage::WorldMap, 0, "", GuiderId::OpenCity},
        {{{"city", 1}, {"opencity", 1}}, Stage::WorldMap, 0, "", GuiderId::City},
        {{{"pvp", 1}}, Stage::TeamFormation, ArmyMode::Ladder, "", GuiderId::Pvp},
        {{{"pvp", 1}}, Stage::TeamFormation, ArmyMode::Arena, "", none},
        {{{"invade", 1}}, Stage::CityWar, 0, "", GuiderId::CityFight},
        {{{"invade", 1}}, Stage::TeamFormation, 0, "", none},
        {{{"invade", 1}}, Stage::TeamFormation, 0, "invade", GuiderId::CityFight},
        {{{"invade", 1}}, Stage::TeamFormation, ArmyMode::Arena, "invade", none},
        {{{"team_index_normal", 1}}, Stage::TeamFormation, 0, "", GuiderId::NormalFlag, false},
        {{{"team_index_normal", 1}}, Stage::TeamFormation, ArmyMode::Arena, "", none, false},
        {{{"team_index_special", 1}}, Stage::TeamFormation, ArmyMode::Arena, "", GuiderId::ArenaFlag, false},
        {{{"team_index_special", 1}}, Stage::TeamFormation, 0, "", none, false},
    };
    auto* guides = NoviceGuideManager::getInstance();
    for (const Case& one : cases) {
        SCOPED_TRACE(testing::Message() << one.flags[0].name << " at " << one.stage << ", " << one.armyMode);
        data->guideFlags = one.flags;
        data->isFunctionGuide = one.areGuidesOn;
        data->guideFlagName = one.previousGuide;
        scenes().m_armyMode = one.armyMode;
        guides->currentState = static_cast<enum_Guider_State>(none);
        EXPECT_EQ(scenes().isGuideThis(one.stage), one.guider != none);
        EXPECT_EQ(guides->currentState, one.guider);
    }
}

TEST_F(SceneManagerTest, AFinishedGuideIsReportedAndDeleted) {
    struct Guide : FunctionGuide {
        explicit Guide(int& deleted) : deleted(deleted) {}
        ~Guide() override { ++deleted; }
        int& deleted;
    };
    int deleted = 0;
    auto begin = [&] {
        scenes().m_guider = new Guide(deleted);
        data->isFunctionGuide = true;
        data->guideFlags = {{"cards", 1}, {"task", 1}};
        data->guideFlagName = "cards";
        MaskLayer::getInstance()->guideStep = 4;
        NetworkManager::getInstance()->urlPath.clear();
    };
    begin();
    data->guideEndBlocked = true;
    scenes().endThisNewBieGuide();
    EXPECT_NE(scenes().m_guider, nullptr);

    data->guideEndBlocked = false;
    scenes().endThisNewBieGuide();
    EXPECT_EQ(deleted, 0) << "A guide may end in its own function, so it is deleted later.";
    seconds(0.02);
    EXPECT_EQ(deleted, 1);
    EXPECT_EQ(scenes().m_guider, nullptr);
    EXPECT_FALSE(data->isFunctionGuide);
    EXPECT_EQ(data->valueOfNewBieType("cards"), 0);
    EXPECT_EQ(data->valueOfNewBieType("task"), 1);
    EXPECT_EQ(MaskLayer::getInstance()->guideStep, 0);
    EXPECT_EQ(NetworkManager::getInstance()->urlPath, "api/charactor/turn_guide_flags");

    // After a tutorial battle, the next one follows.
    begin();
    scenes().m_newBieStep = 2;
    scenes().DetachUI(nullptr);
    seconds(0.02);
    EXPECT_EQ(deleted, 2);
    EXPECT_EQ(scenes().m_newBieStep, 3);
    EXPECT_EQ(NetworkManager::getInstance()->urlPath, "api/charactor/set_newbie_step");
}

}  // namespace
