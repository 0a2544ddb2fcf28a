#pragma once

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"

// What can be done with a chest: start its time, open it early, open it.
class ChestDeblockLayer : public UIBaseLayer {
public:
    static ChestDeblockLayer* create(int form, int position, const ChestData& chest);
};
