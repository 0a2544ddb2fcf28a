#pragma once

#include "UI/UIBaseLayer.h"

// What the players say to each other.
class ChatLayer : public UIBaseLayer {
public:
    static ChatLayer* create();
};
