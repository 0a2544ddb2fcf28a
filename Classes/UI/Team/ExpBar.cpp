// Fills the experience bar of the result screens, one point per step.
#include "UI/Team/ExpBar.h"

#include <algorithm>

#include "Parse/CGameData.h"

namespace {

// Returns the total experience at which a level begins.
int startOf(int level) {
    return level > 1 ? CGameData::getInstance()->getCurrentUserMaxExp(level - 1) : 0;
}

}  // namespace

ExpBar::ExpBar(int level, int oldTotal, int newTotal)
    : shownLevel(level), shownTotal(oldTotal), finalTotal(newTotal) {
    enterLevel();
    inLevel = std::max(oldTotal - startOf(level), 0);
}

// Empties the bar and calculates how much experience the shown level needs.
void ExpBar::enterLevel() {
    inLevel = 0;
    needed = startOf(shownLevel + 1) - startOf(shownLevel);
}

ExpBar::Step ExpBar::step() {
    if (shownTotal >= finalTotal || isAtHighestLevel()) return Done;
    ++shownTotal;
    ++inLevel;
    if (inLevel < needed) return Rises;
    ++shownLevel;
    enterLevel();
    return LevelGained;
}

bool ExpBar::isAtHighestLevel() const {
    return needed <= 0 || shownLevel >= CGameData::getInstance()->maxUserLv;
}

int ExpBar::percent() const {
    if (isAtHighestLevel()) return 100;
    return std::clamp(static_cast<int>(inLevel * 100.0 / needed), 0, 100);
}
