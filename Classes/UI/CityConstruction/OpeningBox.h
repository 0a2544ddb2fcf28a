#pragma once

#include "Prelude.h"
#include "engine/scene/Node.h"

// A box that was just won. It jumps out of its place into the middle of the screen, swells, trembles and
// opens; there it shines until somebody takes it away.
class OpeningBox : public Node {
public:
    static OpeningBox* create(Vec2 from);
    using Node::init;
    bool init(Vec2 from);

    bool isOpen() const { return hasOpened; }

private:
    void addBox(Vec2 from);
    void addBurst();

    bool hasOpened = false;
};
