#pragma once

#include <string>

struct SDL_Window;
union SDL_Event;

// Passes typed text from the keyboard of a phone or the input method of a desktop to the game.
class TextInput {
public:
    // Returns false if the event is not about text.
    bool handle(const SDL_Event&);
    void pressKey(int key) const;  // an `SDL_Keycode`
    // Opens the keyboard when the player taps a text field, and closes it afterwards. Must be called after
    // each frame.
    void update(SDL_Window* window);

private:
    bool isOpen = false;
    std::string typedText;  // half of a character whose other half has not arrived yet
};
