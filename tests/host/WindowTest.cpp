#include "ProjectFile.h"
#include "host/Window.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <fstream>
#include <functional>
#include <iterator>
#include <thread>
#include <utility>
#include <vector>

#include "engine/draw/Label.h"
#include "engine/io/Files.h"
#include "engine/render/Offscreen.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Application.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "engine/scene/View.h"
#include "engine/ui/EditBox.h"

using namespace engine;

namespace {

struct Sleeper : Application {
    void initGLContextAttrs() override {}
    bool applicationDidFinishLaunching() override { return true; }
    void applicationDidEnterBackground() override { said += "sleeps "; }
    void applicationWillEnterForeground() override {
        said += "wakes ";
        wasHeld = !SDL_IsScreenSaverEnabled();
    }
    std::string said;
    bool wasHeld = false;  // the screen, while it slept
};

struct Clock : Node {
    std::function<void()> step;
    void update(float) override { step(); }
};

// A window that nobody sees, with a picture, words and a text field; each frame does the test's next step.
class WindowTest : public testing::Test {
protected:
    WindowTest() {
        // The graphics driver forgets memory when it goes: one context keeps it.
        static const auto* driver = Offscreen::create(8, 8).release();
        EXPECT_TRUE(driver);
        Files::setResourceRoots({projectFile("build/pack/packaged")});
        window = std::make_unique<Window>("test");
        scene = Scene::create();
        auto* label = Label::create("Words", "title.ttf", 80);
        label->setPosition(600, 300);
        scene->addChild(label);
        box = EditBox::create({400, 60});
        box->setPosition(400, 500);
        scene->addChild(box);
        Director::getInstance()->runScene(scene);
    }
    ~WindowTest() override {
        Director::getInstance()->reset();
        window = nullptr;
        Files::setResourceRoots({});
        std::remove(file.c_str());
    }

    void play(std::vector<std::function<void()>> steps) {
        size_t next = 0;
        auto* clock = new Clock;
        clock->step = [&] { next < steps.size() ? steps[next++]() : Director::getInstance()->end(); };
        scene->addChild(clock);
        clock->release();
        clock->scheduleUpdate();
        window->run();
        EXPECT_EQ(next, steps.size());
    }

    std::string picture() const {
        EXPECT_TRUE(Director::getInstance()->getRenderer()->savePicture(file));
        std::ifstream stream(file, std::ios::binary);
        return {std::istreambuf_iterator<char>(stream), {}};
    }

    static void push(Uint32 type) {
        SDL_Event event{};
        event.type = type;
        SDL_PushEvent(&event);
    }

