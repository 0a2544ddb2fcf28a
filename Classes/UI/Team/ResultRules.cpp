// The steps in which the result screens show gained experience and changed ladder stars.
//
// `getCurrentUserMaxExp(level)` returns the total experience at which a level ends and the next one begins.
#include "UI/Team/ResultRules.h"

#include <algorithm>

#include "Parse/CGameData.h"

ExpBar::ExpBar(int level, int exp, int goal) : shownLevel(level), exp(exp), goal(goal) {
    const int levelStart = level > 1 ? CGameData::getInstance()->getCurrentUserMaxExp(level - 1) : 0;
    enterLevel();
    gained = std::max(exp - levelStart, 0);
}

// Empties the bar and calculates how much experience the shown level needs.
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
    constexpr int fewestPlaces = 3, mostPlaces = 5;
    const bool hasAnyNumberOfStars = grade == 1;  // the best grade has no limit
    if (hasAnyNumberOfStars || stars() > mostPlaces) return numberBadge;
    return std::max(stars() - fewestPlaces, 0);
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
    // A better grade begins with all stars unlit, a worse one with all stars lit.
    const int stars = target.stars();
    if (rises) {
        shown = {.grade = shown.grade - 1, .lit = 0, .unlit = stars};
    } else {
        shown = {.grade = shown.grade + 1, .lit = stars, .unlit = 0};
    }
    return StarStep::GradeChanged;
}

bool isOneStarAway(Standing shown, const Standing& target) {
    constexpr int maxSteps = 2;  // a duel changes one star, and sometimes the grade
    int changedStars = 0;
    for (int steps = 0; steps < maxSteps && shown != target; ++steps) {
        const StarStep step = moveTowards(shown, target);
        if (step == StarStep::Lit || step == StarStep::Unlit) ++changedStars;
    }
    return shown == target && changedStars <= 1;
}
