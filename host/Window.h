#pragma once

#include <map>
#include <string>

#include "engine/scene/Touch.h"
#include "host/Beat.h"
#include "host/Session.h"

struct SDL_Window;
struct SDL_Keysym;
union SDL_Event;

// The game's window: what the player sees and does. The mouse is a finger, its wheel turns lists, Escape is
// the back key.
//
// A minimised game waits, but for a duel, where somebody else would have to wait with it.
class Window {
public:
    explicit Window(const std::string& title);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    bool isOpen() const { return open; }
    const std::string& getTrouble() const { return trouble; }  // why it is not open
    void run();                                                // until the player closes it or the game ends
    void handle(const SDL_Event&);                             // one thing that happens to it

    // The phone takes the fingers away, for a call or a pulled-down notification: what they hold is let go,
    // not pressed. From any thread, before the library hears of their end.
    static void loseTouches();

private:
    void touched(const SDL_Event&);
    void finger(int id, engine::TouchPhase phase, engine::Vec2 place);
    void cancelTouches();
    bool tookKey(const SDL_Keysym&, bool isRepeated);
    void showPicture();
    void followSize();
    void rememberSize() const;
    void followKeyboard();
    void renewPicture();  // the phone has taken the graphics context
    void giveMemoryBack();
    void showStats();     // in the title, where the game wants them
    void sleep(bool on);  // in the background, or minimised
    void holdScreen();    // awake, while somebody plays

    SDL_Window* window = nullptr;
    void* context = nullptr;
    Beat beat;
    std::map<int, engine::Vec2> fingers;  // on the glass, and where
    std::string typed;                    // half a character whose other half is still to come
    int frames = 0;                       // since the title was written
    unsigned titled = 0;
    int chosenWidth = 0, chosenHeight = 0;  // by the player, for a window that fills no screen
    unsigned droppedUntil = 0;              // by SDL's clock
    unsigned played = 0;                    // by the same: the last touch or key
    bool open = false, unseen = false, minimised = false, asleep = false, typing = false;
    std::string trouble;
};

// The whole game, from its first screen to the end. Gives why there is no window, or nothing.
std::string playInWindow(const Session::Options&);
