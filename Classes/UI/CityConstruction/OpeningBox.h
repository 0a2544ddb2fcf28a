#pragma once

#include "Prelude.h"
#include "engine/scene/Node.h"

// The animation of a box that the player has just won. The box jumps from its place to the middle of the
// screen, swells, trembles and opens. Then it shines until the screen removes this node.
class OpeningBox : public Node {
public:
    static OpeningBox* create(Vec2 from);
    using Node::init;
    bool init(Vec2 from);

    bool isOpen() const { return hasOpened; }

private:
    void addBox(Vec2 from);
    void addLights();

    bool hasOpened = false;
};
