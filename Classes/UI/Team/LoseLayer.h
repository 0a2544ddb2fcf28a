#pragma once

#include "UI/UIBaseLayer.h"

// What is left after a defeat, and what would help.
class LoseLayer : public UIBaseLayer {
public:
    static LoseLayer* create();
};
