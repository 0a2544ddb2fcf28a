#pragma once

#include <map>
#include <string>

#include "engine/scene/Touch.h"
#include "host/Beat.h"
#include "host/FrameCounter.h"
#include "host/FrameDropper.h"
#include "host/ScreenSaver.h"
#include "host/Session.h"
#include "host/TextInput.h"
#include "host/WindowSize.h"

struct SDL_Window;
struct SDL_KeyboardEvent;
struct SDL_Keysym;
union SDL_Event;

// The window in which people play the game. It runs the main loop, shows the frames, and passes touches, keys
// and typed text to the game. The mouse works like a finger, its wheel scrolls lists, and Escape is the back
// key.
//
// The game pauses while the window is minimised, except in a duel, because the opponent cannot pause.
class Window {
public:
    explicit Window(const std::string& title);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    bool isOpen() const { return open; }
    const std::string& getProblem() const { return problem; }  // why the window could not be opened
    void run();  // runs the main loop until the player closes the window or the game ends
    void handle(const SDL_Event&);

    // Cancels all touches. The Android app calls this when the phone takes over the touches, for example
    // because of a call. It must be called before SDL receives the event: SDL would report the fingers as
    // lifted, and that would press the buttons under them. Can be called from any thread.
    static void loseTouches();

private:
    static bool isPhone();
    bool createWindow(const std::string& title);
    void handlePointer(const SDL_Event&);
    void passTouch(int fingerId, engine::TouchPhase phase, engine::Vec2 position);
    void cancelTouches();
    void handleKey(const SDL_KeyboardEvent&);
    bool handleFullscreenKey(const SDL_Keysym&, bool isRepeated);
    void handleEvents();
    void runFrame(int sixtieths);
    void showFrame();
    void updateFrameSize();
    void restoreGraphics();
    void freeMemory();
    void showStatistics();
    void pause();
    void resume();

    SDL_Window* window = nullptr;
    void* context = nullptr;
    std::string problem;
    bool open = false;
    bool isOffscreen = false;  // there is no display, but the window still draws (used by tests)
    bool isMinimised = false, isPaused = false;

    Beat beat;
    FrameDropper frameDropper;
    FrameCounter frameCounter;
    WindowSize windowedSize;
    ScreenSaver screenSaver;
    TextInput textInput;
    std::map<int, engine::Vec2> touches;  // ids and last positions of the fingers on the screen
};

// Runs the whole game in a window until it ends. Returns "", or the reason if the window could not be opened.
std::string playInWindow(const Session::Options&);
