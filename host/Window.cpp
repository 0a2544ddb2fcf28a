#include "host/Window.h"

#include <GLES2/gl2.h>
#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <string_view>
#include <utility>

#include "engine/audio/Audio.h"
#include "engine/base/Errand.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Utf8.h"
#include "engine/draw/FontFace.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"
#include "engine/render/Offscreen.h"
#include "engine/render/PictureFile.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "engine/scene/View.h"
#include "host/Game.h"

using engine::Director;
using engine::Input;
using engine::TouchPhase;
using engine::View;

namespace {

constexpr int mouse = -1;  // its number among the fingers
constexpr float pointsPerNotch = 120;
constexpr Uint32 touchesLost = SDL_USEREVENT;

constexpr const char *widthKey = "windowwidth", *heightKey = "windowheight";
constexpr Uint32 heldUp = 250, nextTry = 10000;  // milliseconds
constexpr Uint32 forgottenAfter = 10 * 60 * 1000;

// As the player left it. At first two thirds of the desktop's height, and more on a small one, which keeps
// room for the window's frame and a panel.
SDL_Point firstSize() {
    SDL_Rect desktop{0, 0, 1920, 1080};
    SDL_GetDisplayBounds(0, &desktop);
    auto* store = engine::KeyValueStore::getInstance();
    const SDL_Point last{store->getInt(widthKey), store->getInt(heightKey)};
    if (last.x > 0 && last.y > 0 && last.x <= desktop.w && last.y <= desktop.h) return last;
    const engine::Size design = Director::getInstance()->getVisibleSize();
    const int least = std::min(640, desktop.h - 128);
    const float scale = std::min(static_cast<float>(std::max(least, desktop.h * 2 / 3)) / design.height,
                                 static_cast<float>(desktop.w) * 0.95f / design.width);
    return {static_cast<int>(design.width * scale), static_cast<int>(design.height * scale)};
}

void showIcon(SDL_Window* window) {
    engine::Picture icon = engine::decodePicture(engine::Files::read("icon.png"));
    if (icon.pixels.empty()) return;
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(icon.pixels.data(), icon.width, icon.height, 32,
                                                              icon.width * 4, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(window, surface);
    SDL_FreeSurface(surface);
}

void showUnderWay(std::string letters) {
    Input::textUnderWay(engine::takeJoined(letters));
}

bool isPhone() {
    return std::string_view(SDL_GetPlatform()) == "Android";
}

}  // namespace

Window::Window(const std::string& title) {
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // fingers come as fingers
    SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");   // the game asks first
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // letters under way come whole
    const bool hasDriver = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    unseen = hasDriver && std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen";
    if ((unseen || !hasDriver) && !isPhone() && !SDL_GetHint(SDL_HINT_VIDEODRIVER)) {
        trouble = "There is no display here: the game opens in a desktop's window.";
        return;
    }
    if (hasDriver) {
        engine::wishForGraphics();
        SDL_Point size = firstSize();
        window =
            SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y,
                             SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI |
                                 (isPhone() ? SDL_WINDOW_FULLSCREEN : 0));
        if (window) context = SDL_GL_CreateContext(window);
    }
    if (!context) {
        trouble = std::string("The window cannot be opened: ") + SDL_GetError();
        return;
    }
    open = true;
    showIcon(window);
    SDL_GL_SetSwapInterval(1);
    SDL_StopTextInput();
    View::create(title);
    followSize();
    Director::getInstance()->setRenderer(engine::makeGlesRenderer());
}

