// Simulates a finger on the touch screen, frame by frame.
#include "host/Finger.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Director.h"
#include "engine/scene/Node.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "host/NodeTree.h"

using engine::Input;
using engine::TouchPhase;

namespace {

constexpr int fingerId = 0;
constexpr int framesPerSecond = 60;
constexpr int tapFrames = 4;  // length of a tap

}  // namespace

engine::Vec2 middleOf(const engine::Node* node) {
    const engine::Size size = node->getContentSize();
    return node->convertToWorldSpace({size.width / 2, size.height / 2});
}

void Finger::press(engine::Vec2 point) {
    position = point;
    Input::touch(fingerId, TouchPhase::Began, position);
    frame();
}

void Finger::moveTo(engine::Vec2 point, double seconds) {
    const engine::Vec2 from = position;
    const int frames = std::max(1, static_cast<int>(std::lround(seconds * framesPerSecond)));
    for (int i = 1; i <= frames; ++i) {
        const float progress = static_cast<float>(i) / static_cast<float>(frames);
        Input::touch(fingerId, TouchPhase::Moved, from + (point - from) * progress);
        frame();
    }
    position = point;
}

void Finger::lift() {
    Input::touch(fingerId, TouchPhase::Ended, position);
    frame();
}

void Finger::tap(engine::Vec2 point) {
    press(point);
    for (int i = 1; i < tapFrames; ++i) frame();
    lift();
}

void Finger::drag(const Stroke& stroke, double seconds) {
    if (stroke.from == stroke.to) return tap(stroke.from);  // a stroke without movement is a tap
    press(stroke.from);
    moveTo(stroke.to, seconds);
    lift();
}

// All events arrive within the next frame, as on a slow phone.
void Finger::flick(const Stroke& stroke) {
    Input::touch(fingerId, TouchPhase::Began, stroke.from);
    if (stroke.to != stroke.from) Input::touch(fingerId, TouchPhase::Moved, stroke.to);
    Input::touch(fingerId, TouchPhase::Ended, stroke.to);
}

bool tapFirstVisible(const std::vector<const char*>& buttons) {
    for (const char* name : buttons) {
        const engine::Node* button = findShown(engine::Director::getInstance()->getRunningScene(), name);
        if (!button) continue;
        Input::cancelTouches();  // a card that is being dragged blocks the buttons
        Finger::flick({middleOf(button), middleOf(button)});
        return true;
    }
    return false;
}
