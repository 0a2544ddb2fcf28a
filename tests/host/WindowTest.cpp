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

struct EveryFrame : Node {
    std::function<void()> run;
    void update(float) override { run(); }
};

// An invisible window with a text and a text field. `play` runs the steps of a test.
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

    // Runs one step in every third frame: an event takes up to one frame to arrive, and its effect can be
    // seen in the next one.
    void play(std::vector<std::function<void()>> steps) {
        constexpr int framesPerStep = 3;
        size_t next = 0;
        int frame = 0;
        auto* frames = new EveryFrame;
        frames->run = [&] {
            ++frame;
            if (frame % framesPerStep != 0) return;
            if (next == steps.size()) return Director::getInstance()->end();
            steps[next++]();
        };
        scene->addChild(frames);
        frames->release();
        frames->scheduleUpdate();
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
    play({[&] { before = picture(); },
          [] {
              SDL_Window* shown = SDL_GL_GetCurrentWindow();
              SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
              SDL_GL_CreateContext(shown);
              push(SDL_RENDER_DEVICE_RESET);
          },
          [&] { EXPECT_TRUE(picture() == before); }, [] { push(SDL_APP_LOWMEMORY); },
          [&] { EXPECT_TRUE(picture() == before); }});
}

TEST_F(WindowTest, TheScreenMayTurnOffWhileTheGameIsInTheBackground) {
    std::thread player;
    play({[] { EXPECT_FALSE(SDL_IsScreenSaverEnabled()); },
          [&] {
              push(SDL_APP_WILLENTERBACKGROUND);
              player = std::thread([] {
                  for (int i = 0; i < 1000 && !SDL_IsScreenSaverEnabled(); ++i)
                      std::this_thread::sleep_for(std::chrono::milliseconds(10));
                  push(SDL_APP_DIDENTERFOREGROUND);
              });
          },
          [] { EXPECT_FALSE(SDL_IsScreenSaverEnabled()) << "the player is back"; }});
    player.join();
    EXPECT_EQ(game.said, "sleeps wakes ");
    EXPECT_FALSE(game.wasScreenKeptOn);
}

TEST_F(WindowTest, ADuelContinuesInAMinimisedWindow) {
    auto& connection = HelperPVP::getInstance()->m_socket;
    connection = std::make_unique<WebSocket>();  // from this, the window sees that a duel is running
    // If the duel sleeps by mistake, this wakes it up again. Otherwise, the test would never end.
    game.afterSleep = [] { pushWindow(SDL_WINDOWEVENT_RESTORED); };
    play({[] { pushWindow(SDL_WINDOWEVENT_MINIMIZED); }, [] { EXPECT_TRUE(SDL_IsScreenSaverEnabled()); }});
    connection = nullptr;
    EXPECT_EQ(game.said, "");
}

// --- Touches, mouse and keys

// Listens to touches and keys on the whole screen.
class InputTest : public WindowTest {
protected:
    InputTest() {
        auto* touches = TouchListener::create();
        touches->onTouchBegan = [this](Touch* touch, Event*) {
            heard += "touched ";
            position = touch->getLocation();
            return true;
        };
        touches->onTouchEnded = [this](Touch*, Event*) { heard += "pressed "; };
        touches->onTouchCancelled = [this](Touch*, Event*) { heard += "let go "; };
        scene->addListener(touches);
        auto* keys = KeyListener::create();
        keys->onKeyReleased = [this](int key, Event*) {
            heard += key == KeyListener::escapeKey ? "escape " : "? ";
        };
        scene->addListener(keys);
    }

    // Pushes an event in the middle of the upper left quarter of the window.
    static void pushMouse(Uint32 type, Uint8 button) {
        SDL_Event event{};
        event.type = type;
        event.button.button = button;
        SDL_GetWindowSize(SDL_GL_GetCurrentWindow(), &event.button.x, &event.button.y);
        event.button.x /= 4;
        event.button.y /= 4;
        SDL_PushEvent(&event);
    }

    std::string heard;
    Vec2 position;
};

TEST_F(InputTest, AFingerPressesWhereItIsLifted) {
    play({[] { push(SDL_FINGERDOWN); }, [] { push(SDL_FINGERUP); }});
    EXPECT_EQ(heard, "touched pressed ");
}

