// The mask of the tutorial. A guide shows it over a screen: a dark layer with holes at the things that
// matter. The mask also decides which touches reach the screen, and starts the guide's next step when the
// player taps anywhere else. `MaskStory.cpp`, `MaskSpeech.cpp` and `MaskHands.cpp` add the words and the
// hands.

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

// --- The mask on the screen

// Adds the mask to a screen, unless it is already on one. This resets `guideStep`, so set the step
// afterwards.
void MaskLayer::AttachMaskLayer(Node* host) {
    if (maskRoot) return;
    maskRoot = make<Layer>();
    host->addChild(maskRoot, 10000);
    addDarkLayer();
    addTouchListener();
    guideStep = 0;
}

// Adds a dark layer that has a hole for each shape in `stencil`.
void MaskLayer::addDarkLayer() {
    stencil = Node::create();
    clipper = ClippingNode::create();
    clipper->setAnchorPoint({0.5f, 0.5f});
    clipper->setStencil(stencil);
    clipper->setInverted(true);
    clipper->setAlphaThreshold(0.2f);
    maskRoot->addChild(clipper, 10);
    dimLayer = ColorLayer::create({0, 0, 0, 120});
    clipper->addChild(dimLayer, 1);
}

void MaskLayer::cutHoles() {
    if (!stencil) return;
    stencil->removeAllChildren();
    for (Node* shape : highlights) {
        const bool isInOtherMask = shape->getParent() != nullptr;
        if (!isInOtherMask) stencil->addChild(shape);
    }
}

// Does not clear `highlights`, so the next mask has the same holes unless the guide clears them.
void MaskLayer::DetachMaskLayer() {
    if (!maskRoot) return;
    DetachDialogue();
    DetachDialogueNew();
    DetachMoveHand();
    DetachClickHand();
    maskRoot->removeFromParent();  // deletes the mask's nodes; all pointers to them are weak
    maskRoot = nullptr;
}

void MaskLayer::SetMaskLayerZorder(int z) {
    if (maskRoot) maskRoot->setLocalZOrder(z);
}

void MaskLayer::MaskColorVisble(bool visible) {
    if (dimLayer) dimLayer->setVisible(visible);
}

// --- Touches

void MaskLayer::addTouchListener() {
    auto* listener = TouchListener::create();
    listener->setSwallowTouches(true);
    listener->onTouchBegan = [this](Touch* touch, Event*) { return handleTouch(touch->getLocation()); };
    // If this returns false, the tap hits the screen below the mask.
    listener->isTappedAt = [this](Vec2 place) { return blocksTouchAt(place); };
    maskRoot->addListener(listener);
    touchListener = listener;
}

// Sets `area`, the part of the screen that the player can touch. If `eat` is true, touches outside this part
// do nothing. Otherwise they start the next step. Also cuts the holes for the shapes in `highlights`.
void MaskLayer::SetTouchArea(Vec2 stencilPos, Rect area, bool eat) {
    if (!stencil) return;
    stencil->setPosition(stencilPos);
    cutHoles();
    touchRect = area;
    eatOutsideTouches = eat;
}

// While `canClick` is false, the mask is inactive: it lets all touches through.
bool MaskLayer::blocksTouchAt(Vec2 place) const {
    return canClick && !touchRect.contains(place);
}

// Starts the next step if the player taps outside `touchRect` and the current step allows it. Returns true if
// the touch must not reach the screen.
bool MaskLayer::handleTouch(Vec2 place) {
    if (!blocksTouchAt(place)) return false;
    // In scripted battles, a double tap must not start the same step twice.
    const bool isDoubleTap = SceneManager::getInctanse()->m_isNewBie && currentStep == guideStep;
    if (eatOutsideTouches || isDoubleTap) return true;
    currentStep = guideStep;
    MaskCallbackTarget();
    return true;
}

void MaskLayer::SetMaskSwallowTouches(bool swallow) {
    if (touchListener) touchListener->setSwallowTouches(swallow);
}

void MaskLayer::setCanClick(bool on) {
    canClick = on;
}

// --- The guide

void MaskLayer::SetCurrentStep(int step) {
    currentStep = step;
}

void MaskLayer::MaskUITarget(Callback callback) {
    if (callback) stepCallback = callback;  // null does not remove the callback; `forget` does
}

// Makes the guide start the step `guideStep`. Does nothing while `canClick` is false.
void MaskLayer::MaskCallbackTarget() {
    if (canClick) stepCallback(nullptr);  // does nothing if no guide has set the callback
}

void MaskLayer::forget(const FunctionGuide* guider) {
    if (guider && stepCallback.getTarget() == static_cast<const Ref*>(guider)) stepCallback = nullptr;
}

// Resets all members. If a mask is still on the screen, it lets all touches through and disappears with that
// screen.
void MaskLayer::reset() {
    dropScriptedTeam();
    *this = MaskLayer();
}

// Releases the player's team of a scripted battle. The mask owns this team, because the team is created
// before the battle's screen. It is deleted at the end of the frame, because the battle may still use it.
void MaskLayer::dropScriptedTeam() {
    if (!tutorialMaster) return;
    tutorialMaster->retain();  // `autorelease` undoes this when the frame ends
    tutorialMaster->autorelease();
    tutorialMaster = nullptr;
}
