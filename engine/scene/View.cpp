// Describes the window that the host opens: its title, its size and the position of the picture in it. The
// game's design has a fixed size in points. It is scaled to fit into the window, with bars at the sides if
// the aspect ratios differ.
#include "engine/scene/View.h"

#include <algorithm>

#include "engine/scene/Director.h"

namespace engine {
namespace {

struct ViewState {
    GLContextAttrs attributes;
    std::string title;
    Size frame{1334, 750};  // of the window, in pixels
    bool exists = false;
};

ViewState& state() {
    static auto* view = new ViewState;  // never deleted, so that it outlives all static objects
    return *view;
}

Size designSize() {
    return Director::getInstance()->getVisibleSize();
}

// Returns the number of pixels per point of the design. The size of the design is never 0.
float scale() {
    const Size frame = state().frame, design = designSize();
    return std::min(frame.width / design.width, frame.height / design.height);
}

}  // namespace

void View::setGLContextAttrs(const GLContextAttrs& attributes) {
    state().attributes = attributes;
}

const GLContextAttrs& View::getGLContextAttrs() {
    return state().attributes;
}

bool View::exists() {
    return state().exists;
}

void View::create(const std::string& title) {
    state().exists = true;
    state().title = title;
}

void View::setFrameSize(Size pixels) {
    state().frame = pixels;
}

Size View::getFrameSize() {
    return state().frame;
}

const std::string& View::getTitle() {
    return state().title;
}

void View::setDesignResolutionShowAll(Size design) {
    Director::getInstance()->setDesignSize(design);
}

Rect View::viewport() {
    const Size frame = state().frame, shown = designSize() * scale();
    return {(frame.width - shown.width) / 2, (frame.height - shown.height) / 2, shown.width, shown.height};
}

// Pixels are counted from the upper left corner of the window, points from the lower left corner of the
// design.
Vec2 View::toDesign(Vec2 pixel) {
    if (scale() <= 0) return {};  // the window is minimised
    const Vec2 lowerLeft = viewport().origin;
    return Vec2(pixel.x - lowerLeft.x, state().frame.height - pixel.y - lowerLeft.y) / scale();
}

Vec2 View::toFrame(Vec2 point) {
    const Vec2 lowerLeft = viewport().origin;
    return {lowerLeft.x + point.x * scale(), state().frame.height - lowerLeft.y - point.y * scale()};
}

}  // namespace engine
