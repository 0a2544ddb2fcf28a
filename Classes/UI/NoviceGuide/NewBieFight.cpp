// When the arena and the ladder have just been unlocked, this guide points at their entrances in the hub. It
// has no words, and the player can touch everything.

#include "Parse/CGameData.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScreenGuides.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/skeleton/Spine.h"

namespace {

// The values of `MaskLayer::guideStep`.
constexpr int stepWithHands = 1, lastStep = 2;

// Shows a hand that taps on a place over and over, with a ripple around the place. The tag of the ripple is
// `handTag` + 1.
void pointAt(Node* screen, Vec2 place, int handTag) {
    constexpr Vec2 middle{0.5f, 0.5f};
    constexpr bool isLight = false;
    const WeakPtr<Spine> hand = CREATE_COMMON_SPINE("guide_click", screen, isLight, middle);
    const WeakPtr<Spine> ripple = CREATE_COMMON_SPINE("guide_wave", screen, isLight, middle);
    if (!hand || !ripple) return;
    hand->setPosition(place);
    hand->setLocalZOrder(10);
    hand->setTag(handTag);
    ripple->setPosition(place + Vec2(2, -2));
    ripple->setLocalZOrder(5);
    ripple->setTag(handTag + 1);

    // Each animation starts the other one when it ends.
    hand->setEndListener([ripple](int) {
        if (ripple) ripple->setAnimation(0, "animation", false);
    });
    ripple->setEndListener([hand](int) {
        if (hand) hand->setAnimation(0, "animation", false);
    });
    hand->setAnimation(0, "animation", false);
}

}  // namespace

void NewBieFight::Init(UIBaseLayer* host) {
    FunctionGuide::Init(host);
    auto* mask = MaskLayer::getInstance();
    mask->highlights.clear();
    mask->setCanClick(true);
    mask->guideStep = stepWithHands;
    goOnSoon();
}

void NewBieFight::NewBieStepState(Ref*) {
    const int step = MaskLayer::getInstance()->guideStep;
    if (step == stepWithHands) return showHands();
    if (step == lastStep) finish();
}

void NewBieFight::showHands() {
    if (!hostLayer) return;
    CGameData::getInstance()->guideEndBlocked = false;  // leaving the hub ends the guide
    auto* mask = MaskLayer::getInstance();
    mask->AttachMaskLayer(hostLayer);
    mask->MaskColorVisble(false);
    mask->guideStep = lastStep;
    mask->SetMaskSwallowTouches(false);        // all touches also reach the hub
    mask->SetTouchArea({}, {}, /*eat=*/true);  // a tap must not start the last step
    constexpr Vec2 arena{380, 145}, ladder{960, 145};
    constexpr int arenaHandTag = 1001, ladderHandTag = 1003;
    if (isGuideUnfinished("arena_pve")) pointAt(hostLayer, arena, arenaHandTag);
    if (isGuideUnfinished("pvp")) pointAt(hostLayer, ladder, ladderHandTag);
}

void NewBieFight::finish() {
    CGameData::getInstance()->guideEndBlocked = true;  // leaving the hub must not end the guide again
    MaskLayer::getInstance()->DetachMaskLayer();
}
