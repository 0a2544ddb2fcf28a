// The hands on the tutorial's mask, which show the player how to drag something or where to tap.

#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/TappingHand.h"
#include "UI/UIBaseLayer.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

// Moves the dragging hand so that its fingertip, not the centre of its picture, is on the target.
constexpr Vec2 dragHandOffset{-10, 0};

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
    const Vec2 handStart = start + dragHandOffset;
    Spine* hand = CREATE_COMMON_SPINE("guide_clickmove", maskRoot);
    if (!hand) return;
    moveHand = hand;
    hand->setPosition(handStart);
    hand->setLocalZOrder(10);
    // These functions run as actions of the hand, so they never use it after its deletion.
    const auto press = [hand, handStart] {
        hand->setPosition(handStart);
        hand->playOnce("animation1");
    };
    const auto startMoving = [hand, style] {
        if (style == DragStyle::Long) hand->setTimeScale(0.8f);
        const bool repeats = style == DragStyle::Short;
        hand->setAnimation(0, "animation2", repeats);
    };
    const auto release = [hand] {
        hand->setTimeScale(1);
        hand->playOnce("animation3");
    };
    hand->runAction(forever(sequence(call(press), wait(0.5f), call(startMoving), moveBy(seconds, offset),
                                     call(release), wait(0.3f))));
}

void MaskLayer::DetachMoveHand() {
    if (!moveHand) return;
    moveHand->removeFromParent();
    moveHand = nullptr;
}

void MaskLayer::AttachClickHand(Vec2 position) {
    if (clickHand || !maskRoot) return;
    const auto [hand, ripple] = addTappingHand(maskRoot, position);
    clickHand = hand;
    clickWave = ripple;
}

void MaskLayer::DetachClickHand() {
    if (clickHand) clickHand->removeFromParent();
    if (clickWave) clickWave->removeFromParent();
    clickHand = nullptr;
    clickWave = nullptr;
}
