#include "host/Finger.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/scene/Node.h"
#include "engine/scene/Touch.h"

using engine::Input;
using engine::TouchPhase;

namespace {

constexpr int tapFrames = 4;  // a quick finger

}  // namespace

engine::Vec2 middleOf(const engine::Node* node) {
    const engine::Size size = node->getContentSize();
    return node->convertToWorldSpace({size.width / 2, size.height / 2});
}

void Finger::press(engine::Vec2 point) {
    place = point;
    Input::touch(0, TouchPhase::Began, place);
    frame();
}

void Finger::moveTo(engine::Vec2 point, double seconds) {
    const engine::Vec2 from = std::exchange(place, point);
    const int steps = std::max(1, static_cast<int>(std::lround(seconds * 60)));
    for (int i = 1; i <= steps; ++i) {
        Input::touch(0, TouchPhase::Moved,
                     from + (point - from) * (static_cast<float>(i) / static_cast<float>(steps)));
        frame();
    }
}

void Finger::lift() {
    Input::touch(0, TouchPhase::Ended, place);
    frame();
}

void Finger::tap(engine::Vec2 point) {
    press(point);
    for (int i = 1; i < tapFrames; ++i) frame();
    lift();
}

void Finger::draw(const Stroke& stroke, double seconds) {
    if (stroke.from == stroke.to) return tap(stroke.from);
    press(stroke.from);
    moveTo(stroke.to, seconds);
    lift();
}

void Finger::flick(const Stroke& stroke) {
    Input::touch(0, TouchPhase::Began, stroke.from);
    if (stroke.to != stroke.from) Input::touch(0, TouchPhase::Moved, stroke.to);
    Input::touch(0, TouchPhase::Ended, stroke.to);
}
