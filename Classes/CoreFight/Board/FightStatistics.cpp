/*
 * Counts gems by colour or removal mark. `createALLBomCell` must run while the marks are still
 * set, because `getCountformBomCell` reads only the list it made; the other counts look at the
 * given board directly.
 */
#include "CoreFight/Board/FightStatistics.h"

#include <algorithm>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"

namespace {

template <class Test>
int count(SushiSprite** gems, Test test) {
    // Empty cells are null and never reach `test`.
    return static_cast<int>(
        std::count_if(gems, gems + board::cells, [&](SushiSprite* gem) { return gem && test(gem); }));
}

}  // namespace

FightStatistics* FightStatistics::getInstance() {
    static auto* statistics = new FightStatistics;
    return statistics;
}

void FightStatistics::resetData() {
    changedNum = 0;
    removedNum = 0;
    bombCells.clear();
}

void FightStatistics::createALLBomCell(SushiSprite** gems) {
    bombCells.clear();
    for (int cell = 0; cell < board::cells; ++cell) {
        if (gems[cell] && gems[cell]->getIsNeedRemove()) bombCells.emplace_back(gems[cell]);
    }
}

int FightStatistics::getCountformBomCell(int colour) {
    return static_cast<int>(std::count_if(bombCells.begin(), bombCells.end(), [&](SushiSprite* gem) {
        // A gem that is gone since the list was made is skipped; the others count by their present
        // colour.
        return gem && gem->getImgIndex() == colour;
    }));
}

int FightStatistics::getCountTableCell(SushiSprite** gems, int colour) {
    return count(gems, [&](SushiSprite* gem) { return gem->getImgIndex() == colour; });
}

int FightStatistics::getCountTableRemoveCell(SushiSprite** gems, int colour) {
    return count(gems, [&](SushiSprite* gem) {
        return gem->getIsNeedRemove() && (colour == -1 || gem->getImgIndex() == colour);
    });
}
