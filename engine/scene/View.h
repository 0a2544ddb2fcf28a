#pragma once

#include <string>

#include "engine/base/Geometry.h"

namespace engine {

struct GLContextAttrs {
    int redBits = 8, greenBits = 8, blueBits = 8, alphaBits = 8, depthBits = 24, stencilBits = 8;
};

// The window that the game is drawn to. On a phone, this is the whole screen.
//
// The frame is measured in pixels. The game itself uses points of its design size, for example 1334 x 750,
// which is scaled to fit into the frame.
class View {
public:
    static void setGLContextAttrs(const GLContextAttrs&);
    static const GLContextAttrs& getGLContextAttrs();

    static bool exists();
    static void create(const std::string& title);
    static void setFrameSize(Size pixels);
    static Size getFrameSize();
    static const std::string& getTitle();
    // Shows the whole design area without distorting it. Black borders fill the rest of the frame.
    static void setDesignResolutionShowAll(Size design);
    // Converts between pixels, relative to the upper left corner of the frame, and design points.
    static Vec2 toDesign(Vec2 pixel);
    static Vec2 toFrame(Vec2 point);
    // The part of the frame that shows the design area, in pixels from the lower left corner of the frame.
    static Rect viewport();
};

}  // namespace engine
