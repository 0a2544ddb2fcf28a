#include "UI/Team/ResultRules.h"

#include <algorithm>

#include "Parse/CGameData.h"

ExpBar::ExpBar(int level, int exp, int goal) : shownLevel(level), exp(exp), goal(goal) {
    const int start = level > 1 ? CGameData::getInstance()->getCurrentUserMaxExp(level - 1) : 0;
    enterLevel();
    gained = std::max(exp - start, 0);
}

void ExpBar::enterLevel() {
    auto* game = CGameData::getInstance();
    gained = 0;
    needed = game->getCurrentUserMaxExp(shownLevel) - game->getCurrentUserMaxExp(shownLevel - 1);
}

ExpBar::Step ExpBar::step() {
    if (exp >= goal || needed <= 0 || shownLevel >= CGameData::getInstance()->maxUserLv) return Done;
    ++exp;
    ++gained;
    if (gained < needed) return Rises;
    ++shownLevel;
    enterLevel();
    return LevelGained;
}

int ExpBar::percent() const {
    if (needed <= 0 || shownLevel >= CGameData::getInstance()->maxUserLv) return 100;
    return std::clamp(static_cast<int>(gained * 100.0 / needed), 0, 100);
}

int Standing::badge() const {
    return grade == 1 ? 3 : std::clamp(stars() - 3, 0, 3);
}

StarStep moveTowards(Standing& shown, const Standing& target) {
    const bool rises = target.grade < shown.grade || (target.grade == shown.grade && target.lit > shown.lit);
    const bool sinks = target.grade > shown.grade || (target.grade == shown.grade && target.lit < shown.lit);
    if (rises && shown.unlit > 0) {
        ++shown.lit;
        --shown.unlit;
        return StarStep::Lit;
    }
    if (sinks && shown.lit > 0) {
        --shown.lit;
        ++shown.unlit;
        return StarStep::Unlit;
    }
    if (shown.grade == target.grade) {  // only the number of unlit stars differs
        shown = target;
        return StarStep::None;
    }
    const int stars = target.stars();
    shown = rises ? Standing{shown.grade - 1, 0, stars} : Standing{shown.grade + 1, stars, 0};
    return StarStep::GradeChanged;
}

bool isOneStarAway(Standing shown, const Standing& target) {
    int changedStars = 0;
    for (int steps = 0; steps < 2 && shown != target; ++steps) {  // one for the star, one for the grade
        const StarStep step = moveTowards(shown, target);
        if (step == StarStep::Lit || step == StarStep::Unlit) ++changedStars;
    }
    return shown == target && changedStars <= 1;
}
