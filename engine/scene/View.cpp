#include "engine/scene/View.h"

#include <algorithm>

#include "engine/scene/Director.h"

namespace engine {
namespace {

struct ViewState {
    GLContextAttrs attributes;
    std::string title;
    Size frame{1334, 750};
    bool exists = false;
};

ViewState& view() {
    static auto* state = new ViewState;
    return *state;
}

}  // namespace

void View::setGLContextAttrs(const GLContextAttrs& attributes) {
    view().attributes = attributes;
}

const GLContextAttrs& View::getGLContextAttrs() {
    return view().attributes;
}

bool View::exists() {
    return view().exists;
}

void View::create(const std::string& title) {
    view().exists = true;
    view().title = title;
}

void View::setFrameSize(Size pixels) {
    view().frame = pixels;
}

Size View::getFrameSize() {
    return view().frame;
}

const std::string& View::getTitle() {
    return view().title;
}

void View::setDesignResolutionShowAll(Size design) {
    Director::getInstance()->setDesignSize(design);
}

Rect View::viewport() {
    Size design = Director::getInstance()->getVisibleSize();
    Size frame = view().frame;
    float scale = std::min(frame.width / design.width, frame.height / design.height);
    Size shown = design * scale;
    return {(frame.width - shown.width) / 2, (frame.height - shown.height) / 2, shown.width, shown.height};
}

Vec2 View::toDesign(Vec2 pixel) {
    Rect shown = viewport();
    Size design = Director::getInstance()->getVisibleSize();
    if (shown.size.width <= 0) return {};
    float scale = design.width / shown.size.width;
    const float fromBottom = view().frame.height - pixel.y;
    return Vec2(pixel.x - shown.origin.x, fromBottom - shown.origin.y) * scale;
}

Vec2 View::toFrame(Vec2 point) {
    const Rect shown = viewport();
    const float scale = shown.size.width / Director::getInstance()->getVisibleSize().width;
    return {shown.origin.x + point.x * scale, view().frame.height - shown.origin.y - point.y * scale};
}

}  // namespace engine
