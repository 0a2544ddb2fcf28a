#pragma once

#include "Forward.h"
#include "Prelude.h"

// Leads a new player through one screen, step by step: every call of `NewBieStepState` does what the mask's
// `guideStep` says. What must survive the screen stands in the mask; a guider itself remembers nothing but
// its screen. Guiders are released, never deleted: one can end inside its own step.
class FunctionGuide : public Ref {
public:
    virtual void Init(UIBaseLayer* host);
    virtual void NewBieStepState(Ref* sender);

    WeakPtr<UIBaseLayer> hostLayer;

protected:
    // The first step, once the screen stands; not when another guider has taken over by then.
    void startSoon(float after = 0.3f);
};
