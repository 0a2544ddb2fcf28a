#pragma once

#include <memory>

namespace engine {

// Sets the attributes of the next graphics context (see `View::setGLContextAttrs`). Call this before you
// create a window.
void setContextAttributes();

// A graphics context without a window, for tests, scripts and benchmarks. As long as it exists, renderers
// from `makeGlesRenderer` draw into it.
class Offscreen {
public:
    static std::unique_ptr<Offscreen> create(int width, int height);  // null if OpenGL is not available
    ~Offscreen();

private:
    Offscreen() = default;
    void* window = nullptr;
    void* context = nullptr;
};

}  // namespace engine
