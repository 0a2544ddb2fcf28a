/*
 * Starts SDL's video system with a driver that needs no screen, then opens a hidden window and an
 * OpenGL ES 2 context in it. The destructor takes these down in reverse order, also when `create`
 * gives up halfway.
 */
#include "engine/render/Offscreen.h"

#include <SDL.h>

#include <utility>

#include "engine/base/Log.h"
#include "engine/scene/View.h"

namespace engine {

void setContextAttributes() {
    const GLContextAttrs& bits = View::getGLContextAttrs();
    const std::pair<SDL_GLattr, int> attributes[] = {{SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES},
                                                     {SDL_GL_CONTEXT_MAJOR_VERSION, 2},
                                                     {SDL_GL_CONTEXT_MINOR_VERSION, 0},
                                                     {SDL_GL_RED_SIZE, bits.redBits},
                                                     {SDL_GL_GREEN_SIZE, bits.greenBits},
                                                     {SDL_GL_BLUE_SIZE, bits.blueBits},
                                                     {SDL_GL_ALPHA_SIZE, bits.alphaBits},
                                                     {SDL_GL_DEPTH_SIZE, bits.depthBits},
                                                     {SDL_GL_STENCIL_SIZE, bits.stencilBits}};
    for (auto [name, value] : attributes) SDL_GL_SetAttribute(name, value);
}

std::unique_ptr<Offscreen> Offscreen::create(int width, int height) {
    std::unique_ptr<Offscreen> made(new Offscreen);
    // SDL chooses its driver when video starts, so the hint must come first.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // otherwise Ctrl-C would not end the program
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) {
        // Must follow the start of video, which resets these attributes to their defaults.
        setContextAttributes();
        auto* window = SDL_CreateWindow("", 0, 0, width, height, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
        // Stored before the context is created, so that the destructor closes the window if that
        // fails.
        made->window = window;
        // This also makes the context current, as `makeGlesRenderer` needs.
        if (window) made->context = SDL_GL_CreateContext(window);
    }
    if (made->context) return made;
    log("Cannot draw without a window: %s", SDL_GetError());
    return nullptr;
}

Offscreen::~Offscreen() {
    if (context) SDL_GL_DeleteContext(context);
    if (window) SDL_DestroyWindow(static_cast<SDL_Window*>(window));
    // SDL counts the starts, so video keeps running while other code still uses it.
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

}  // namespace engine
