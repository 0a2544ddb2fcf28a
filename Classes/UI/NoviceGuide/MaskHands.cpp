// The hands that show what to do: one drags, one taps.
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/UIBaseLayer.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr int dragTag = 632;
constexpr Vec2 middle{0.5f, 0.5f};

Spine* addSpine(const char* name, Node* parent, Vec2 place, int z) {
    Spine* spine = CREATE_COMMON_SPINE(name, parent, false, middle);
    if (!spine) return nullptr;
    spine->setPosition(place);
    spine->setLocalZOrder(z);
    return spine;
}

}  // namespace

void MaskLayer::AttachMoveHand(Vec2 start, Vec2 offset, float seconds) {
    drag(start, offset, seconds, true);
}

void MaskLayer::AttachLongMoveHand(Vec2 start, Vec2 offset, float seconds) {
    drag(start, offset, seconds, false);
}

// Presses, moves and lets go, again and again. On a long way the hand keeps still while it moves.
void MaskLayer::drag(Vec2 start, Vec2 offset, float seconds, bool trembles) {
    if (moveHand || !maskRoot) return;
    dragFrom = start;
    dragTo = start + offset;
    start += Vec2(-10, 0);
    moveHand = addSpine("guide_clickmove", maskRoot, start, 10);
    if (!moveHand) return;
    const WeakPtr<Spine> hand = moveHand.get();
    auto press = [hand, start] {
        if (!hand) return;
        hand->stopAllActions();
        hand->setPosition(start);
        hand->setAnimation(0, "animation1", false);
    };
    auto move = [hand, offset, seconds, trembles] {
        if (!hand) return;
        if (!trembles) hand->setTimeScale(0.8f);
        hand->setAnimation(0, "animation2", trembles);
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
    maskRoot->runAction(course);
}

void MaskLayer::DetachMoveHand() {
    if (!moveHand) return;
    if (maskRoot) maskRoot->stopActionByTag(dragTag);
    moveHand->removeFromParent();
    moveHand = nullptr;
}

// Hand and ring take turns: a tap, then its wave.
void MaskLayer::AttachClickHand(Vec2 position) {
    if (clickHand || !maskRoot) return;
    clickHand = addSpine("guide_click", maskRoot, position, 10);
    clickWave = addSpine("guide_wave", maskRoot, position + Vec2(2, -2), 5);
    if (!clickHand || !clickWave) return;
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
