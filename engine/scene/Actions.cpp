#include "engine/scene/Actions.h"

#include <algorithm>

namespace engine {

Action* Action::claim() {
    Action* mine = this;
    if (used) {
        mine = clone();
        mine->tag = tag;
    }
    mine->used = true;
    return mine;
}

bool ActionInterval::initWithDuration(float seconds) {
    duration = std::max(0.0f, seconds);
    return true;
}

void ActionInterval::startWithTarget(Node* node) {
    Action::startWithTarget(node);
    elapsed = 0;
}

float ActionInterval::step(float seconds) {
    constexpr double tolerance = 0.0005;
    elapsed += seconds;
    double left = elapsed - duration;
    if (left < -tolerance) {
        update(static_cast<float>(std::max(0.0, elapsed / duration)));
        return unfinished;
    }
    update(1);
    return static_cast<float>(left);
}

}  // namespace engine
