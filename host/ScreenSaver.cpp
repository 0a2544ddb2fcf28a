#include "host/ScreenSaver.h"

#include <SDL.h>

#include "engine/base/Errand.h"

void ScreenSaver::noteActivity() {
    lastActivity = SDL_GetTicks();
}

void ScreenSaver::update(bool isGameVisible) {
    constexpr Uint32 longestIdleTime = 10 * 60 * 1000;  // milliseconds
    // The display also stays on during downloads, because a phone stops them when it turns off its display.
    if (engine::Errand::underWay() > 0) noteActivity();
    const bool isPlaying = isGameVisible && SDL_GetTicks() - lastActivity < longestIdleTime;
    if (isPlaying) {
        SDL_DisableScreenSaver();
    } else {
        SDL_EnableScreenSaver();
    }
}