// If a phone interrupts a touch, it still reports that the finger was lifted.
TEST_F(InputTest, AnInterruptedTouchPressesNothing) {
    play({[] { push(SDL_FINGERDOWN); },
          [&] {  // a notification is pulled down
              Window::loseTouches();
              push(SDL_FINGERUP);
          },
          [&] {
              EXPECT_EQ(std::exchange(heard, ""), "touched let go ");
              push(SDL_FINGERDOWN);
              push(SDL_APP_WILLENTERBACKGROUND);  // another app comes to the front
              push(SDL_FINGERUP);
              push(SDL_APP_DIDENTERFOREGROUND);
          }});
    EXPECT_EQ(heard, "touched let go ");
}

TEST_F(InputTest, OnlyTheLeftMouseButtonWorksLikeAFinger) {
    play({[] { pushMouse(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_RIGHT); },
          [] { pushMouse(SDL_MOUSEBUTTONUP, SDL_BUTTON_RIGHT); },
          [&] {
              EXPECT_EQ(heard, "");
              pushMouse(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT);
          },
          [] { pushMouse(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT); }});
    EXPECT_EQ(heard, "touched pressed ");
    const Size screen = Director::getInstance()->getVisibleSize();
    EXPECT_NEAR(position.x, screen.width / 4, 2);
    EXPECT_NEAR(position.y, screen.height * 3 / 4, 2) << "The game counts from below.";
}

TEST_F(InputTest, EscapeIsAKeyOfTheGame) {
    play({[] { pushKey(SDL_KEYUP, SDLK_ESCAPE); }});
    EXPECT_EQ(heard, "escape ");
}

// --- Text

class TypingTest : public WindowTest {
protected:
    // `kind` is SDL_TEXTINPUT for entered text, or SDL_TEXTEDITING for text that is still being composed.
    void type(Uint32 kind, const char* letters) {
        SDL_Event event{};
        event.type = kind;
        if (kind == SDL_TEXTEDITING_EXT) {
            event.editExt.text = SDL_strdup(letters);  // the window frees it
        } else {
            std::snprintf(kind == SDL_TEXTINPUT ? event.text.text : event.edit.text, 32, "%s", letters);
        }
        window->handle(event);  // not every platform accepts text events in SDL's queue
    }
};

TEST_F(TypingTest, TextBeingComposedIsShownButNotYetEntered) {
    std::string before;
    play({[&] { box->openKeyboard(); }, [&] { before = picture(); }, [&] { type(SDL_TEXTEDITING, "ni"); },
          [&] {
              EXPECT_TRUE(picture() != before);
              EXPECT_EQ(box->getText(), "");
              type(SDL_TEXTEDITING, "");
              type(SDL_TEXTINPUT, "你");
          }});
    EXPECT_EQ(box->getText(), "你");
}

TEST_F(TypingTest, LettersMayArriveInPiecesOrInTheWrongOrder) {
    play({[&] { box->openKeyboard(); },
          [&] {  // Java sends emoji in two halves, which can arrive separately
              type(SDL_TEXTINPUT, "a\xed\xa0\xbd");
              type(SDL_TEXTINPUT, "\xed\xb8\x80");
          },
          [&] {
              EXPECT_EQ(box->getText(), "a😀");
              // Some Korean input methods send the key that ends a syllable before the syllable.
              type(SDL_TEXTEDITING, "녕");
              type(SDL_TEXTINPUT, " ");
              type(SDL_TEXTEDITING, "");
              type(SDL_TEXTINPUT, "녕");
          },
          [&] {
              EXPECT_EQ(box->getText(), "a😀녕 ");
              pushKey(SDL_KEYDOWN, SDLK_BACKSPACE);
              pushKey(SDL_KEYDOWN, SDLK_BACKSPACE);
          }});
    EXPECT_EQ(box->getText(), "a😀");
}

TEST_F(TypingTest, ClosingTheTextFieldEntersTheComposedText) {
    play({[&] { box->openKeyboard(); }, [&] { type(SDL_TEXTEDITING_EXT, "わたしのなまえはなかの"); },
          [] { Input::touch(0, TouchPhase::Began, {900, 100}); },  // outside the text field
          [&] {
              EXPECT_FALSE(box->isOpen());
              EXPECT_EQ(box->getText(), "わたしのなまえはなかの");
              box->openKeyboard();
          },
          [&] { type(SDL_TEXTEDITING, "녕"); }, [] { SDL_StopTextInput(); }});  // the keyboard is closed
    EXPECT_FALSE(box->isOpen());
    EXPECT_EQ(box->getText(), "わたしのなまえはなかの녕");
}

}  // namespace
