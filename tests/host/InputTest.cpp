// Touches, mouse clicks and keys on their way from SDL through the window to the game. `play` runs its
// functions one after the other, a few frames apart.
#include <utility>

#include "WindowFixture.h"
#include "engine/scene/Touch.h"

using namespace engine;

namespace {

// Records touches and keys on the whole screen.
class InputTest : public WindowTest {
protected:
    InputTest() {
        auto* touches = TouchListener::create();
        touches->onTouchBegan = [this](Touch* touch, Event*) {
            events += "began ";
            position = touch->getLocation();
            return true;
        };
        touches->onTouchEnded = [this](Touch*, Event*) { events += "ended "; };
        touches->onTouchCancelled = [this](Touch*, Event*) { events += "cancelled "; };
        scene->addListener(touches);
        auto* keys = KeyListener::create();
        keys->onKeyReleased = [this](int key, Event*) {
            events += key == KeyListener::escapeKey ? "escape " : "another key ";
        };
        scene->addListener(keys);
    }

    // Presses or releases a mouse button in the middle of the upper left quarter of the window.
    static void pushMouse(Uint32 type, Uint8 button) {
        int width = 0, height = 0;
        SDL_GetWindowSize(SDL_GL_GetCurrentWindow(), &width, &height);
        SDL_Event event{};
        event.type = type;
        event.button.button = button;
        event.button.x = width / 4;
        event.button.y = height / 4;
        SDL_PushEvent(&event);
    }

    std::string events;
    Vec2 position;  // of the last touch
};

TEST_F(InputTest, LiftingTheFingerEndsATouch) {
    play({[] { push(SDL_FINGERDOWN); }, [] { push(SDL_FINGERUP); }});
    EXPECT_EQ(events, "began ended ");
}

TEST_F(InputTest, ATouchIsCancelledWhenTheUserPullsDownTheNotifications) {
    play({[] { push(SDL_FINGERDOWN); },
          [] {
              Window::loseTouches();
              push(SDL_FINGERUP);  // the phone still reports that the finger was lifted
          }});
    EXPECT_EQ(events, "began cancelled ");
}

TEST_F(InputTest, ATouchIsCancelledWhenAnotherAppComesToTheFront) {
    play({[] {
        push(SDL_FINGERDOWN);
        push(SDL_APP_WILLENTERBACKGROUND);
        push(SDL_FINGERUP);
        push(SDL_APP_DIDENTERFOREGROUND);
    }});
    EXPECT_EQ(events, "began cancelled ");
}

TEST_F(InputTest, OnlyTheLeftMouseButtonWorksLikeAFinger) {
    play({[] { pushMouse(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_RIGHT); },
          [] { pushMouse(SDL_MOUSEBUTTONUP, SDL_BUTTON_RIGHT); },
          [&] {
              EXPECT_EQ(events, "");
              pushMouse(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT);
          },
          [] { pushMouse(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT); }});
    EXPECT_EQ(events, "began ended ");
    const Size screen = Director::getInstance()->getVisibleSize();
    EXPECT_NEAR(position.x, screen.width / 4, 2);
    EXPECT_NEAR(position.y, screen.height * 3 / 4, 2) << "the game measures from the bottom";
}

TEST_F(InputTest, TheGameReceivesTheEscapeKey) {
    play({[] { pushKey(SDL_KEYUP, SDLK_ESCAPE); }});
    EXPECT_EQ(events, "escape ");
}

}  // namespace
