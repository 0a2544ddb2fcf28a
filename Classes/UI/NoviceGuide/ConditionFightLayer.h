#pragma once

#include "UI/UIBaseLayer.h"

// What a scripted battle asks for.
class ConditionFightLayer : public UIBaseLayer {
public:
    static ConditionFightLayer* create();
};
