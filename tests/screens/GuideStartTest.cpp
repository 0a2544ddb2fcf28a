// When the scene manager starts a guide to a new feature, and what it does at the end of a guide.
#include "SceneManagerFixture.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/NoviceGuideManager.h"

namespace {

// Serves as the expected result of a case and as the state set before each case, so a call that
// starts nothing leaves it in place. It must stay different from the `GuiderId` values in the
// table.
constexpr int noGuide = -1;

// The cases name their fields, so a field that is left out takes its default. `guide` has no
// default: a case without it would expect 0, not `noGuide`.
struct GuideCase {
    const char* rule;
    // The order counts: with "opencity" before "city" the world map starts `OpenCity`, and the
    // other way round it starts `City`. The list must not be empty, because the trace message
    // reads the first entry.
    std::vector<newBieMap> flags;  // the guides that the server has sent, and their values
    int screen;
    int armyMode = ArmyMode::Normal;  // for the team screen
    // Copied to `guideFlagName`. With "invade" here, the city war guide may go on from its own
    // screen to the team screen.
    const char* previousGuide = "";
    // Copied to `isFunctionGuide`. The guides to flags start even when this is false, which is why
    // their cases switch it off.
    bool areGuidesOn = true;
    int guide;  // the guide that starts, a `GuiderId`, or `noGuide`
};

// Cases with the same rule differ in as little as possible, so that they show where the rule
// changes: "challenge" with 5 starts nothing, with 6 it starts the guide. Keep such neighbours
// together when adding a case.
const GuideCase guideCases[] = {
    {.rule = "a guide starts on its screen",
     .flags = {{"cards", 1}},
     .screen = Stage::Handbook,
     .guide = GuiderId::HandBook},
    {.rule = "a guide does not start elsewhere",
     .flags = {{"cards", 1}},
     .screen = Stage::Tasks,
     .guide = noGuide},
    {.rule = "the value 0 means that the guide is over",
     .flags = {{"cards", 0}},
     .screen = Stage::Handbook,
     .guide = noGuide},
    {.rule = "guides can be switched off",
     .flags = {{"cards", 1}},
     .screen = Stage::Handbook,
     .areGuidesOn = false,
     .guide = noGuide},
    {.rule = "the guide to the challenge rooms waits for the value 6",
     .flags = {{"challenge", 5}},
     .screen = Stage::CityHub,
     .guide = noGuide},
    {.rule = "the guide to the challenge rooms waits for the value 6",
     .flags = {{"challenge", 6}},
     .screen = Stage::CityHub,
     .guide = GuiderId::Challenge},
    {.rule = "the guide to opening a city starts only on the world map",
     .flags = {{"opencity", 1}},
     .screen = Stage::Hub,
     .guide = noGuide},
    {.rule = "the first of two guides for a screen starts",
     .flags = {{"opencity", 1}, {"city", 1}},
     .screen = Stage::WorldMap,
     .guide = GuiderId::OpenCity},
    {.rule = "the first of two guides for a screen starts",
     .flags = {{"city", 1}, {"opencity", 1}},
     .screen = Stage::WorldMap,
     .guide = GuiderId::City},
    {.rule = "on the team screen, the guide must fit the game mode",
     .flags = {{"pvp", 1}},
     .screen = Stage::TeamFormation,
     .armyMode = ArmyMode::Ladder,
     .guide = GuiderId::Pvp},
    {.rule = "on the team screen, the guide must fit the game mode",
     .flags = {{"pvp", 1}},
     .screen = Stage::TeamFormation,
     .armyMode = ArmyMode::Arena,
     .guide = noGuide},
    {.rule = "the guide to the city war starts on its screen",
     .flags = {{"invade", 1}},
     .screen = Stage::CityWar,
     .guide = GuiderId::CityFight},
    {.rule = "the guide to the city war does not start on the team screen",
     .flags = {{"invade", 1}},
     .screen = Stage::TeamFormation,
     .guide = noGuide},
    {.rule = "the guide to the city war continues on the team screen",
     .flags = {{"invade", 1}},
     .screen = Stage::TeamFormation,
     .previousGuide = "invade",
     .guide = GuiderId::CityFight},
    {.rule = "the guide to the city war does not continue in another game mode",
     .flags = {{"invade", 1}},
     .screen = Stage::TeamFormation,
     .armyMode = ArmyMode::Arena,
     .previousGuide = "invade",
     .guide = noGuide},
    {.rule = "the guides to flags cannot be switched off",
     .flags = {{"team_index_normal", 1}},
     .screen = Stage::TeamFormation,
     .areGuidesOn = false,
     .guide = GuiderId::NormalFlag},
    {.rule = "the arena has its own guide to flags",
     .flags = {{"team_index_normal", 1}},
     .screen = Stage::TeamFormation,
     .armyMode = ArmyMode::Arena,
     .areGuidesOn = false,
     .guide = noGuide},
    {.rule = "the arena has its own guide to flags",
     .flags = {{"team_index_special", 1}},
     .screen = Stage::TeamFormation,
     .armyMode = ArmyMode::Arena,
     .areGuidesOn = false,
     .guide = GuiderId::ArenaFlag},
    {.rule = "the arena has its own guide to flags",
     .flags = {{"team_index_special", 1}},
     .screen = Stage::TeamFormation,
     .areGuidesOn = false,
     .guide = noGuide},
};

using GuideStartTest = SceneManagerTest;

// Checks the return value and the state, because `isGuideThis` does two things: it says whether a
// guide belongs to the screen, and it records that guide in `currentState`.
TEST_F(GuideStartTest, TheScreenAndTheFlagsDecideWhichGuideStarts) {
    auto* guides = NoviceGuideManager::getInstance();
    for (const GuideCase& test : guideCases) {
        // The same two expectations run for the whole table, so a failure message needs the rule,
        // the first flag and the screen to point to its case.
        SCOPED_TRACE(testing::Message() << test.rule << ": " << test.flags[0].name << " at " << test.screen);
        // Each input is written again for each case, even if it has its default value. The data
        // and the manager outlive a pass of the loop, so a skipped input would keep the value of
        // the case before.
        data->guideFlags = test.flags;
        data->isFunctionGuide = test.areGuidesOn;
        data->guideFlagName = test.previousGuide;
        scenes().m_armyMode = test.armyMode;
        // Without this reset, a case that expects `noGuide` would still find the guide that an
        // earlier case has started.
        guides->currentState = static_cast<enum_Guider_State>(noGuide);
        EXPECT_EQ(scenes().isGuideThis(test.screen), test.guide != noGuide);
        EXPECT_EQ(guides->currentState, test.guide);
    }
}

// A guide is in its fourth step. The server has also sent another guide.
class GuideEndTest : public SceneManagerTest {
protected:
    // Runs after `isDeleted` has been set to false, so the guide can take a reference to it here.
    GuideEndTest() {
        scenes().m_guider = new Guide(isDeleted);
        data->isFunctionGuide = true;
        // Two flags, so that the tests can tell whether ending "cards", the running guide, leaves
        // "task" alone.
        data->guideFlags = {{"cards", 1}, {"task", 1}};
        data->guideFlagName = "cards";
        // Any step except 0 would do: the end of the guide must set it back to 0, and that has to
        // be visible.
        MaskLayer::getInstance()->guideStep = 4;
        // The network manager is shared, so a path left by an earlier request could otherwise pass
        // for the request that the test expects.
        NetworkManager::getInstance()->urlPath.clear();
    }

