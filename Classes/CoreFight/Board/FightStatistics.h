#pragma once

#include <vector>

#include "Forward.h"
#include "Prelude.h"

// What the running skill did to the board, for the rows that count it.
class FightStatistics {
public:
    static FightStatistics* getInstance();

    void resetData();
    void createALLBomCell(SushiSprite** board);
    int getCountformBomCell(int colour);
    int getCountTableCell(SushiSprite** board, int colour);
    int getCountTableRemoveCell(SushiSprite** board, int colour);

    int changedNum = 0;  // gems that got another colour
    int removedNum = 0;  // gems removed of the colour that was asked for
    std::vector<WeakPtr<SushiSprite>> bombCells;
};
