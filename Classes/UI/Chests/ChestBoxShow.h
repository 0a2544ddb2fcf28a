#pragma once

#include <string>

#include "UI/UIBaseLayer.h"

// A chest of this quality, "a" to "d", was won: it bursts in, shows itself and flies to its place.
// Then it tells its opener, who has its picture there.
class ChestBoxShow : public UIBaseLayer {
public:
    static ChestBoxShow* create(const std::string& quality, Vec2 place);
    using Layer::init;
    bool init(const std::string& quality, Vec2 place);

private:
    void appear(Node* layout);
    void flyAway(Node* layout, Vec2 place);
    void land();
};
