// No guide leads the player yet: none is made, and the mask shows nothing.
#include "engine/draw/ClippingNode.h"
#include "engine/draw/ColorLayer.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/NoviceGuideManager.h"
#include "UI/UIBaseLayer.h"

// Stores the host alone; no step of a guide starts here.
void FunctionGuide::Init(UIBaseLayer* host) {
    hostLayer = host;
}
void FunctionGuide::NewBieStepState(Ref*) {}

NoviceGuideManager* NoviceGuideManager::getInstance() {
    static auto* manager = new NoviceGuideManager;
    return manager;
}

// Records the state although no guide is made, so `currentState` holds the last id asked for. The
// result is null, so a caller must check it before use.
FunctionGuide* NoviceGuideManager::CreateNewBieGuider(enum_Guider_State id) {
    currentState = id;
    return nullptr;
}

MaskLayer::MaskLayer() = default;
MaskLayer::~MaskLayer() = default;

// The mask is made on the first call and never deleted. Attaching it does nothing, so no parent
// node comes to hold it.
MaskLayer* MaskLayer::getInstance() {
    static auto* mask = new MaskLayer;
    return mask;
}

void MaskLayer::AttachMaskLayer(Node*) {}
void MaskLayer::DetachMaskLayer() {}
// The area is not kept, so touches outside it are not held back, whatever `MaskSwallowTouches` is
// told.
void MaskLayer::SetTouchArea(Vec2, Rect, bool) {}
void MaskLayer::SetCurrentStep(int) {}
void MaskLayer::SetMaskLayerZorder(int) {}
void MaskLayer::SetMaskSwallowTouches(bool) {}
void MaskLayer::MaskColorVisble(bool) {}
void MaskLayer::setCanClick(bool) {}
// The callback is dropped here, so `MaskCallbackTarget` has nothing to call.
void MaskLayer::MaskUITarget(Callback) {}
void MaskLayer::MaskCallbackTarget() {}
// The dialogue calls keep no text or position, so their order does not matter.
void MaskLayer::AttachDialogue() {}
void MaskLayer::DetachDialogue() {}
void MaskLayer::SetDialogueVec(Vec2) {}
void MaskLayer::SetDialogueContent(const std::string&, const std::string&, const std::string&) {}
void MaskLayer::SetDialogueContentForType(const std::string&) {}
void MaskLayer::SetDialogueContentNew(const std::string&, const std::string&, const std::string&) {}
void MaskLayer::SetDialogueContentNewForAirCell(const std::string&, const std::string&, const std::string&) {}
void MaskLayer::SetDialogueVecNew(Vec2) {}
void MaskLayer::DetachDialogueNew() {}
void MaskLayer::AttachMoveHand(Vec2, Vec2, float) {}
void MaskLayer::AttachLongMoveHand(Vec2, Vec2, float) {}
void MaskLayer::DetachMoveHand() {}
void MaskLayer::AttachClickHand(Vec2) {}
void MaskLayer::DetachClickHand() {}
