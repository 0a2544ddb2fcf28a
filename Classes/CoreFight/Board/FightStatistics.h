#pragma once

#include <vector>

#include "Forward.h"
#include "Prelude.h"

// The gems that the current skill has recoloured or marked for removal, for rows that count them.
class FightStatistics {
public:
    static FightStatistics* getInstance();

    void resetData();
    void createALLBomCell(SushiSprite** board);  // remembers all marked gems
    int getCountformBomCell(int colour);         // how many of them have this colour
    int getCountTableCell(SushiSprite** board, int colour);
    int getCountTableRemoveCell(SushiSprite** board, int colour);  // only marked gems; -1: of all colours

    int changedNum = 0;                           // recoloured gems
    int removedNum = 0;                           // removed gems of the colour that the skill counts
    std::vector<WeakPtr<SushiSprite>> bombCells;  // filled by `createALLBomCell`
};
