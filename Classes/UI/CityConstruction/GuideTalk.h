#pragma once

#include "UI/UIBaseLayer.h"

// The story between the battles of a new player.
class GuideTalk : public UIBaseLayer {
public:
    static GuideTalk* create(int list, int firstLine);
};
