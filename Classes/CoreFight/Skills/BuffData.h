#pragma once

#include "Forward.h"

// The result of a row that counts something (gems of a colour, a card's armour ...) and adds it to the
// amounts of another row of the same skill.
class BuffData {
public:
    int getBuffNum(int logicId);  // 0 unless the row counts for this logic
    int getBuffNum();             // the same for the logic of the last call
    int getCSBuffNum(CardSprite* card);
    void setBuffData(BuffData* other);

    int targetLogicStage = -1;  // the logic that the row counts for
    int buffMode = -1;          // a `Counted`
    int buffNum = 0;
    bool isMatch = false;
    // If the row counts a value of each target, the amount is a share of the target's own value.
    int buffType = -1;  // a `CountedValue`
    float buffRate = 0;
};

// The value of a card by its `CountedValue`; 0 for other numbers.
int countedValue(CardSprite* card, int which);
