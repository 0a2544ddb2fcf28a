// Opens the window, runs the main loop and shows the frames. `WindowInput.cpp` handles the events.
#include "host/Window.h"

#include <GLES2/gl2.h>
#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <string_view>

#include "engine/audio/Audio.h"
#include "engine/base/Errand.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Utf8.h"
#include "engine/draw/GlyphAtlas.h"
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

constexpr const char *widthKey = "windowwidth", *heightKey = "windowheight";

// Returns the size that the window had last time. The first time, the window is two thirds as high as the
// desktop, and at least 640 pixels high if these fit below the title bar.
SDL_Point initialSize() {
    constexpr int goodHeight = 640, titleBarAndPanel = 128;
    constexpr float largestShareOfWidth = 0.95f;
    SDL_Rect desktop{0, 0, 1920, 1080};
    SDL_GetDisplayBounds(0, &desktop);
    auto* store = engine::KeyValueStore::getInstance();
    const SDL_Point last{store->getInt(widthKey), store->getInt(heightKey)};
    if (last.x > 0 && last.y > 0 && last.x <= desktop.w && last.y <= desktop.h) return last;
    const engine::Size design = Director::getInstance()->getVisibleSize();  // no window has changed it yet
    const int leastHeight = std::min(goodHeight, desktop.h - titleBarAndPanel);
    const int height = std::max(leastHeight, desktop.h * 2 / 3);
    const float scale = std::min(static_cast<float>(height) / design.height,
                                 static_cast<float>(desktop.w) * largestShareOfWidth / design.width);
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

}  // namespace

Window::Window(const std::string& title) {
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // touches do not also arrive as mouse events
    SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");   // the back key must not close the game
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // texts built from several parts can be long
    const bool hasDriver = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    isOffscreen = hasDriver && std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen";
    // Without a display, SDL draws into memory. This is only useful for tests, which ask for this driver.
    const bool isDriverRequested = SDL_GetHint(SDL_HINT_VIDEODRIVER);
    const bool hasDisplay = hasDriver && !isOffscreen;
    if (!hasDisplay && !isDriverRequested && !isPhone()) {
        problem = "There is no display. Start the game on a desktop.";
        return;
    }
    if (hasDriver) open = createWindow(title);
    if (!open) {
        problem = std::string("The window cannot be opened: ") + SDL_GetError();
        return;
    }
    showIcon(window);
    SDL_GL_SetSwapInterval(1);
    SDL_StopTextInput();
    View::create(title);
    updateFrameSize();
    Director::getInstance()->setRenderer(engine::makeGlesRenderer());
}

// Returns false if the window or its graphics context cannot be created.
bool Window::createWindow(const std::string& title) {
    engine::setContextAttributes();
    const SDL_Point size = initialSize();
    const Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI |
                         (isPhone() ? SDL_WINDOW_FULLSCREEN : 0);
    window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y,
                              flags);
    if (window) context = SDL_GL_CreateContext(window);
    return context;
}

bool Window::isPhone() {
    return std::string_view(SDL_GetPlatform()) == "Android";
}

