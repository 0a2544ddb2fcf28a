#pragma once

#include "UI/UIBaseLayer.h"

// A page of rules within a scripted battle.
class NewBieTeachLayer : public UIBaseLayer {
public:
    static NewBieTeachLayer* create();
};
