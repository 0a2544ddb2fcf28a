// Passes touches, keys and typed text from the window to the game, and reacts to the other events.
#include <SDL.h>

#include "engine/base/Utf8.h"
#include "engine/scene/Touch.h"
#include "engine/scene/View.h"
#include "host/Window.h"

using engine::Input;
using engine::TouchPhase;
using engine::View;

namespace {

constexpr int mouseId = -1;            // the ids of fingers start at 0
constexpr float pointsPerNotch = 120;  // scrolling distance of the mouse wheel
constexpr Uint32 touchesLost = SDL_USEREVENT;

// Shows letters that the player is still composing. If the last character is incomplete, `takeJavaText`
// leaves it out.
void showComposedLetters(std::string letters) {
    Input::composedText(engine::takeJavaText(letters));
}

// The size of the window in the units that SDL uses for the mouse. On some displays, a unit is larger than a
// pixel.
engine::Size sizeInMouseUnits(SDL_Window* window) {
    int width = 1, height = 1;
    SDL_GetWindowSize(window, &width, &height);
    return {static_cast<float>(width), static_cast<float>(height)};
}

}  // namespace

// --- Events

// Switches between window and full screen if the key is F11 or Alt+Enter. Returns false for all other keys.
bool Window::handleFullscreenKey(const SDL_Keysym& key, bool isRepeated) {
    const bool isFullscreenKey = key.sym == SDLK_F11 || (key.sym == SDLK_RETURN && (key.mod & KMOD_ALT));
    if (!isFullscreenKey || isPhone()) return false;
    const bool isFullscreen = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN;
    if (!isRepeated) SDL_SetWindowFullscreen(window, isFullscreen ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
    return true;
}

void Window::handleKey(const SDL_KeyboardEvent& event) {
    const SDL_Keycode key = event.keysym.sym;
    if (event.type == SDL_KEYUP) {
        if (key == SDLK_ESCAPE) Input::key(engine::KeyListener::escapeKey);
        if (key == SDLK_AC_BACK) Input::key(engine::KeyListener::backKey);
        return;
    }
    if (handleFullscreenKey(event.keysym, event.repeat)) return;
    if (isKeyboardOpen && key == SDLK_BACKSPACE) Input::text("\b");
    if (isKeyboardOpen && key == SDLK_RETURN) Input::text("\n");
}

void Window::handle(const SDL_Event& event) {
    const bool isInput = event.type >= SDL_KEYDOWN && event.type < SDL_CLIPBOARDUPDATE;  // key, mouse, finger
    if (isInput) lastInputTime = SDL_GetTicks();
    switch (event.type) {
        case SDL_QUIT: open = false; break;
        case SDL_KEYUP:
        case SDL_KEYDOWN: handleKey(event.key); break;
        case SDL_TEXTINPUT:
            typedText += event.text.text;  // long texts arrive in pieces, which may split a character
            Input::text(engine::takeJavaText(typedText));
            break;
        case SDL_TEXTEDITING: showComposedLetters(event.edit.text); break;
        case SDL_TEXTEDITING_EXT:
            showComposedLetters(event.editExt.text);
            SDL_free(event.editExt.text);
            break;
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
        default: handlePointer(event);
    }
}

// --- Touches

// `touches` belongs to the main loop, so other threads send it an event.
void Window::loseTouches() {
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
    if (phase == TouchPhase::Began || touches.contains(fingerId)) touches[fingerId] = position;
}

void Window::handlePointer(const SDL_Event& event) {
    const engine::Size frame = View::getFrameSize(), size = sizeInMouseUnits(window);
    auto toDesign = [&](int x, int y) {
        return View::toDesign({static_cast<float>(x) * frame.width / size.width,
                               static_cast<float>(y) * frame.height / size.height});
    };
    auto passMouse = [&](TouchPhase phase, int x, int y) { passTouch(mouseId, phase, toDesign(x, y)); };
    auto passFinger = [&](TouchPhase phase) {
        passTouch(static_cast<int>(event.tfinger.fingerId & 0xffff), phase,
                  View::toDesign({event.tfinger.x * frame.width, event.tfinger.y * frame.height}));
    };
    const bool isLeft = event.button.button == SDL_BUTTON_LEFT;
    switch (event.type) {
        case SDL_MOUSEBUTTONDOWN:
            if (isLeft) passMouse(TouchPhase::Began, event.button.x, event.button.y);
            return;
        case SDL_MOUSEBUTTONUP:
            if (isLeft) passMouse(TouchPhase::Ended, event.button.x, event.button.y);
            return;
        case SDL_MOUSEMOTION:
            if (event.motion.state & SDL_BUTTON_LMASK)
                passMouse(TouchPhase::Moved, event.motion.x, event.motion.y);
            return;
        case SDL_MOUSEWHEEL: {
            int x = 0, y = 0;
            SDL_GetMouseState(&x, &y);
            return Input::wheel(toDesign(x, y), event.wheel.preciseY * pointsPerNotch);
        }
        case SDL_FINGERDOWN: return passFinger(TouchPhase::Began);
        case SDL_FINGERMOTION: return passFinger(TouchPhase::Moved);
        case SDL_FINGERUP: return passFinger(TouchPhase::Ended);
        default: return;
    }
}

// --- Typed text

// Opens the keyboard of a phone, or the input method of a desktop, when the player taps a text field, and
// closes it afterwards.
void Window::updateKeyboard() {
    const bool hasPlayerClosedIt = isKeyboardOpen && !SDL_IsTextInputActive();
    if (hasPlayerClosedIt) Input::text("\n");  // ends the input
    const bool isKeyboardNeeded = Input::hasTextReader();
    if (isKeyboardNeeded == isKeyboardOpen) return;
    isKeyboardOpen = isKeyboardNeeded;
    if (!isKeyboardNeeded) {
        SDL_StopTextInput();
        return;
    }
    const SDL_Rect box = textBoxInWindow();
    SDL_SetTextInputRect(&box);
    SDL_StartTextInput();
    // Some input methods only now send the letters that were being composed in the previous text field. That
    // field already contains them, so they are dropped.
    SDL_PumpEvents();
    SDL_FlushEvents(SDL_TEXTEDITING, SDL_TEXTINPUT);
}

// Returns the area of the open text field in the units that SDL uses for the mouse.
SDL_Rect Window::textBoxInWindow() const {
    const engine::Rect box = Input::getTextBox();
    const engine::Size frame = View::getFrameSize(), size = sizeInMouseUnits(window);
    auto toWindow = [&](float x, float y) {
        const engine::Vec2 pixel = View::toFrame({x, y});
        return SDL_Point{static_cast<int>(pixel.x * size.width / frame.width),
                         static_cast<int>(pixel.y * size.height / frame.height)};
    };
    const SDL_Point upperLeft = toWindow(box.getMinX(), box.getMaxY()),
                    lowerRight = toWindow(box.getMaxX(), box.getMinY());
    return {upperLeft.x, upperLeft.y, lowerRight.x - upperLeft.x, lowerRight.y - upperLeft.y};
}
