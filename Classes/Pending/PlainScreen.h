#pragma once

#include <string>

#include "UI/UIBaseLayer.h"

// Stands in for a screen that is not built yet: its number, its name and a way to the hub.
class PlainScreen : public UIBaseLayer {
public:
    static PlainScreen* create(int stage, const std::string& name);
    using Layer::init;
    bool init(int stage, const std::string& name);

private:
    Text* addText(const std::string& words, float size, float y);
};
