#include "UI/NoviceGuide/MaskLayer.h"

#include "CoreFight/Cards/CardBase.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "engine/scene/Director.h"
#include "engine/scene/Touch.h"
#include "screens/ScreenFixture.h"

namespace {

struct CountingGuide : FunctionGuide {
    void NewBieStepState(Ref*) override { ++steps; }
    int steps = 0;
};

// The guide's mask covers the screen and lets touches through a hole. The screen counts the touches that
// reach it.
class MaskTest : public ScreenTest {
protected:
    MaskTest() {
        swallowTouches(screen)->onTouchBegan = [this](Touch*, Event*) { return ++reached > 0; };
        mask->AttachMaskLayer(screen);
        guide->Init(screen);
        mask->setCanClick(true);
        mask->SetCurrentStep(-1);
        mask->SetTouchArea({}, {}, false);
    }
    ~MaskTest() override {
        mask->DetachMaskLayer();
        mask->forget(guide);
        SceneManager::getInctanse()->m_isNewBie = false;
    }

    MaskLayer* mask = MaskLayer::getInstance();
    RefPtr<CountingGuide> guide = autoreleased(new CountingGuide);
    int reached = 0;
};

TEST_F(MaskTest, TouchesReachTheScreenOnlyThroughTheHole) {
    const Vec2 hole{300, 300}, edge{350, 350}, beside{900, 300};
    struct Case {
        const char* what;
        Rect area;
        bool blocksOutside, canClick;
        Vec2 place;
        int reached, steps;
    };
    const Rect area{250, 250, 100, 100};
    const Case cases[] = {
        {"through the hole", area, false, true, hole, 1, 0},
        {"on its edge", area, true, true, edge, 1, 0},
        {"beside it, the guide continues", area, false, true, beside, 0, 1},
        {"beside it, nothing happens", area, true, true, beside, 0, 0},
        {"without a hole, the guide continues", {}, false, true, hole, 0, 1},
        {"while a speaker is introduced", area, true, false, beside, 1, 0},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        reached = guide->steps = 0;
        mask->setCanClick(one.canClick);
        mask->SetTouchArea({}, one.area, one.blocksOutside);
        tap(one.place);
        EXPECT_EQ(reached, one.reached);
        EXPECT_EQ(guide->steps, one.steps);
    }
}

TEST_F(MaskTest, InTutorialBattlesSeveralTapsEndOnlyOneStep) {
    SceneManager::getInctanse()->m_isNewBie = true;
    mask->SetTouchArea({}, {}, false);
    mask->guideStep = 4;
    for (int taps = 0; taps < 3; ++taps) tap(Vec2(100, 100));
    EXPECT_EQ(guide->steps, 1);
    mask->guideStep = 5;
    tap(Vec2(100, 100));
    EXPECT_EQ(guide->steps, 2);
}

TEST_F(MaskTest, ANewSpeakersFirstLineCannotBeSkipped) {
    auto* rowan = new CardBase;
    rowan->id = "1_card";
    rowan->name = "Rowan";
    rowan->picture = "1";
    data->allCardBase.push_back(rowan);
    mask->AttachDialogue();
    mask->SetDialogueContent("The gate holds.", "", "1_card");
    tap(Vec2(100, 100));
    EXPECT_EQ(guide->steps, 0);
    seconds(1.1);
    EXPECT_TRUE(shown("The gate holds."));
    tap(Vec2(100, 100));
    EXPECT_EQ(guide->steps, 1);
    mask->SetDialogueContent("It still does.", "", "1_card");
    EXPECT_TRUE(mask->canClick) << "The speaker has already been introduced.";
    mask->SetDialogueContent("", "", "");
    EXPECT_FALSE(shown("It still does."));
}

TEST_F(MaskTest, AGuidesTextSaysTheNameAndWhereToShowIt) {
    data->myMaster->name = "Ann";
    mask->SetDialogueContentForType("Well done, name!|2|");
    EXPECT_TRUE(shown("Well done, Ann!"));
    mask->SetDialogueContentForType("Over here.$$900,400");
    EXPECT_FALSE(shown("Well done, Ann!"));
    ASSERT_TRUE(shown("Over here."));
    EXPECT_EQ(shown("Panel_4")->getPosition(), Vec2(900, 400));
    mask->SetDialogueContentForType("||");
    EXPECT_FALSE(shown("Over here."));
}

TEST_F(MaskTest, AMaskDisappearsWithItsScreen) {
    mask->AttachMoveHand({100, 100}, {80, 0}, 0.5f);
    mask->AttachClickHand({300, 300});
    seconds(3);
    screen->removeFromParent();
    seconds(0.1);
    EXPECT_FALSE(mask->maskRoot);
    mask->DetachMoveHand();
    mask->SetDialogueContentNew("words", "1", "");
    mask->DetachMaskLayer();
}

}  // namespace
