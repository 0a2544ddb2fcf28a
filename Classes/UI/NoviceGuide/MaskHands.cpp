// The hands on the tutorial's mask, which show the player how to drag something or where to tap.

#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/UIBaseLayer.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr int dragTag = 632;
constexpr Vec2 middle{0.5f, 0.5f};
// Puts the finger on the target, not the middle of the picture.
constexpr Vec2 fingertipOffset{-10, 0};

Spine* addSpine(const char* name, Node* parent, Vec2 place, int z) {
    constexpr bool isLight = false;
    Spine* spine = CREATE_COMMON_SPINE(name, parent, isLight, middle);
    if (!spine) return nullptr;
    spine->setPosition(place);
    spine->setLocalZOrder(z);
    return spine;
}

}  // namespace

void MaskLayer::AttachMoveHand(Vec2 start, Vec2 offset, float seconds) {
    drag(start, offset, seconds, DragStyle::Short);
}

void MaskLayer::AttachLongMoveHand(Vec2 start, Vec2 offset, float seconds) {
    drag(start, offset, seconds, DragStyle::Long);
}

// Shows a hand that presses, moves and releases, over and over. In a long drag, the animation of the moving
// hand is slower and does not repeat.
void MaskLayer::drag(Vec2 start, Vec2 offset, float seconds, DragStyle style) {
    if (moveHand || !maskRoot) return;
    dragFrom = start;  // for the simulated players of the tests
    dragTo = start + offset;
    const Vec2 handStart = start + fingertipOffset;
    moveHand = addSpine("guide_clickmove", maskRoot, handStart, 10);
    if (!moveHand) return;
    const WeakPtr<Spine> hand = moveHand.get();
    auto press = [hand, handStart] {
        if (!hand) return;
        hand->stopAllActions();
        hand->setPosition(handStart);
        hand->setAnimation(0, "animation1", false);
    };
    auto move = [hand, offset, seconds, style] {
        if (!hand) return;
        if (style == DragStyle::Long) hand->setTimeScale(0.8f);
        const bool repeats = style == DragStyle::Short;
        hand->setAnimation(0, "animation2", repeats);
        hand->runAction(moveBy(seconds, offset));
    };
    auto release = [hand] {
        if (!hand) return;
        hand->setTimeScale(1);
        hand->setAnimation(0, "animation3", false);
    };
    Action* course =
        forever(sequence(call(press), wait(0.5f), call(move), wait(seconds), call(release), wait(0.3f)));
    course->setTag(dragTag);
    maskRoot->runAction(course);  // not on the hand, because `press` stops all its actions
}

void MaskLayer::DetachMoveHand() {
    if (!moveHand) return;
    if (maskRoot) maskRoot->stopActionByTag(dragTag);
    moveHand->removeFromParent();
    moveHand = nullptr;
}

// Shows a hand that taps, then a ripple where it has tapped, over and over.
void MaskLayer::AttachClickHand(Vec2 position) {
    if (clickHand || !maskRoot) return;
    clickHand = addSpine("guide_click", maskRoot, position, 10);
    clickWave = addSpine("guide_wave", maskRoot, position + Vec2(2, -2), 5);
    if (!clickHand || !clickWave) return DetachClickHand();
    // Each animation starts the other one when it ends.
    clickHand->setEndListener([this](int) {
        if (clickWave) clickWave->setAnimation(0, "animation", false);
    });
    clickWave->setEndListener([this](int) {
        if (clickHand) clickHand->setAnimation(0, "animation", false);
    });
    clickHand->setAnimation(0, "animation", false);
}

void MaskLayer::DetachClickHand() {
    if (clickHand) clickHand->removeFromParent();
    if (clickWave) clickWave->removeFromParent();
    clickHand = nullptr;
    clickWave = nullptr;
}
