// On every screen, the back key of a phone and the escape key ask whether to leave the game.
#include "ScreenFixture.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"

namespace {

class BackKeyTest : public ScreenTest {
protected:
    static void press(int key) {
        Input::key(key);
        letScreenChange();
    }
    // Returns how many message boxes ask whether to leave the game.
    static int exitPrompts() {
        int boxes = 0;
        for (Node* child : Director::getInstance()->getRunningScene()->getChildren())
            if (dynamic_cast<TIPLayer*>(child)) ++boxes;
        return boxes;
    }
};

TEST_F(BackKeyTest, TwoQuickPressesOpenOnlyOneExitPrompt) {
    for (int i = 0; i < 2; ++i) Input::key(KeyListener::backKey);
    letScreenChange();
    EXPECT_EQ(exitPrompts(), 1);
    EXPECT_TRUE(isShown("Do you want to leave the game?"));
    tapAndWait("Cancel");
    EXPECT_EQ(exitPrompts(), 0);
    press(KeyListener::backKey);
    EXPECT_EQ(exitPrompts(), 1);
}

TEST_F(BackKeyTest, TheEscapeKeyOpensAndClosesTheExitPrompt) {
    press(KeyListener::escapeKey);
    EXPECT_EQ(exitPrompts(), 1);
    press(KeyListener::escapeKey);
    EXPECT_EQ(exitPrompts(), 0);
    press(KeyListener::escapeKey);
    EXPECT_EQ(exitPrompts(), 1);
}

TEST_F(BackKeyTest, TheExitPromptCanOpenAgainOnTheNextScreen) {
    press(KeyListener::backKey);
    EXPECT_EQ(exitPrompts(), 1);
    // The screen changes while the prompt is open.
    auto* next = make<UIBaseLayer>();
    next->addKeyboard();
    auto* other = Scene::create();
    other->addChild(next);
    Director::getInstance()->replaceScene(other);
    playFrame();
    EXPECT_EQ(exitPrompts(), 0);
    press(KeyListener::backKey);
    EXPECT_EQ(exitPrompts(), 1);
}

}  // namespace
