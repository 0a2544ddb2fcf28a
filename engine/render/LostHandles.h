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

// They outlive every static object, as pictures may.
inline std::vector<LostHandle>& lostTextures() {
    static auto* list = new std::vector<LostHandle>;
    return *list;
}
inline std::vector<LostHandle>& lostPrograms() {
    static auto* list = new std::vector<LostHandle>;
    return *list;
}

}  // namespace engine
