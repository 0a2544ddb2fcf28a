// Opens the window, runs the main loop and shows the frames. `WindowInput.cpp` handles the events.
#include "host/Window.h"

#include <GLES2/gl2.h>
#include <SDL.h>

#include <cmath>
#include <string_view>

#include "engine/audio/Audio.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/draw/GlyphAtlas.h"
#include "engine/io/Files.h"
#include "engine/render/Offscreen.h"
#include "engine/render/PictureFile.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/View.h"
#include "host/Game.h"

using engine::Director;
using engine::View;

namespace {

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
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // composed text can be long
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
    windowedSize.note(window);
    Director::getInstance()->setRenderer(engine::makeGlesRenderer());
}

// Returns false if the window or its graphics context cannot be created.
bool Window::createWindow(const std::string& title) {
    engine::setContextAttributes();
    const WindowSize size = WindowSize::forNewWindow();
    const Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI |
                         (isPhone() ? SDL_WINDOW_FULLSCREEN : 0);
    window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.width,
                              size.height, flags);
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
    screenSaver.noteActivity();
    while (open && !director->isEnding()) {
        if (isPaused) SDL_WaitEvent(nullptr);  // leaves the event in the queue
        handleEvents();
        if (isPaused) continue;
        const int sixtiethsPerFrame = static_cast<int>(std::lround(director->getFrameInterval() * 60));
        const int sixtieths = beat.take(sixtiethsPerFrame);  // 0 if it is too early for the next frame
        if (sixtieths == 0 || director->isStopped()) {
            SDL_Delay(1);
            continue;
        }
        runFrame(sixtieths);
    }
    if (!isPhone()) windowedSize.save();
}

void Window::handleEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) handle(event);
    // Pauses the game while the window is minimised, except during a duel. On a phone, `handle` has already
    // paused the game.
    if (isMinimised && !isPhone() && !Game::isInDuel()) pause();
    screenSaver.update(!isPaused && !isMinimised);
}

void Window::runFrame(int sixtieths) {
    Director* director = Director::getInstance();
    updateFrameSize();
    windowedSize.note(window);
    const engine::Scene* lastScene = director->getRunningScene();
    director->step(static_cast<float>(sixtieths) / 60);
    showFrame();
    const bool isNewScene = director->getRunningScene() != lastScene;
    if (isNewScene) beat.restart();  // ignores the time that it took to create the screen
    textInput.update(window);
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
    const std::optional<int> framesPerSecond = frameCounter.count(SDL_GetTicks());
    if (!framesPerSecond) return;
    const std::string title =
        engine::format("%s: %d frames per second, %d draw calls", View::getTitle(), *framesPerSecond,
                       Director::getInstance()->getRenderer()->drawCalls());
    SDL_SetWindowTitle(window, title.c_str());
}

void Window::updateFrameSize() {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    View::setFrameSize({static_cast<float>(width), static_cast<float>(height)});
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
    screenSaver.noteActivity();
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
