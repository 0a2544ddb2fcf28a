#pragma once

#include <vector>

#include "Forward.h"
#include "Prelude.h"

// The gems that the current skill has changed or removed, for rows that count them.
class FightStatistics {
public:
    static FightStatistics* getInstance();

    void resetData();
    void createALLBomCell(SushiSprite** board);
    int getCountformBomCell(int colour);
    int getCountTableCell(SushiSprite** board, int colour);
    int getCountTableRemoveCell(SushiSprite** board, int colour);

    int changedNum = 0;  // recoloured gems
    int removedNum = 0;  // removed gems of the colour that the skill counts
    std::vector<WeakPtr<SushiSprite>> bombCells;
};
