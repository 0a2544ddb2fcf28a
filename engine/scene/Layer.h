#pragma once

#include "engine/scene/Node.h"

namespace engine {

// A node as large as the screen, used for screens and pop-ups. Its position is that of its lower left corner,
// but it is scaled and rotated about its centre.
class Layer : public Node {
public:
    static Layer* create();
    Layer();
};

}  // namespace engine
