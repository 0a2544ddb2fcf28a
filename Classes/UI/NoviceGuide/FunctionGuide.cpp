#include "UI/NoviceGuide/FunctionGuide.h"

#include "SceneManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/UIBaseLayer.h"
#include "engine/scene/Actions.h"

void FunctionGuide::Init(UIBaseLayer* host) {
    hostLayer = host;
    MaskLayer::getInstance()->MaskUITarget({this, &FunctionGuide::NewBieStepState});
}

void FunctionGuide::NewBieStepState(Ref*) {}

void FunctionGuide::startSoon(float after) {
    if (!hostLayer) return;
    const WeakPtr<FunctionGuide> guider = this;
    hostLayer->runAction(sequence(wait(after), call([guider] {
                                      const RefPtr<FunctionGuide> held = guider.get();
                                      if (held && SceneManager::getInctanse()->m_guider == held.get())
                                          held->NewBieStepState(nullptr);
                                  })));
}
