#pragma once

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Layer.h"

// Covers the screen while a request is under way: it takes every touch, shows a spinner when the reply
// is slow, and turns errors of the connection into message boxes.
class WaittingLayer : public Layer {
public:
    static WaittingLayer* create();

    void showWaitting(Ref* sender);
    void hideWaitting(Ref* sender);
};
