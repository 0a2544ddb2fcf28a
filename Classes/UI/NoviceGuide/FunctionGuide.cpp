/*
 * Registers a guide's step method with the shared mask and lets a step schedule its successor.
 * Both ways lead to `NewBieStepState`, which subclasses override.
 */
#include "UI/NoviceGuide/FunctionGuide.h"

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/UIBaseLayer.h"

void FunctionGuide::Init(UIBaseLayer* host) {
    hostLayer = host;
    MaskLayer::getInstance()->MaskUITarget({this, &FunctionGuide::NewBieStepState});
}

void FunctionGuide::NewBieStepState(Ref*) {}

void FunctionGuide::goOnSoon(float delaySeconds) {
    if (!hostLayer) return;
    const WeakPtr<FunctionGuide> guider = this;
    const int next = MaskLayer::getInstance()->guideStep;
    // By the time this runs, the guide may have been released or replaced, or a tap may have
    // changed the step. Each case makes the call do nothing.
    hostLayer->callAfter(delaySeconds, [guider, next] {
        const RefPtr<FunctionGuide> held = guider.get();
        if (held && SceneManager::getInctanse()->m_guider == held.get() &&
            MaskLayer::getInstance()->guideStep == next)
            held->NewBieStepState(nullptr);
    });
}

void FunctionGuide::endWhenPlayerLeaves() {
    CGameData::getInstance()->guideEndBlocked = false;
}

void FunctionGuide::keepWhenPlayerLeaves() {
    CGameData::getInstance()->guideEndBlocked = true;
}
