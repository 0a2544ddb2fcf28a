#pragma once

#include "Forward.h"

// The result of a row that counts something, for example cleared gems. It is added to the amounts of another
// row of the same skill.
class BuffData {
public:
    int getBuffNum(int logicId) const;  // 0 unless the row counts for this logic
    int getCSBuffNum(CardSprite* card) const;

    int targetLogicStage = -1;  // the logic that the row counts for
    int buffNum = 0;
    // If the row counts a value of each target, the amount is a share of the target's own value.
    int buffType = -1;  // a `CountedValue`
    float buffRate = 0;
};

// The value of a card by its `CountedValue`; 0 for other numbers.
int countedValue(CardSprite* card, int which);
