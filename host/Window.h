#pragma once

#include <map>
#include <string>

#include "engine/scene/Touch.h"
#include "host/Beat.h"
#include "host/Session.h"

struct SDL_Window;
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
    void run();  // the main loop; returns when the player closes the window or the game ends
    void handle(const SDL_Event&);

    // Cancels all touches, because the phone has taken them over: there is a call, or the player is pulling
    // down the notifications. SDL only reports lifted fingers in this case, which would press buttons, so
    // this function must be called before SDL receives the event. It can be called from any thread.
    static void loseTouches();

private:
    void handlePointer(const SDL_Event&);
    void passTouch(int fingerId, engine::TouchPhase phase, engine::Vec2 position);
    void cancelTouches();
    bool handleFullscreenKey(const SDL_Keysym&, bool isRepeated);
    void showFrame();
    void updateFrameSize();
    void saveWindowSize() const;
    void updateKeyboard();
    void restoreGraphics();
    void freeMemory();
    void showStatistics();
    void pause();
    void resume();
    void updateScreenSaver();

    SDL_Window* window = nullptr;
    void* context = nullptr;
    std::string problem;
    bool open = false;
    bool isOffscreen = false;  // there is no display, but the window still draws (used by tests)
    bool isMinimised = false, isPaused = false, isKeyboardOpen = false;

    Beat beat;
    std::map<int, engine::Vec2> touches;        // fingers on the screen and their last positions
    std::string typedText;                      // not passed on yet, because the last character is incomplete
    int windowedWidth = 0, windowedHeight = 0;  // the last size when the window did not fill the screen

    // Times in milliseconds, as returned by `SDL_GetTicks`.
    unsigned dropFramesUntil = 0;  // see `showFrame`
    unsigned lastInputTime = 0;
    unsigned statisticsTime = 0;  // of the last update

    int framesSinceStatistics = 0;
};

// Runs the whole game in a window. Returns when the game has ended. If the window cannot be opened, the
// result is the reason, otherwise "".
std::string playInWindow(const Session::Options&);
