#pragma once

#include <string>

#include "engine/base/Geometry.h"

// One piece of a rich text: words in one style, or the name of a picture.
struct RichData {
    engine::Color3B color;
    float alpha = 255;
    bool deleteline = false, bold = false, underline = false, italics = false;
    bool isText = true;
    std::string content;
};
