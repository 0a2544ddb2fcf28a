// When the arena and the ladder have just been unlocked, this guide points at their entrances in the hub. It
// has no words, and the player can touch everything.

#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScreenGuides.h"
#include "UI/NoviceGuide/TappingHand.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/skeleton/Spine.h"

namespace {

// The values of `MaskLayer::guideStep`.
constexpr int stepWithHands = 1;
constexpr int lastStep = 2;  // starts when a screen calls `continueGuide`

struct PointerTags {
    int hand, ripple;
};

void pointAt(Node* screen, Vec2 place, PointerTags tags) {
    const auto [hand, ripple] = addTappingHand(screen, place);
    if (!hand) return;
    hand->setTag(tags.hand);
    ripple->setTag(tags.ripple);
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
    endWhenPlayerLeaves();
    auto* mask = MaskLayer::getInstance();
    mask->AttachMaskLayer(hostLayer);
    mask->MaskColorVisble(false);
    mask->guideStep = lastStep;
    mask->SetMaskSwallowTouches(false);        // all touches also reach the hub
    mask->SetTouchArea({}, {}, /*eat=*/true);  // a tap must not start the last step
    constexpr Vec2 arena{380, 145}, ladder{960, 145};
    if (isGuideUnfinished("arena_pve")) pointAt(hostLayer, arena, {.hand = 1001, .ripple = 1002});
    if (isGuideUnfinished("pvp")) pointAt(hostLayer, ladder, {.hand = 1003, .ripple = 1004});
}

void NewBieFight::finish() {
    keepWhenPlayerLeaves();
    MaskLayer::getInstance()->DetachMaskLayer();
}
