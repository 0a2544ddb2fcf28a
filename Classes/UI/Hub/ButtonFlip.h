#pragma once

#include "Prelude.h"
#include "engine/scene/Node.h"

// Turns a button like a card while a finger presses it. Only one button at a time does this.
class ButtonFlip {
public:
    void start(Node* pressed);  // ignored while another button turns
    void stop();
    bool isFlipping() const { return button.get() != nullptr; }

private:
    WeakPtr<Node> button;
    Vec2 place;  // the button's position at rest
};
