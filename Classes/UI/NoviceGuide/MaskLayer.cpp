#include "UI/NoviceGuide/MaskLayer.h"

#include <utility>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "engine/draw/ClippingNode.h"
#include "engine/draw/ColorLayer.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Touch.h"

MaskLayer::MaskLayer() = default;
MaskLayer::~MaskLayer() = default;

MaskLayer* MaskLayer::getInstance() {
    static auto* mask = new MaskLayer;
    return mask;
}

void MaskLayer::AttachMaskLayer(Node* host) {
    if (maskRoot) return;
    auto* root = make<Layer>();
    maskRoot = root;
    guideStep = 0;

    clipper = ClippingNode::create();
    clipper->setAnchorPoint({0.5f, 0.5f});
    clipper->setInverted(true);
    clipper->setAlphaThreshold(0.2f);
    root->addChild(clipper, 10);
    dimLayer = ColorLayer::create({0, 0, 0, 120});
    clipper->addChild(dimLayer, 1);
    host->addChild(root, 10000);
    auto* shapes = Node::create();
    stencil = shapes;
    clipper->setStencil(shapes);

    auto* listener = TouchListener::create();
    listener->setSwallowTouches(true);
    listener->onTouchBegan = [this](Touch* touch, Event*) { return claimsTouch(touch->getLocation()); };
    root->addListener(listener);
    listener->isTappedAt = [this](Vec2 place) { return isOutside(place); };
    touchListener = listener;
}

// A mask that cannot be tapped lets all touches through.
bool MaskLayer::isOutside(Vec2 place) const {
    return canClick && !touchRect.contains(place);
}

// Starts the next step if the player taps outside `touchRect` and the current step allows it. Returns true if
// the touch must not reach the screen.
bool MaskLayer::claimsTouch(Vec2 place) {
    if (!isOutside(place)) return false;
    // In scripted battles, a double tap must not skip two steps.
    const bool wasStepSkipped = SceneManager::getInctanse()->m_isNewBie && currentStep == guideStep;
    if (eatOutsideTouches || wasStepSkipped) return true;
    currentStep = guideStep;
    MaskCallbackTarget();
    return true;
}

void MaskLayer::SetTouchArea(Vec2 stencilPos, Rect area, bool eat) {
    if (!stencil) return;
    stencil->removeAllChildren();
    stencil->setPosition(stencilPos);
    touchRect = area;
    eatOutsideTouches = eat;
    for (Node* shape : highlights) {
        if (!shape->getParent()) stencil->addChild(shape);
    }
}

void MaskLayer::DetachMaskLayer() {
    if (!maskRoot) return;
    DetachDialogue();
    DetachDialogueNew();
    DetachMoveHand();
    DetachClickHand();
    maskRoot->removeFromParent();
    maskRoot = nullptr;
}

void MaskLayer::SetCurrentStep(int step) {
    currentStep = step;
}

void MaskLayer::SetMaskLayerZorder(int z) {
    if (maskRoot) maskRoot->setLocalZOrder(z);
}

void MaskLayer::SetMaskSwallowTouches(bool swallow) {
    if (touchListener) touchListener->setSwallowTouches(swallow);
}

void MaskLayer::MaskColorVisble(bool visible) {
    if (dimLayer) dimLayer->setVisible(visible);
}

void MaskLayer::setCanClick(bool on) {
    canClick = on;
}

void MaskLayer::MaskUITarget(Callback callback) {
    if (callback) stepCallback = callback;  // the only way to remove it is `forget`
}

void MaskLayer::MaskCallbackTarget() {
    if (canClick) stepCallback(nullptr);
}

void MaskLayer::forget(const FunctionGuide* guider) {
    if (guider && stepCallback.getTarget() == static_cast<const Ref*>(guider)) stepCallback = nullptr;
}

// A mask that is still on the screen disappears together with that screen.
void MaskLayer::reset() {
    dropScriptedTeam();
    *this = MaskLayer();
}

// Releases the team at the end of the frame, because the battle may still use it until then.
void MaskLayer::dropScriptedTeam() {
    if (!tutorialMaster) return;
    tutorialMaster->retain();
    std::exchange(tutorialMaster, nullptr)->autorelease();
}
