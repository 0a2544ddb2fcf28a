#pragma once

#include <string>

#include "UI/UIBaseLayer.h"

// Shows a chest that the player has just won. The chest bursts in, stays for a moment and flies to `target`.
// Then this pop-up calls back the screen that opened it, and closes.
class ChestBoxShow : public UIBaseLayer {
public:
    static ChestBoxShow* create(const std::string& quality, Vec2 target);  // quality: "a" to "d"
    using Layer::init;
    bool init(const std::string& quality, Vec2 target);

private:
    void appear(Node* layout);
    void flyAway(Node* layout, Vec2 target);
    void land();
};
