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
    // The next step, after a while; not when the player or another guider has moved on by then.
    void goOnSoon(float after = 0.3f);
};
