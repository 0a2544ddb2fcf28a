#pragma once

#include <memory>

namespace engine {

// Asks for a context as the game wants it (`View::setGLContextAttrs`), before its window is made.
void wishForGraphics();

// A graphics context without any display, for programs that draw nobody's screen: tests, scripts, figures.
// While it lives, `makeGlesRenderer` draws into it.
class Offscreen {
public:
    static std::unique_ptr<Offscreen> create(int width, int height);  // null when the machine cannot draw
    ~Offscreen();

private:
    Offscreen() = default;
    void* window = nullptr;
    void* context = nullptr;
};

}  // namespace engine