    Sleeper game;
    std::string file = "/tmp/pelmix-window-" + std::to_string(getpid()) + ".png";
    std::unique_ptr<Window> window;
    Scene* scene = nullptr;
    EditBox* box = nullptr;
};

// As a phone does it while another app is in front.
TEST_F(WindowTest, ATakenPictureIsMadeAgain) {
    std::string before;
    play({[] {}, [&] { before = picture(); },
          [] {
              SDL_Window* shown = SDL_GL_GetCurrentWindow();
              SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
              SDL_GL_CreateContext(shown);
              push(SDL_RENDER_DEVICE_RESET);
          },
          [] {}, [&] { EXPECT_TRUE(picture() == before); }, [] { push(SDL_APP_LOWMEMORY); }, [] {},
          [&] { EXPECT_TRUE(picture() == before); },
          [] {
              push(SDL_APP_WILLENTERBACKGROUND);
              push(SDL_APP_DIDENTERFOREGROUND);
          },
          [] {}});
    EXPECT_EQ(game.said, "sleeps wakes ");
}

TEST_F(WindowTest, TheScreenMayGoDarkWhileTheGameIsPutAway) {
    std::thread back;
    play({[] { EXPECT_FALSE(SDL_IsScreenSaverEnabled()); },
          [&] {
              push(SDL_APP_WILLENTERBACKGROUND);
              back = std::thread([] {
                  for (int i = 0; i < 1000 && !SDL_IsScreenSaverEnabled(); ++i)
                      std::this_thread::sleep_for(std::chrono::milliseconds(10));
                  push(SDL_APP_DIDENTERFOREGROUND);
              });
          },
          [] {}, [] { EXPECT_FALSE(SDL_IsScreenSaverEnabled()) << "he is back"; }});
    back.join();
    EXPECT_FALSE(game.wasHeld);
}

// A lifted finger presses what lies under it. The phone tells of one also when it takes the finger away
// itself.
TEST_F(WindowTest, AFingerThatThePhoneTakesAwayPressesNothing) {
    std::string said;
    auto* listener = TouchListener::create();
    listener->onTouchBegan = [&](Touch*, Event*) {
        said += "touched ";
        return true;
    };
    listener->onTouchEnded = [&](Touch*, Event*) { said += "pressed "; };
    listener->onTouchCancelled = [&](Touch*, Event*) { said += "let go "; };
    scene->addListener(listener);
    const auto next = [] {};
    play({[] { push(SDL_FINGERDOWN); }, next, [] { push(SDL_FINGERUP); }, next, next,
          [&] { EXPECT_EQ(std::exchange(said, ""), "touched pressed "); },
          // A notification is pulled down.
          [] { push(SDL_FINGERDOWN); }, next,
          [] {
              Window::loseTouches();
              push(SDL_FINGERUP);
          },
          next, next, [&] { EXPECT_EQ(std::exchange(said, ""), "touched let go "); },
          // Another app comes to the front.
          [] {
              push(SDL_FINGERDOWN);
              push(SDL_APP_WILLENTERBACKGROUND);
              push(SDL_FINGERUP);
              push(SDL_APP_DIDENTERFOREGROUND);
          },
          next, next, [&] { EXPECT_EQ(said, "touched let go "); }});
}

TEST_F(WindowTest, LettersUnderWayAreSeenButNotTakenYet) {
    auto type = [&](Uint32 kind, const char* letters) {
        SDL_Event event{};
        event.type = kind;
        if (kind == SDL_TEXTEDITING_EXT)
            event.editExt.text = SDL_strdup(letters);
        else
            std::snprintf(kind == SDL_TEXTINPUT ? event.text.text : event.edit.text, 32, "%s", letters);
        window->handle(event);  // not every system takes letters into its queue
    };
    std::string before;
    play({[&] { box->openKeyboard(); }, [] {}, [&] { before = picture(); },
          [&] { type(SDL_TEXTEDITING, "ni"); }, [] {}, [] {},
          [&] {
              EXPECT_TRUE(picture() != before);
              EXPECT_EQ(box->getText(), "");
              type(SDL_TEXTEDITING, "");
              type(SDL_TEXTINPUT, "你");
          },
          [] {}, [&] { EXPECT_EQ(box->getText(), "你"); },
          // A phone gives newer characters in halves, and may part them.
          [&] {
              type(SDL_TEXTINPUT, "a\xed\xa0\xbd");
              type(SDL_TEXTINPUT, "\xed\xb8\x80");
          },
          [] {}, [&] { EXPECT_EQ(box->getText(), "你a😀"); },
          // Who taps elsewhere has written what he sees.
          [&] { type(SDL_TEXTEDITING_EXT, "わたしのなまえはなかの"); },
          [] { Input::touch(0, TouchPhase::Began, {900, 100}); }, [] {},
          [&] {
              EXPECT_FALSE(box->isOpen());
              EXPECT_EQ(box->getText(), "你a😀わたしのなまえはなかの");
              box->openKeyboard();
          },
          // So has who puts the keyboard away.
          [&] { type(SDL_TEXTEDITING, "녕"); }, [] { SDL_StopTextInput(); }, [] {}, [] {},
          [&] {
              EXPECT_FALSE(box->isOpen());
              EXPECT_EQ(box->getText(), "你a😀わたしのなまえはなかの녕");
          }});
}

}  // namespace
