#pragma once

#include "Prelude.h"
#include "engine/scene/Node.h"

// The lamp in the upper left corner of many screens. It is lit as the screen opens, then burns; whoever
// touches it makes it flare up.
class Lamp : public Node {
public:
    // The area is a widget of the layout that only says where a touch counts.
    static Lamp* create(Node* area);
    using Node::init;
    bool init(Node* area);

    void touch(Vec2 place);  // does nothing beside the lamp, and while it flares

private:
    void burn(bool on);

    WeakPtr<Node> area;
    WeakPtr<Spine> stand, flame, flare;
    bool isFlaring = false;
};
