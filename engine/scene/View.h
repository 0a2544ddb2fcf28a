#pragma once

#include <string>

#include "engine/base/Geometry.h"

namespace engine {

struct GLContextAttrs {
    int redBits = 8, greenBits = 8, blueBits = 8, alphaBits = 8, depthBits = 24, stencilBits = 8;
};

// The window or phone screen that the host offers. The game creates one only where the host has none.
class View {
public:
    static void setGLContextAttrs(const GLContextAttrs&);
    static const GLContextAttrs& getGLContextAttrs();

    static bool exists();
    static void create(const std::string& title);
    static void setFrameSize(Size pixels);
    static Size getFrameSize();
    static const std::string& getTitle();
    // The whole design area stays visible, scaled evenly; borders fill the rest.
    static void setDesignResolutionShowAll(Size design);
    // From a pixel of the frame, counted from its upper left corner, to a point of the design.
    static Vec2 toDesign(Vec2 pixel);
    static Vec2 toFrame(Vec2 point);  // and back
    // The part of the frame, in pixels from its lower left corner, that the design fills.
    static Rect viewport();
};

}  // namespace engine
