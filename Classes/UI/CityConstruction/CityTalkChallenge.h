#pragma once

#include "UI/UIBaseLayer.h"

// The story of a challenge room.
class CityTalkChallenge : public UIBaseLayer {
public:
    static CityTalkChallenge* create(int list, int firstLine);
};
