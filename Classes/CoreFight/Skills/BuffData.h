#pragma once

#include "Forward.h"

// The result of a row that counts something, for example cleared gems. It is added to the amounts of another
// row of the same skill.
class BuffData {
public:
    int getBuffNum(int logicId);  // 0 unless the row counts for this logic
    int getCSBuffNum(CardSprite* card) const;
    void setBuffData(BuffData* other);  // copies everything but `isMatch`

    int targetLogicStage = -1;  // the logic that the row counts for
    int buffNum = 0;
    // If the row counts a value of each target, the amount is a share of the target's own value.
    int buffType = -1;  // a `CountedValue`
    float buffRate = 0;

    // --- For apps that use the game as a library
    int getBuffNum() const { return isMatch ? buffNum : 0; }  // the same for the logic of the last call
    bool isMatch = false;  // the row counts for the logic of the last `getBuffNum(logicId)`
    int buffMode = -1;     // what the row counts, a `Counted`
};

// The value of a card by its `CountedValue`; 0 for other numbers.
int countedValue(CardSprite* card, int which);
