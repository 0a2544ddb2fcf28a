#pragma once

#include "Forward.h"

// Counts something for the skill that is being cast (gems of a colour, cards, a card's own value), so that
// another row of it can use the number.
class BuffData {
public:
    int getBuffNum(int logicId);  // 0 unless the number is meant for this logic
    int getBuffNum();
    int getCSBuffNum(CardSprite* card);
    void setBuffData(BuffData* other);

    int targetLogicStage = -1, buffMode = -1, buffNum = 0;
    bool isMatch = false;
    int buffType = -1;
    float buffRate = 0;
};
