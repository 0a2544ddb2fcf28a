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

#include "NetWork/HelperPVP.h"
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

struct TestApplication : Application {
    void initGLContextAttrs() override {}
    bool applicationDidFinishLaunching() override { return true; }
    void applicationDidEnterBackground() override {
        said += "sleeps ";
        if (afterSleep) afterSleep();
    }
    void applicationWillEnterForeground() override {
        said += "wakes ";
        wasScreenKeptOn = !SDL_IsScreenSaverEnabled();
    }
    std::string said;
    std::function<void()> afterSleep;
    bool wasScreenKeptOn = false;  // in the background
};

struct Clock : Node {
    std::function<void()> step;
    void update(float) override { step(); }
};

// An invisible window with a text and a text field. `play` runs one step of a test per frame.
class WindowTest : public testing::Test {
protected:
    WindowTest() {
        // The graphics driver leaks memory when it is unloaded, so one context keeps it loaded.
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
    static void pushWindow(Uint8 change) {
        SDL_Event event{};
        event.type = SDL_WINDOWEVENT;
        event.window.event = change;
        SDL_PushEvent(&event);
    }
    static void pushButton(Uint32 type, Uint8 button, SDL_Point place) {
        SDL_Event event{};
        event.type = type;
        event.button.button = button;
        event.button.x = place.x;
        event.button.y = place.y;
        SDL_PushEvent(&event);
    }
    static void pushKey(Uint32 type, SDL_Keycode key) {
        SDL_Event event{};
        event.type = type;
        event.key.keysym.sym = key;
        SDL_PushEvent(&event);
    }

    TestApplication game;
    std::string file = "/tmp/pelmix-window-" + std::to_string(getpid()) + ".png";
    std::unique_ptr<Window> window;
    Scene* scene = nullptr;
    EditBox* box = nullptr;
};

// Phones can take the graphics context away while another app is in front.
TEST_F(WindowTest, TheWindowRecoversFromALostGraphicsContext) {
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

TEST_F(WindowTest, TheScreenMayTurnOffWhileTheGameIsInTheBackground) {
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
          [] {},
          [&] {
              EXPECT_FALSE(SDL_IsScreenSaverEnabled()) << "the player is back";
              EXPECT_EQ(std::exchange(game.said, ""), "sleeps wakes ");
              // Unlike other battles, a duel continues while the window is minimised.
              HelperPVP::getInstance()->m_socket = std::make_unique<WebSocket>();
              game.afterSleep = [] { pushWindow(SDL_WINDOWEVENT_RESTORED); };
              pushWindow(SDL_WINDOWEVENT_MINIMIZED);
          },
          [] {}, [] { EXPECT_TRUE(SDL_IsScreenSaverEnabled()); }});
    HelperPVP::getInstance()->m_socket = nullptr;
    back.join();
    EXPECT_FALSE(game.wasScreenKeptOn);
    EXPECT_EQ(game.said, "") << "the duel has stopped";
}

// If a phone interrupts a touch, it still reports that the finger was lifted. This must not press anything.
TEST_F(WindowTest, TouchesClicksAndKeysReachTheScene) {
    std::string said;
    Vec2 place;
    auto* listener = TouchListener::create();
    listener->onTouchBegan = [&](Touch* touch, Event*) {
        said += "touched ";
        place = touch->getLocation();
        return true;
    };
    listener->onTouchEnded = [&](Touch*, Event*) { said += "pressed "; };
    listener->onTouchCancelled = [&](Touch*, Event*) { said += "let go "; };
    scene->addListener(listener);
    auto* keys = KeyListener::create();
    keys->onKeyReleased = [&](int key, Event*) { said += key == KeyListener::escapeKey ? "escape " : "? "; };
    scene->addListener(keys);
    const auto next = [] {};
    SDL_Point quarter{};
    play({[] { push(SDL_FINGERDOWN); }, next, [] { push(SDL_FINGERUP); }, next, next,
          [&] { EXPECT_EQ(std::exchange(said, ""), "touched pressed "); },
          // A notification is pulled down.
          [] { push(SDL_FINGERDOWN); }, next,
          [] {
              Window::loseTouches();
              push(SDL_FINGERUP);
          },
          next, next, [&] { EXPECT_EQ(std::exchange(said, ""), "touched let go "); },
          [&] {
              SDL_GetWindowSize(SDL_GL_GetCurrentWindow(), &quarter.x, &quarter.y);
              quarter = {quarter.x / 4, quarter.y / 4};
              pushButton(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_RIGHT, quarter);
              pushButton(SDL_MOUSEBUTTONUP, SDL_BUTTON_RIGHT, quarter);
          },
          next, next, [&] { EXPECT_EQ(said, "") << "the right button does nothing"; },
          [&] { pushButton(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, quarter); }, next,
          [&] { pushButton(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, quarter); }, next, next,
          [&] {
              EXPECT_EQ(std::exchange(said, ""), "touched pressed ");
              const Size screen = Director::getInstance()->getVisibleSize();
              EXPECT_NEAR(place.x, screen.width / 4, 2);
              EXPECT_NEAR(place.y, screen.height * 3 / 4, 2);
          },
          [] { pushKey(SDL_KEYUP, SDLK_ESCAPE); }, next, next,
          [&] { EXPECT_EQ(std::exchange(said, ""), "escape "); },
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
        window->handle(event);  // not every platform accepts text events in SDL's queue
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
          // Java sends emoji in two halves, which can arrive separately.
          [&] {
              type(SDL_TEXTINPUT, "a\xed\xa0\xbd");
              type(SDL_TEXTINPUT, "\xed\xb8\x80");
          },
          [] {}, [&] { EXPECT_EQ(box->getText(), "你a😀"); },
          // Some Korean input methods send the key that ends a syllable before the syllable.
          [&] {
              type(SDL_TEXTEDITING, "녕");
              type(SDL_TEXTINPUT, " ");
              type(SDL_TEXTEDITING, "");
              type(SDL_TEXTINPUT, "녕");
          },
          [] {},
          [&] {
              EXPECT_EQ(box->getText(), "你a😀녕 ");
              pushKey(SDL_KEYDOWN, SDLK_BACKSPACE);
              pushKey(SDL_KEYDOWN, SDLK_BACKSPACE);
          },
          [] {}, [] {}, [&] { EXPECT_EQ(box->getText(), "你a😀"); },
          // A tap outside the box accepts the letters that are still being composed.
          [&] { type(SDL_TEXTEDITING_EXT, "わたしのなまえはなかの"); },
          [] { Input::touch(0, TouchPhase::Began, {900, 100}); }, [] {},
          [&] {
              EXPECT_FALSE(box->isOpen());
              EXPECT_EQ(box->getText(), "你a😀わたしのなまえはなかの");
              box->openKeyboard();
          },
          // So does closing the keyboard.
          [&] { type(SDL_TEXTEDITING, "녕"); }, [] { SDL_StopTextInput(); }, [] {}, [] {},
          [&] {
              EXPECT_FALSE(box->isOpen());
              EXPECT_EQ(box->getText(), "你a😀わたしのなまえはなかの녕");
          }});
}

}  // namespace
