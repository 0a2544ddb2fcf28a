#pragma once

// Keeps the display on while the player is active, and for ten minutes after the last input.
class ScreenSaver {
public:
    void noteActivity();
    // Must be called regularly. `isGameVisible` is false while the game is paused or minimised.
    void update(bool isGameVisible);

private:
    unsigned lastActivity = 0;  // in milliseconds, as returned by `SDL_GetTicks`
};
