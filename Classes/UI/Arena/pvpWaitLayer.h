#pragma once

#include "UI/UIBaseLayer.h"

// Waits for an opponent, shows him and leads into the battle, or back to the team.
class pvpWaitLayer : public UIBaseLayer {
public:
    static pvpWaitLayer* create();
};