    // Holds only the latest path. Read it after the call that should send the request.
    static const std::string& lastRequest() { return NetworkManager::getInstance()->urlPath; }

    // Set by the guide's destructor. The guide must therefore be deleted while the fixture still
    // exists, and the tests below all end with that deletion.
    bool isDeleted = false;

private:
    struct Guide : FunctionGuide {
        explicit Guide(bool& isDeleted) : isDeleted(isDeleted) {}
        ~Guide() override { isDeleted = true; }
        bool& isDeleted;
    };
};

// The work is split in two: `endThisNewBieGuide` only starts the end, and the guide is still alive
// when it returns. One frame later the guide is gone and the manager's pointer is null.
TEST_F(GuideEndTest, AFinishedGuideIsReportedAndDeleted) {
    scenes().endThisNewBieGuide();
    EXPECT_FALSE(isDeleted) << "A guide may end in its own function, so it is deleted later.";
    playFrame();
    EXPECT_TRUE(isDeleted);
    EXPECT_EQ(scenes().m_guider, nullptr);
    EXPECT_FALSE(data->isFunctionGuide);
    EXPECT_EQ(data->valueOfNewBieType("cards"), 0);
    EXPECT_EQ(data->valueOfNewBieType("task"), 1) << "The other guide has not been shown yet.";
    EXPECT_EQ(MaskLayer::getInstance()->guideStep, 0);
    EXPECT_EQ(lastRequest(), "api/charactor/turn_guide_flags");
}

// While `guideEndBlocked` is set, the call has no effect on the guide, even after a frame. The
// second half repeats the same call without the block, which shows that the guide can still be
// ended afterwards.
TEST_F(GuideEndTest, LeavingTheScreenDoesNotEndAGuideAtItsLastStep) {
    data->guideEndBlocked = true;  // set at the last step
    scenes().endThisNewBieGuide();
    playFrame();
    EXPECT_NE(scenes().m_guider, nullptr);
    EXPECT_FALSE(isDeleted);
    data->guideEndBlocked = false;
    scenes().endThisNewBieGuide();
    playFrame();
    EXPECT_TRUE(isDeleted);
}

// A tutorial battle ends through `DetachUI`, and it reports its progress with another request than
// the guides to features: the step goes from 2 to 3 and is sent as the new step.
TEST_F(GuideEndTest, FinishingATutorialBattleUnlocksTheNextOne) {
    scenes().m_newBieStep = 2;
    scenes().DetachUI(nullptr);  // called when a tutorial battle is over
    playFrame();
    EXPECT_TRUE(isDeleted);
    EXPECT_EQ(scenes().m_newBieStep, 3);
    EXPECT_EQ(lastRequest(), "api/charactor/set_newbie_step");
}

}  // namespace
