#pragma once

#include <string>

#include "engine/base/Geometry.h"

// A part of a rich text: words in one style, or a picture. `content` is the text or the name of the picture.
struct RichData {
    engine::Color3B color;
    float alpha = 255;
    bool deleteline = false, bold = false, underline = false, italics = false;
    bool isText = true;
    std::string content;
};