Window::~Window() {
    Director::getInstance()->setRenderer(nullptr);
    if (context) SDL_GL_DeleteContext(context);
    if (window) SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

// The loop ends when the player closes the window (`open`) or when the game ends itself (`isEnding`). An
// Android app that contains the game can stop it for a while (`isStopped`).
void Window::run() {
    Director* director = Director::getInstance();
    beat.restart();
    lastInputTime = SDL_GetTicks();
    while (open && !director->isEnding()) {
        handleEvents();  // while the game is paused, this waits for an event
        if (isPaused) continue;
        const int sixtiethsPerFrame = static_cast<int>(std::lround(director->getFrameInterval() * 60));
        const int sixtieths = beat.take(sixtiethsPerFrame);  // 0 if it is too early for the next frame
        if (sixtieths == 0 || director->isStopped()) {
            SDL_Delay(1);
            continue;
        }
        runFrame(sixtieths);
    }
    saveWindowSize();
}

void Window::handleEvents() {
    if (isPaused) SDL_WaitEvent(nullptr);
    SDL_Event event;
    while (SDL_PollEvent(&event)) handle(event);
    // A duel cannot pause. If it ends while the window is minimised, the game pauses then.
    if (isMinimised && !isPhone() && !Game::isInDuel()) pause();
    updateScreenSaver();
}

void Window::runFrame(int sixtieths) {
    Director* director = Director::getInstance();
    updateFrameSize();
    const engine::Scene* lastScene = director->getRunningScene();
    director->step(static_cast<float>(sixtieths) / 60);
    showFrame();
    const bool isNewScene = director->getRunningScene() != lastScene;
    if (isNewScene) beat.restart();  // ignores the time that it took to create the screen
    updateKeyboard();
    if (director->isDisplayingStats()) showStatistics();
}

// `frameDropper` skips frames that would block the game.
void Window::showFrame() {
    const unsigned start = SDL_GetTicks();
    const bool hasFocus = isPhone() || (SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS);
    const bool isShown = !isMinimised && frameDropper.mayShow(hasFocus, start);
    if (isShown) SDL_GL_SwapWindow(window);
    const bool hasWaitedForDisplay = isShown && !isOffscreen;
    if (!hasWaitedForDisplay) glFinish();  // otherwise, unfinished frames would pile up
    if (isShown) frameDropper.noteShown(start, SDL_GetTicks());
}

// Shows the frame rate in the window's title, updated once a second.
void Window::showStatistics() {
    ++framesSinceStatistics;
    const unsigned milliseconds = SDL_GetTicks() - statisticsTime;
    if (milliseconds < 1000) return;
    const int framesPerSecond = framesSinceStatistics * 1000 / static_cast<int>(milliseconds);
    const std::string title =
        engine::format("%s: %d frames per second, %d draw calls", View::getTitle(), framesPerSecond,
                       Director::getInstance()->getRenderer()->drawCalls());
    SDL_SetWindowTitle(window, title.c_str());
    statisticsTime += milliseconds;
    framesSinceStatistics = 0;
}

void Window::updateFrameSize() {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    View::setFrameSize({static_cast<float>(width), static_cast<float>(height)});
    constexpr Uint32 notWindowed = SDL_WINDOW_FULLSCREEN | SDL_WINDOW_MAXIMIZED | SDL_WINDOW_MINIMIZED;
    if (!(SDL_GetWindowFlags(window) & notWindowed))
        SDL_GetWindowSize(window, &windowedWidth, &windowedHeight);
}

void Window::saveWindowSize() const {
    if (isPhone() || windowedWidth == 0) return;
    engine::KeyValueStore::getInstance()->setInt(widthKey, windowedWidth);
    engine::KeyValueStore::getInstance()->setInt(heightKey, windowedHeight);
}

// Called when the phone has deleted the graphics context while another app was in front. SDL has created a
// new one, which is still empty.
void Window::restoreGraphics() {
    context = SDL_GL_GetCurrentContext();
    SDL_GL_SetSwapInterval(1);
    Director::getInstance()->setRenderer(engine::makeGlesRenderer());
}

void Window::freeMemory() {
    engine::TextureCache::getInstance()->removeUnused();
    engine::GlyphAtlas::shared().clear();
}

void Window::pause() {
    if (isPaused) return;
    isPaused = true;
    cancelTouches();
    Game::sleep();
}

void Window::resume() {
    if (!isPaused) return;
    isPaused = false;
    Game::wake();
    beat.restart();
    lastInputTime = SDL_GetTicks();
}

// Keeps the display on while the player is active, and for ten minutes after the last input. It also stays on
// during downloads, because a phone stops them when it turns off its display.
void Window::updateScreenSaver() {
    constexpr Uint32 longestIdleTime = 10 * 60 * 1000;  // milliseconds
    if (engine::Errand::underWay() > 0) lastInputTime = SDL_GetTicks();
    const bool isPlaying = !isPaused && !isMinimised && SDL_GetTicks() - lastInputTime < longestIdleTime;
    if (isPlaying) {
        SDL_DisableScreenSaver();
    } else {
        SDL_EnableScreenSaver();
    }
}

std::string playInWindow(const Session::Options& options) {
    Session session(options);
    Window window("Pelmix");
    if (!window.isOpen()) {
        engine::log("%s", window.getProblem().c_str());
        return window.getProblem();
    }
    engine::Audio::useSpeakers();
    if (session.launch()) {
        window.run();
        Game::leaveScreen();
    }
    session.end();
    return "";
}
