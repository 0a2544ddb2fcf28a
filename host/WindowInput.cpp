// Passes touches and keys from the window to the game, and reacts to the other events.
#include <SDL.h>

#include "engine/scene/Touch.h"
#include "engine/scene/View.h"
#include "host/MousePosition.h"
#include "host/Window.h"

using engine::Input;
using engine::TouchPhase;
using engine::View;

namespace {

// Unlike a finger, the mouse has just one entry in `touches`, so pressing, dragging and releasing
// it all update the same touch.
constexpr int mouseId = -1;            // the ids of fingers start at 0
constexpr float pointsPerNotch = 120;  // scrolling distance of the mouse wheel
// The first event number that SDL leaves to programs. Any further event of the program's own needs
// another number, or it would cancel the touches too.
constexpr Uint32 touchesLost = SDL_USEREVENT;

}  // namespace

// --- Events

// Switches between window and full screen if the key is F11 or Alt+Enter. Returns false for all other keys.
bool Window::handleFullscreenKey(const SDL_Keysym& key, bool isRepeated) {
    const bool isFullscreenKey = key.sym == SDLK_F11 || (key.sym == SDLK_RETURN && (key.mod & KMOD_ALT));
    if (!isFullscreenKey || isPhone()) return false;
    const bool isFullscreen = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN;
    // A held key sends repeats. They are swallowed but otherwise ignored, or the window would
    // switch back and forth until the key is released.
    if (!isRepeated) SDL_SetWindowFullscreen(window, isFullscreen ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
    return true;
}

// Escape and the back key reach the game on release. A press goes through the check for full
// screen first and only then to `textInput`, so that Alt+Enter does not also arrive there as
// Enter.
void Window::handleKey(const SDL_KeyboardEvent& event) {
    const SDL_Keycode key = event.keysym.sym;
    if (event.type == SDL_KEYUP) {
        if (key == SDLK_ESCAPE) Input::key(engine::KeyListener::escapeKey);
        if (key == SDLK_AC_BACK) Input::key(engine::KeyListener::backKey);
        return;
    }
    if (handleFullscreenKey(event.keysym, event.repeat)) return;
    textInput.pressKey(key);
}

void Window::handle(const SDL_Event& event) {
    // SDL numbers its events in groups, so one range is enough. Window events lie below it and
    // `touchesLost` above it, so neither counts as activity of the player.
    const bool isInput = event.type >= SDL_KEYDOWN && event.type < SDL_CLIPBOARDUPDATE;  // key, mouse, finger
    if (isInput) screenSaver.noteActivity();
    switch (event.type) {
        case SDL_QUIT: open = false; break;
        case SDL_KEYUP:
        case SDL_KEYDOWN: handleKey(event.key); break;
        case SDL_RENDER_DEVICE_RESET: restoreGraphics(); break;
        case SDL_APP_LOWMEMORY: freeMemory(); break;
        case touchesLost: cancelTouches(); break;
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) {
                isMinimised = true;
                if (isPhone()) pause();  // on a desktop, `handleEvents` decides whether to pause
            }
            if (event.window.event == SDL_WINDOWEVENT_RESTORED) {
                isMinimised = false;
                resume();
            }
            break;
        case SDL_APP_WILLENTERBACKGROUND: pause(); break;
        case SDL_APP_DIDENTERFOREGROUND: resume(); break;
        default:
            // `textInput` sees the event first. Only what it declines can be a touch, a click or a
            // scroll.
            if (!textInput.handle(event)) handlePointer(event);
    }
}

// --- Touches

// Only sends an event, because `touches` belongs to the thread of the main loop.
void Window::loseTouches() {
    // SDL copies the event into its queue, so this local variable may disappear. The main loop
    // later hands the copy to `handle`, which calls `cancelTouches`.
    SDL_Event event{};
    event.type = touchesLost;
    SDL_PushEvent(&event);
}

void Window::cancelTouches() {
    for (const auto& [fingerId, position] : touches) Input::touch(fingerId, TouchPhase::Cancelled, position);
    touches.clear();
}

void Window::passTouch(int fingerId, TouchPhase phase, engine::Vec2 position) {
    Input::touch(fingerId, phase, position);
    if (phase == TouchPhase::Ended) touches.erase(fingerId);
    // Moves of a finger that is not in the map, for example after `cancelTouches`, do not add it
    // again. The map therefore holds only touches that have begun and have neither ended nor been
    // cancelled.
    if (phase == TouchPhase::Began || touches.contains(fingerId)) touches[fingerId] = position;
}

void Window::handlePointer(const SDL_Event& event) {
    const auto passMouse = [&](TouchPhase phase, int x, int y) {
        passTouch(mouseId, phase, pointAt({x, y}, window));
    };
    const auto passFinger = [&](TouchPhase phase) {
        // SDL gives finger positions as fractions of the window, so they are scaled to the frame
        // first: 0.5 in a frame 1280 wide becomes 640.
        const engine::Size frame = View::getFrameSize();
        const int fingerId = static_cast<int>(event.tfinger.fingerId & 0xffff);  // never `mouseId`
        passTouch(fingerId, phase,
                  View::toDesign({event.tfinger.x * frame.width, event.tfinger.y * frame.height}));
    };
    switch (event.type) {
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: {
            if (event.button.button != SDL_BUTTON_LEFT) return;
            const bool isDown = event.type == SDL_MOUSEBUTTONDOWN;
            return passMouse(isDown ? TouchPhase::Began : TouchPhase::Ended, event.button.x, event.button.y);
        }
        case SDL_MOUSEMOTION:
            // Moving the mouse without the left button held is not a touch, so it is not passed
            // on.
            if (event.motion.state & SDL_BUTTON_LMASK)
                passMouse(TouchPhase::Moved, event.motion.x, event.motion.y);
            return;
        case SDL_MOUSEWHEEL: {
            SDL_Point mouse{};
            SDL_GetMouseState(&mouse.x, &mouse.y);
            // `preciseY` can be a fraction, for example on touchpads: half a notch scrolls 60
            // points.
            return Input::wheel(pointAt(mouse, window), event.wheel.preciseY * pointsPerNotch);
        }
        case SDL_FINGERDOWN: return passFinger(TouchPhase::Began);
        case SDL_FINGERMOTION: return passFinger(TouchPhase::Moved);
        case SDL_FINGERUP: return passFinger(TouchPhase::Ended);
        default: return;
    }
}
