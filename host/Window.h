#pragma once

#include <map>
#include <string>

#include "engine/scene/Touch.h"
#include "host/Beat.h"
#include "host/Session.h"

struct SDL_Window;
union SDL_Event;

// The game's window: what the player sees and does. The mouse is a finger, Escape the back key.
class Window {
public:
    explicit Window(const std::string& title);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    bool isOpen() const { return open; }  // false as well when there is no display
    void run();                           // until the player closes it or the game ends

    // The phone takes the fingers away, for a call or a pulled-down notification: what they hold is let go,
    // not pressed. From any thread, before the library hears of their end.
    static void loseTouches();

private:
    void handle(const SDL_Event&);
    void touched(const SDL_Event&);
    void finger(int id, engine::TouchPhase phase, engine::Vec2 place);
    void cancelTouches();
    void followSize();
    void followKeyboard();
    void renewPicture();  // the phone has taken the graphics context
    void giveMemoryBack();
    void showStats();     // in the title, where the game wants them
    void sleep(bool on);  // in the background, or minimised

    SDL_Window* window = nullptr;
    void* context = nullptr;
    Beat beat;
    std::map<int, engine::Vec2> fingers;  // on the glass, and where
    std::string typed;                    // half a character whose other half is still to come
    int frames = 0;                       // since the title was written
    unsigned titled = 0;
    bool open = false, unseen = false, asleep = false, typing = false;
};

// The whole game, from its first screen to the end; gives what `main` returns.
int playInWindow(const Session::Options&);
