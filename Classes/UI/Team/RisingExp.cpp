/*
 * Shows an `ExpBar` on the parent panel and advances it by one point per timer tick. A new level
 * stops the timer, and `rise` starts it again after a pause. The progress stays in `bar`, while
 * the widgets are looked up in the parent on every call, so the node needs its parent before
 * `show` or `rise`.
 */
#include "UI/Team/RisingExp.h"

#include "UI/ScreenTools.h"
#include "engine/ui/LoadingBar.h"

namespace {

constexpr float secondsPerPoint = 0.1f, fullBarSeconds = 0.5f;
constexpr const char *fullBarLight = "interface_settlement05", *newLevelLight = "interface_settlement04";

}  // namespace

RisingExp* RisingExp::create(const ExpBar& bar) {
    return autoreleased(new RisingExp(bar));
}

void RisingExp::show() {
    setText(getParent(), "fnt_LV", std::to_string(bar.level()));
    if (auto* picture = find<LoadingBar>(getParent(), "LoadingBar_JY")) {
        picture->setPercent(static_cast<float>(bar.percent()));
    }
}

void RisingExp::rise() {
    schedule(&RisingExp::addPoint, secondsPerPoint);
}

void RisingExp::addPoint(float) {
    switch (bar.step()) {
        case ExpBar::Done: unschedule(&RisingExp::addPoint); break;
        case ExpBar::Rises: show(); break;
        case ExpBar::LevelGained: pauseAtFullBar(); break;
    }
}

// The player has reached a new level. The bar stays full for a moment before it starts again from empty.
void RisingExp::pauseAtFullBar() {
    // `bar` already holds the new level with no points gained, so `show` has to wait until the
    // pause ends.
    unschedule(&RisingExp::addPoint);
    playSpine(fullBarLight, getParent(), {.place = Vec2(360, 240), .isLight = true});
    callAfter(fullBarSeconds, [this] {
        playSpine(newLevelLight, getParent(), {.place = Vec2(260, 240), .isLight = true});
        show();
        rise();
    });
}
