#pragma once

#include <string>

#include "engine/base/Geometry.h"

// A segment of rich text: text in one style, or a picture. `content` is the text or the picture's file name.
struct RichData {
    engine::Color3B color;
    float alpha = 255;
    bool deleteline = false, bold = false, underline = false, italics = false;
    bool isText = true;
    std::string content;
};
