#pragma once

#include <vector>

namespace engine {

// Names of things on the graphics card whose owner is gone. The renderer of their context gives them back:
// nobody else may call the graphics library.
struct LostHandle {
    int context;
    unsigned handle;
    int slot = -1;  // of a texture that several pictures share
};

std::vector<LostHandle>& lostTextures();
std::vector<LostHandle>& lostPrograms();

// Renderers that draw; without any, no picture has to be decoded.
int& livingRenderers();

}  // namespace engine
