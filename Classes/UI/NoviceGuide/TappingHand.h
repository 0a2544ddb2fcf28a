#pragma once

#include "Forward.h"
#include "Prelude.h"

// A hand that taps on a place over and over, and the ripple that spreads from there.
struct TappingHand {
    WeakPtr<Spine> hand, ripple;
};

// If an animation is missing, adds nothing and returns null pointers.
TappingHand addTappingHand(Node* parent, Vec2 place);
