#include "UI/Team/ResultRules.h"

#include <algorithm>

#include "Parse/CGameData.h"

ExpBar::ExpBar(int level, int exp, int goal) : shownLevel(level), reached(exp), goal(goal) {
    const int start = level > 1 ? CGameData::getInstance()->getCurrentUserMaxExp(level - 1) : 0;
    enterLevel();
    within = std::max(exp - start, 0);
}

void ExpBar::enterLevel() {
    auto* game = CGameData::getInstance();
    within = 0;
    span = game->getCurrentUserMaxExp(shownLevel) - game->getCurrentUserMaxExp(shownLevel - 1);
}

ExpBar::Step ExpBar::step() {
    if (reached >= goal || span <= 0 || shownLevel >= CGameData::getInstance()->maxUserLv) return Done;
    ++reached;
    if (++within < span) return Rises;
    ++shownLevel;
    enterLevel();
    return LevelGained;
}

int ExpBar::percent() const {
    if (span <= 0 || shownLevel >= CGameData::getInstance()->maxUserLv) return 100;
    return std::clamp(static_cast<int>(within * 100.0 / span), 0, 100);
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
    if (shown.grade == target.grade) {  // only the number of places differs
        shown = target;
        return StarStep::None;
    }
    const int stars = target.stars();
    shown = rises ? Standing{shown.grade - 1, 0, stars} : Standing{shown.grade + 1, stars, 0};
    return StarStep::GradeChanged;
}

bool isOneStarAway(Standing shown, const Standing& target) {
    int stars = 0;
    for (int steps = 0; steps < 2 && shown != target; ++steps) {  // a star, and perhaps a grade
        const StarStep step = moveTowards(shown, target);
        stars += step == StarStep::Lit || step == StarStep::Unlit;
    }
    return shown == target && stars <= 1;
}
