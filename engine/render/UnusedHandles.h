#pragma once

#include <vector>

namespace engine {

// A texture or shader program on the graphics card whose owner no longer exists. Only the renderer may call
// the graphics library, so it deletes these objects before its next frame.
struct UnusedHandle {
    int context;  // the renderer's number; handles of earlier renderers are no longer valid
    unsigned handle;
    int slot = -1;  // -1 if the picture does not share a page
};

// The lists are never deleted, because static objects may still own pictures when the program ends.
inline std::vector<UnusedHandle>& unusedTextures() {
    static auto* list = new std::vector<UnusedHandle>;
    return *list;
}
inline std::vector<UnusedHandle>& unusedPrograms() {
    static auto* list = new std::vector<UnusedHandle>;
    return *list;
}

}  // namespace engine
