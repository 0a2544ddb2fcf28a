#pragma once

#include "UI/UIBaseLayer.h"

// The player has gained a level.
class LevelUpLayer : public UIBaseLayer {
public:
    static LevelUpLayer* create();
};