Window::~Window() {
    Director::getInstance()->setRenderer(nullptr);
    if (context) SDL_GL_DeleteContext(context);
    if (window) SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::run() {
    Director* director = Director::getInstance();
    beat.restart();
    played = SDL_GetTicks();
    while (open && !director->isEnding()) {
        SDL_Event event;
        if (asleep) SDL_WaitEvent(nullptr);
        while (SDL_PollEvent(&event)) handle(event);
        if (minimised && !isPhone() && !Game::isInDuel()) sleep(true);
        holdScreen();
        if (asleep) continue;
        int sixtieths = beat.take(static_cast<int>(std::lround(director->getFrameInterval() * 60)));
        if (sixtieths == 0 || director->isStopped()) {
            SDL_Delay(1);
            continue;
        }
        followSize();
        engine::Scene* shown = director->getRunningScene();
        director->step(static_cast<float>(sixtieths) / 60);
        showPicture();
        if (shown != director->getRunningScene()) beat.restart();  // building a screen takes its time
        followKeyboard();
        if (director->isDisplayingStats()) showStats();
    }
    rememberSize();
}

// Some desktops hold a picture up for a second when the window is on another workspace, and a duel has no
// time for that: nearly all of them are dropped until the player is back.
void Window::showPicture() {
    const Uint32 start = SDL_GetTicks();
    const bool isInFront = isPhone() || (SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS);
    if (minimised || (!isInFront && start < droppedUntil)) return glFinish();
    SDL_GL_SwapWindow(window);
    if (unseen) glFinish();  // no display waits for the frame: they would pile up
    const Uint32 end = SDL_GetTicks();
    droppedUntil = end - start > heldUp ? end + nextTry : 0;
}

void Window::showStats() {
    ++frames;
    unsigned passed = SDL_GetTicks() - titled;
    if (passed < 1000) return;
    int draws = Director::getInstance()->getRenderer()->drawCalls();
    SDL_SetWindowTitle(window, engine::format("%s: %d frames a second, %d draw calls", View::getTitle(),
                                              frames * 1000 / static_cast<int>(passed), draws)
                                   .c_str());
    titled += passed;
    frames = 0;
}

void Window::followSize() {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    View::setFrameSize({static_cast<float>(width), static_cast<float>(height)});
    constexpr Uint32 filled = SDL_WINDOW_FULLSCREEN | SDL_WINDOW_MAXIMIZED | SDL_WINDOW_MINIMIZED;
    if (!(SDL_GetWindowFlags(window) & filled)) SDL_GetWindowSize(window, &chosenWidth, &chosenHeight);
}

void Window::rememberSize() const {
    if (isPhone() || chosenWidth == 0) return;
    engine::KeyValueStore::getInstance()->setInt(widthKey, chosenWidth);
    engine::KeyValueStore::getInstance()->setInt(heightKey, chosenHeight);
}

void Window::followKeyboard() {
    if (typing && !SDL_IsTextInputActive()) Input::text("\n");  // the player has put the keyboard away
    if (typing == Input::hasTextReader()) return;
    typing = !typing;
    if (!typing) return SDL_StopTextInput();
    const engine::Rect box = Input::getTextBox();
    const engine::Size frame = View::getFrameSize();
    int width = 1, height = 1;
    SDL_GetWindowSize(window, &width, &height);
    auto toWindow = [&](float x, float y) {
        const engine::Vec2 pixel = View::toFrame({x, y});
        return SDL_Point{static_cast<int>(pixel.x * static_cast<float>(width) / frame.width),
                         static_cast<int>(pixel.y * static_cast<float>(height) / frame.height)};
    };
    const SDL_Point from = toWindow(box.getMinX(), box.getMaxY()),
                    to = toWindow(box.getMaxX(), box.getMinY());
    const SDL_Rect place{from.x, from.y, to.x - from.x, to.y - from.y};
    SDL_SetTextInputRect(&place);
    SDL_StartTextInput();
    // Some input methods hand over only now what was under way in the last field, which has taken it.
    SDL_PumpEvents();
    SDL_FlushEvents(SDL_TEXTEDITING, SDL_TEXTINPUT);
}

void Window::renewPicture() {
    context = SDL_GL_GetCurrentContext();
    SDL_GL_SetSwapInterval(1);
    Director::getInstance()->setRenderer(engine::makeGlesRenderer());
}

void Window::giveMemoryBack() {
    engine::TextureCache::getInstance()->removeUnused();
    engine::forgetGlyphs();
}

void Window::sleep(bool on) {
    if (asleep == on) return;
    asleep = on;
    if (on) {
        cancelTouches();
        return Game::sleep();
    }
    Game::wake();
    beat.restart();
    played = SDL_GetTicks();
}

// A game that is put away or forgotten lets the screen go dark. A phone that goes dark stops a download.
void Window::holdScreen() {
    if (engine::Errand::underWay() > 0) played = SDL_GetTicks();
    const bool isPlayed = !asleep && !minimised && SDL_GetTicks() - played < forgottenAfter;
    isPlayed ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}

void Window::loseTouches() {
    SDL_Event event{};
    event.type = touchesLost;
    SDL_PushEvent(&event);
}

void Window::cancelTouches() {
    for (const auto& [id, place] : std::exchange(fingers, {})) Input::touch(id, TouchPhase::Cancelled, place);
}

void Window::finger(int id, TouchPhase phase, engine::Vec2 place) {
    Input::touch(id, phase, place);
    if (phase == TouchPhase::Ended) fingers.erase(id);
    if (phase == TouchPhase::Began || fingers.count(id) > 0) fingers[id] = place;
}

void Window::touched(const SDL_Event& event) {
    engine::Size frame = View::getFrameSize();
    int width = 1, height = 1;
    SDL_GetWindowSize(window, &width, &height);
    auto toDesign = [&](int x, int y) {
        return View::toDesign({static_cast<float>(x) * frame.width / static_cast<float>(width),
                               static_cast<float>(y) * frame.height / static_cast<float>(height)});
    };
    auto byMouse = [&](TouchPhase phase, int x, int y) { finger(mouse, phase, toDesign(x, y)); };
    auto byFinger = [&](TouchPhase phase) {
        finger(static_cast<int>(event.tfinger.fingerId & 0xffff), phase,
               View::toDesign({event.tfinger.x * frame.width, event.tfinger.y * frame.height}));
    };
    const bool isLeft = event.button.button == SDL_BUTTON_LEFT;
    switch (event.type) {
        case SDL_MOUSEBUTTONDOWN:
            if (isLeft) byMouse(TouchPhase::Began, event.button.x, event.button.y);
            return;
        case SDL_MOUSEBUTTONUP:
            if (isLeft) byMouse(TouchPhase::Ended, event.button.x, event.button.y);
            return;
        case SDL_MOUSEMOTION:
            if (event.motion.state & SDL_BUTTON_LMASK)
                byMouse(TouchPhase::Moved, event.motion.x, event.motion.y);
            return;
        case SDL_MOUSEWHEEL: {
            int x = 0, y = 0;
            SDL_GetMouseState(&x, &y);
            return Input::wheel(toDesign(x, y), event.wheel.preciseY * pointsPerNotch);
        }
        case SDL_FINGERDOWN: return byFinger(TouchPhase::Began);
        case SDL_FINGERMOTION: return byFinger(TouchPhase::Moved);
        case SDL_FINGERUP: return byFinger(TouchPhase::Ended);
        default: return;
    }
}

// Whether the key was one of the desktop's, which the game does not hear of.
bool Window::tookKey(const SDL_Keysym& key, bool isRepeated) {
    const bool isWish = key.sym == SDLK_F11 || (key.sym == SDLK_RETURN && (key.mod & KMOD_ALT));
    if (!isWish || isPhone()) return false;
    const bool isFull = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN;
    if (!isRepeated) SDL_SetWindowFullscreen(window, isFull ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
    return true;
}

void Window::handle(const SDL_Event& event) {
    if (event.type >= SDL_KEYDOWN && event.type < SDL_CLIPBOARDUPDATE) played = SDL_GetTicks();
    switch (event.type) {
        case SDL_QUIT: open = false; break;
        case SDL_KEYUP:
            if (event.key.keysym.sym == SDLK_ESCAPE) Input::key(engine::KeyListener::escapeKey);
            if (event.key.keysym.sym == SDLK_AC_BACK) Input::key(engine::KeyListener::backKey);
            break;
        case SDL_KEYDOWN:
            if (tookKey(event.key.keysym, event.key.repeat)) break;
            if (typing && event.key.keysym.sym == SDLK_BACKSPACE) Input::text("\b");
            if (typing && event.key.keysym.sym == SDLK_RETURN) Input::text("\n");
            break;
        case SDL_TEXTINPUT:
            typed += event.text.text;  // long texts come in pieces
            Input::text(engine::takeJoined(typed));
            break;
        case SDL_TEXTEDITING: showUnderWay(event.edit.text); break;
        case SDL_TEXTEDITING_EXT:
            showUnderWay(event.editExt.text);
            SDL_free(event.editExt.text);
            break;
        case SDL_RENDER_DEVICE_RESET: renewPicture(); break;
        case SDL_APP_LOWMEMORY: giveMemoryBack(); break;
        case touchesLost: cancelTouches(); break;
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) {
                minimised = true;
                if (isPhone()) sleep(true);
            }
            if (event.window.event == SDL_WINDOWEVENT_RESTORED) {
                minimised = false;
                sleep(false);
            }
            break;
        case SDL_APP_WILLENTERBACKGROUND: sleep(true); break;
        case SDL_APP_DIDENTERFOREGROUND: sleep(false); break;
        default: touched(event);
    }
}

std::string playInWindow(const Session::Options& options) {
    Session session(options);
    Window window("Pelmix");
    if (!window.isOpen()) {
        engine::log("%s", window.getTrouble().c_str());
        return window.getTrouble();
    }
    engine::Audio::useSpeakers();
    if (session.launch()) {
        window.run();
        Game::leaveScreen();
    }
    session.end();
    return "";
}
