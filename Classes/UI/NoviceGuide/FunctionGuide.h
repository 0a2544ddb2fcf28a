#pragma once

#include "Forward.h"
#include "Prelude.h"

// The base class of all guides. A guide leads a new player through a screen step by step: each call of
// `NewBieStepState` performs the step `MaskLayer::guideStep`. The mask stores everything that has to survive
// the screen. A guide may end during one of its own steps, so release guides instead of deleting them.
class FunctionGuide : public Ref {
public:
    virtual void Init(UIBaseLayer* host);
    virtual void NewBieStepState(Ref* sender);

    WeakPtr<UIBaseLayer> hostLayer;

protected:
    // Performs the next step after a delay, unless the player or another guide has moved on by then.
    void goOnSoon(float delaySeconds = 0.3f);
    // Call `endWhenPlayerLeaves` when a guide starts, and `keepWhenPlayerLeaves` at its last step, so that
    // leaving the screen does not end it twice.
    static void endWhenPlayerLeaves();
    static void keepWhenPlayerLeaves();
};
