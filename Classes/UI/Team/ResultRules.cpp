#include "UI/Team/ResultRules.h"

#include <algorithm>

#include "Parse/CGameData.h"

namespace {

// Returns the total experience at which a level begins.
int startOf(int level) {
    return level > 1 ? CGameData::getInstance()->getCurrentUserMaxExp(level - 1) : 0;
}

}  // namespace

ExpBar::ExpBar(int level, int exp, int goal) : shownLevel(level), exp(exp), goal(goal) {
    enterLevel();
    gained = std::max(exp - startOf(level), 0);
}

// Empties the bar and calculates how much experience the shown level needs.
void ExpBar::enterLevel() {
    gained = 0;
    needed = startOf(shownLevel + 1) - startOf(shownLevel);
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
    const bool isSameGrade = target.grade == shown.grade;
    const bool rises =
        isSameGrade ? target.lit > shown.lit : target.grade < shown.grade;  // grade 1 is the best
    const bool sinks = isSameGrade ? target.lit < shown.lit : target.grade > shown.grade;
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
    if (isSameGrade) {  // a star has been added, or only the number of unlit stars differs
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

bool isOneDuelAway(Standing shown, const Standing& target) {
    constexpr int maxSteps = 2;  // a duel changes one star, and sometimes the grade
    int changedStars = 0;
    for (int steps = 0; steps < maxSteps && shown != target; ++steps) {
        const StarStep step = moveTowards(shown, target);
        if (step == StarStep::Lit || step == StarStep::Unlit) ++changedStars;
    }
    return shown == target && changedStars <= 1;
}
