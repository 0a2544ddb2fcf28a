#pragma once

#include "engine/scene/Node.h"

namespace engine {

// A node as large as the screen, for a screen or a pop-up: its lower left corner stands at its position,
// and it turns and grows about its centre.
class Layer : public Node {
public:
    static Layer* create();
    Layer();
};

}  // namespace engine
