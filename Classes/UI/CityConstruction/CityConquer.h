#pragma once

#include "UI/UIBaseLayer.h"

// Shows a city that the player can open, and its price.
class CityConquer : public UIBaseLayer {
public:
    static CityConquer* create();
};
