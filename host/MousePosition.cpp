/*
 * Both conversions go through the frame's pixels: each axis is scaled by the ratio of frame size
 * to window size, and View does the rest.
 */
#include "host/MousePosition.h"

#include "engine/scene/View.h"

using engine::View;

namespace {

engine::Size sizeInMouseUnits(SDL_Window* window) {
    int width = 1, height = 1;
    SDL_GetWindowSize(window, &width, &height);
    return {static_cast<float>(width), static_cast<float>(height)};
}

}  // namespace

engine::Vec2 pointAt(SDL_Point mousePosition, SDL_Window* window) {
    const engine::Size pixels = View::getFrameSize(), units = sizeInMouseUnits(window);
    // With a frame 1600 pixels wide and a window 800 units wide, x = 100 becomes pixel 200.
    return View::toDesign({static_cast<float>(mousePosition.x) * pixels.width / units.width,
                           static_cast<float>(mousePosition.y) * pixels.height / units.height});
}

SDL_Point mousePositionAt(engine::Vec2 point, SDL_Window* window) {
    const engine::Size pixels = View::getFrameSize(), units = sizeInMouseUnits(window);
    const engine::Vec2 pixel = View::toFrame(point);
    // The casts drop the fraction, so 100.9 becomes 100.
    return {static_cast<int>(pixel.x * units.width / pixels.width),
            static_cast<int>(pixel.y * units.height / pixels.height)};
}
