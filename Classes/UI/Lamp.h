#pragma once

#include "Prelude.h"
#include "engine/scene/Node.h"

// The lamp in the upper left corner of many screens. It starts to burn shortly after the screen has opened,
// and flares up when the player touches it.
class Lamp : public Node {
public:
    // `area` is a widget that marks the area for touches. It is never shown.
    static Lamp* create(Node* area);
    using Node::init;
    bool init(Node* area);

    // Adds the lamp to a screen and lets it flare up when `touches` receives a touch on it.
    static void hang(Node* screen, Node* area, TouchListener* touches, int z);
    void touch(Vec2 place);  // ignores touches outside the lamp

private:
    void showFlare(bool on);  // instead of the quiet flame
    void showParts();

    WeakPtr<Node> area;
    WeakPtr<Spine> stand, flame, flare;
    bool isBurning = false, isFlaring = false;
};
