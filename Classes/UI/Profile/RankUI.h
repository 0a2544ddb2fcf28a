#pragma once

#include "UI/UIBaseLayer.h"

// The best players of the ladder. Tells by "cmd_rankshow" that it closes.
class RankUI : public UIBaseLayer {
public:
    static RankUI* create();
};
