#pragma once

#include "UI/UIBaseLayer.h"

// What a victory brings.
class WinLayer : public UIBaseLayer {
public:
    static WinLayer* create();
};
