// While a guide explains something, a mask covers the screen. It darkens everything except for a hole,
// decides which touches reach the screen, and shows the guide's texts. In some steps, a tap outside the hole
// continues the guide.
#include "UI/NoviceGuide/MaskLayer.h"

#include "CoreFight/Cards/CardBase.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "engine/scene/Touch.h"
#include "screens/ScreenFixture.h"

namespace {

struct CountingGuide : FunctionGuide {
    void NewBieStepState(Ref*) override { ++steps; }
    int steps = 0;
};

class MaskTest : public ScreenTest {
protected:
    MaskTest() {
        swallowTouches(screen)->onTouchBegan = [this](Touch*, Event*) {
            ++touchesOnScreen;
            return true;
        };
        mask->AttachMaskLayer(screen);
        guide->Init(screen);
        mask->setCanClick(true);
        constexpr int noStep = -1;
        mask->SetCurrentStep(noStep);
        cutHole({});
    }
    ~MaskTest() override {
        mask->DetachMaskLayer();
        mask->forget(guide);
        SceneManager::getInctanse()->m_isNewBie = false;
    }

    enum class TapOutside { ContinuesTheGuide, DoesNothing };
    void cutHole(Rect area, TapOutside effect = TapOutside::ContinuesTheGuide) {
        const Vec2 noShapes;  // the position of the bright shapes, which these tests do not use
        mask->SetTouchArea(noShapes, area, effect == TapOutside::DoesNothing);
    }

    MaskLayer* mask = MaskLayer::getInstance();
    RefPtr<CountingGuide> guide = autoreleased(new CountingGuide);
    int touchesOnScreen = 0;
};

const Rect hole{250, 250, 100, 100};
const Vec2 inHole{300, 300}, onItsEdge{350, 350}, besideIt{900, 300};

TEST_F(MaskTest, ATapInTheHoleReachesTheScreen) {
    cutHole(hole);
    tap(inHole);
    EXPECT_EQ(touchesOnScreen, 1);
    cutHole(hole, TapOutside::DoesNothing);
    tap(onItsEdge);
    EXPECT_EQ(touchesOnScreen, 2);
    EXPECT_EQ(guide->steps, 0);
}

TEST_F(MaskTest, ATapBesideTheHoleContinuesTheGuideIfTheStepAllowsIt) {
    cutHole(hole, TapOutside::DoesNothing);
    tap(besideIt);
    EXPECT_EQ(guide->steps, 0);
    cutHole(hole, TapOutside::ContinuesTheGuide);
    tap(besideIt);
    EXPECT_EQ(guide->steps, 1);
    cutHole({});
    tap(inHole);
    EXPECT_EQ(guide->steps, 2) << "Without a hole, this is true for the whole screen.";
    EXPECT_EQ(touchesOnScreen, 0);
}

// The guide switches the mask off while it introduces a new speaker.
TEST_F(MaskTest, AMaskThatCannotBeTappedLetsAllTouchesThrough) {
    mask->setCanClick(false);
    cutHole(hole, TapOutside::DoesNothing);
    tap(besideIt);
    EXPECT_EQ(touchesOnScreen, 1);
    EXPECT_EQ(guide->steps, 0);
}

TEST_F(MaskTest, SeveralTapsEndOnlyOneStepOfATutorialBattle) {
    SceneManager::getInctanse()->m_isNewBie = true;
    constexpr int someStep = 4, nextStep = 5;
    mask->guideStep = someStep;
    for (int taps = 0; taps < 3; ++taps) tap(besideIt);
    EXPECT_EQ(guide->steps, 1);
    mask->guideStep = nextStep;
    tap(besideIt);
    EXPECT_EQ(guide->steps, 2);
}

TEST_F(MaskTest, OnlyTheFirstLineOfASpeakerIgnoresEarlyTaps) {
    auto* rowan = new CardBase;
    rowan->id = "1_card";
    rowan->name = "Rowan";
    rowan->picture = "1";
    data->allCardBase.push_back(rowan);
    mask->AttachDialogue();
    mask->SetDialogueContent("The gate holds.", "", "1_card");
    tap(besideIt);
    EXPECT_EQ(guide->steps, 0);
    ASSERT_TRUE(playUntil([this] { return mask->canClick; }));
    EXPECT_TRUE(isShown("The gate holds."));
    tap(besideIt);
    EXPECT_EQ(guide->steps, 1);
    mask->SetDialogueContent("It still does.", "", "1_card");
    EXPECT_TRUE(mask->canClick) << "The speaker has already been introduced.";
    mask->SetDialogueContent("", "", "");  // closes the box
    EXPECT_FALSE(isShown("It still does."));
}

// The texts are "TEXT|SPEAKER ON THE LEFT|SPEAKER ON THE RIGHT" for a box, or "TEXT$POSITION ON THE
// LEFT$POSITION ON THE RIGHT" for a speech bubble.
TEST_F(MaskTest, GuideTextIsShownInABoxOrASpeechBubble) {
    const char* speechBubble = "Panel_4";
    data->myMaster->name = "Ann";
    mask->SetDialogueContentForType("Well done, name!|2|");
    EXPECT_TRUE(isShown("Well done, Ann!")) << "The text contains the player's name.";
    mask->SetDialogueContentForType("Over here.$$900,400");
    EXPECT_FALSE(isShown("Well done, Ann!"));
    ASSERT_TRUE(isShown("Over here."));
    EXPECT_EQ(shown(speechBubble)->getPosition(), Vec2(900, 400));
    mask->SetDialogueContentForType("||");  // no text
    EXPECT_FALSE(isShown("Over here."));
}

TEST_F(MaskTest, TheNextMaskHasTheSameHolesUnlessTheGuideClearsThem) {
    const RefPtr<Node> shape = Node::create();
    mask->highlights.pushBack(shape);
    cutHole({});
    mask->DetachMaskLayer();
    playFrame();  // deletes the old mask
    ASSERT_FALSE(shape->getParent());
    mask->AttachMaskLayer(screen);
    cutHole({});
    EXPECT_EQ(shape->getParent(), mask->stencil.get());
    mask->highlights.clear();
    cutHole({});
    EXPECT_FALSE(shape->getParent());
}

TEST_F(MaskTest, AMaskDisappearsWithItsScreen) {
    const Vec2 start(100, 100), distance(80, 0);
    constexpr float moveSeconds = 0.5f;
    mask->AttachMoveHand(start, distance, moveSeconds);
    mask->AttachClickHand({300, 300});
    play(6 * moveSeconds);  // long enough for the hands to repeat their movements
    screen->removeFromParent();
    playFrame();
    EXPECT_FALSE(mask->maskRoot);
    // A running guide may still call these functions after its screen has closed.
    mask->DetachMoveHand();
    mask->SetDialogueContentNew("words", "1", "");
    mask->DetachMaskLayer();
}

}  // namespace
