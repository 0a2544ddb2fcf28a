#include "host/TextInput.h"

#include <SDL.h>

#include "engine/base/Utf8.h"
#include "engine/scene/Touch.h"
#include "host/MousePosition.h"

using engine::Input;

namespace {

// Shows letters that the player is still composing. `takeJavaText` strips an incomplete last character.
void showComposedLetters(std::string letters) {
    Input::composedText(engine::takeJavaText(letters));
}

SDL_Rect textBoxIn(SDL_Window* window) {
    const engine::Rect box = Input::getTextBox();
    const SDL_Point upperLeft = mousePositionAt({box.getMinX(), box.getMaxY()}, window),
                    lowerRight = mousePositionAt({box.getMaxX(), box.getMinY()}, window);
    return {upperLeft.x, upperLeft.y, lowerRight.x - upperLeft.x, lowerRight.y - upperLeft.y};
}

}  // namespace

bool TextInput::handle(const SDL_Event& event) {
    switch (event.type) {
        case SDL_TEXTINPUT:
            typedText += event.text.text;  // long texts arrive in pieces, which may split a character
            Input::text(engine::takeJavaText(typedText));
            return true;
        case SDL_TEXTEDITING: showComposedLetters(event.edit.text); return true;
        case SDL_TEXTEDITING_EXT:
            showComposedLetters(event.editExt.text);
            SDL_free(event.editExt.text);
            return true;
        default: return false;
    }
}

void TextInput::pressKey(int key) const {
    if (isOpen && key == SDLK_BACKSPACE) Input::text("\b");
    if (isOpen && key == SDLK_RETURN) Input::text("\n");
}

void TextInput::update(SDL_Window* window) {
    const bool hasPlayerClosedIt = isOpen && !SDL_IsTextInputActive();
    if (hasPlayerClosedIt) Input::text("\n");  // ends the input
    const bool isNeeded = Input::hasTextReader();
    if (isNeeded == isOpen) return;
    isOpen = isNeeded;
    if (!isNeeded) {
        SDL_StopTextInput();
        return;
    }
    const SDL_Rect box = textBoxIn(window);
    SDL_SetTextInputRect(&box);
    SDL_StartTextInput();
    // Drops the letters that were being composed in the previous text field. Some input methods send them
    // only now, although that field already contains them.
    SDL_PumpEvents();
    SDL_FlushEvents(SDL_TEXTEDITING, SDL_TEXTINPUT);
}
