#pragma once

#include <string>

#include "UI/UIBaseLayer.h"

// A chest of this quality, "a" to "d", was won: it bursts in, shows itself and flies off to the others.
class ChestBoxShow : public UIBaseLayer {
public:
    static ChestBoxShow* create(const std::string& quality);
    using Layer::init;
    bool init(const std::string& quality);

private:
    void appear(Node* layout);
    void flyAway(Node* layout);
};
