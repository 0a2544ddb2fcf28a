/*
 * Adds up the time of each step, passes it to `update` as progress and returns what is left over
 * at the end.
 */
#include "engine/scene/Actions.h"

#include <algorithm>

namespace engine {

Action* Action::claim() {
    Action* claimed = this;
    if (isClaimed) {
        claimed = clone();
        claimed->tag = tag;
    }
    claimed->isClaimed = true;
    return claimed;
}

bool ActionInterval::initWithDuration(float seconds) {
    duration = std::max(0.0f, seconds);
    return true;
}

void ActionInterval::startWithTarget(Node* node) {
    Action::startWithTarget(node);
    // Lets `Repeat` run the same object again from the beginning.
    elapsed = 0;
}

std::optional<float> ActionInterval::step(float seconds) {
    constexpr double toleranceSeconds = 0.0005;  // sums of frame times are slightly inexact
    elapsed += seconds;
    const double secondsLeft = elapsed - duration;
    if (secondsLeft < -toleranceSeconds) {
        // In a sequence, the previous part may hand over slightly negative time, such as -0.0004
        // s, so progress is kept from falling below 0.
        update(static_cast<float>(std::max(0.0, elapsed / duration)));
        return std::nullopt;
    }
    update(1);
    return static_cast<float>(secondsLeft);
}

}  // namespace engine
