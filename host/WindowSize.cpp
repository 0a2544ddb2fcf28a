/*
 * Chooses the size of a new window and remembers it between runs. `forNewWindow` prefers the
 * stored size and falls back to `sizeFor` if that is missing or exceeds the desktop. `note` keeps
 * the latest ordinary size, and `save` writes it under the keys that `forNewWindow` reads.
 */
#include "host/WindowSize.h"

#include <SDL.h>

#include <algorithm>

#include "engine/io/KeyValueStore.h"
#include "engine/scene/Director.h"

namespace {

constexpr const char *widthKey = "windowwidth", *heightKey = "windowheight";

// Returns a size two thirds as high as the desktop, but at least 640 pixels high if the desktop has room for
// that.
WindowSize sizeFor(const SDL_Rect& desktop) {
    constexpr int goodHeight = 640, titleBarAndPanel = 128;
    constexpr float largestShareOfWidth = 0.95f;
    const engine::Size design = engine::Director::getInstance()->getVisibleSize();
    // For a desktop 1080 high, this is min(640, 952) = 640, and the height becomes max(640, 720) =
    // 720. At 700 high, only 572 fit, which still exceeds two thirds, 466.
    const int leastHeight = std::min(goodHeight, desktop.h - titleBarAndPanel);
    const int height = std::max(leastHeight, desktop.h * 2 / 3);
    const float scale = std::min(static_cast<float>(height) / design.height,
                                 static_cast<float>(desktop.w) * largestShareOfWidth / design.width);
    return {.width = static_cast<int>(design.width * scale),
            .height = static_cast<int>(design.height * scale)};
}

}  // namespace

WindowSize WindowSize::forNewWindow() {
    // These values remain if SDL cannot tell the bounds.
    SDL_Rect desktop{0, 0, 1920, 1080};
    SDL_GetDisplayBounds(0, &desktop);
    auto* store = engine::KeyValueStore::getInstance();
    const WindowSize last{.width = store->getInt(widthKey), .height = store->getInt(heightKey)};
    const bool isUsable =
        last.width > 0 && last.height > 0 && last.width <= desktop.w && last.height <= desktop.h;
    return isUsable ? last : sizeFor(desktop);
}

void WindowSize::note(SDL_Window* window) {
    constexpr Uint32 otherStates = SDL_WINDOW_FULLSCREEN | SDL_WINDOW_MAXIMIZED | SDL_WINDOW_MINIMIZED;
    if (!(SDL_GetWindowFlags(window) & otherStates)) SDL_GetWindowSize(window, &width, &height);
}

void WindowSize::save() const {
    // No size was noted, so one stored earlier is kept.
    if (width == 0) return;
    engine::KeyValueStore::getInstance()->setInt(widthKey, width);
    engine::KeyValueStore::getInstance()->setInt(heightKey, height);
}
