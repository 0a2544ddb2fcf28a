#pragma once

#include "UI/UIBaseLayer.h"

// The story before and after a stage of a city.
class CityTalk : public UIBaseLayer {
public:
    static CityTalk* create(bool before, int firstLine);
};
