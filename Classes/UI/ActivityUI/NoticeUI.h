#pragma once

#include "UI/UIBaseLayer.h"

// The news from the makers of the game.
class NoticeUI : public UIBaseLayer {
public:
    static NoticeUI* create();
};
