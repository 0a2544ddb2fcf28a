// Moves a standing on the ladder step by step to another one, for the animation of the result screens. A
// standing consists of a grade and its lit and unlit stars.
#include "UI/Team/Standing.h"

#include <algorithm>

// Returns the picture of the badge: 0, 1 and 2 have places for 3, 4 and 5 stars, and `numberBadge` shows the
// number of stars as text.
int Standing::badge() const {
    constexpr int fewestPlaces = 3, mostPlaces = 5;
    const bool hasAnyNumberOfStars = grade == 1;  // the best grade has no limit
    if (hasAnyNumberOfStars || stars() > mostPlaces) return numberBadge;
    return std::max(stars() - fewestPlaces, 0);
}

StarStep moveTowards(Standing& shown, const Standing& target) {
    const bool isSameGrade = target.grade == shown.grade;
    // Grade 1 is the best.
    const bool rises = isSameGrade ? target.lit > shown.lit : target.grade < shown.grade;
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
    if (isSameGrade) {
        // The best grade has no unlit stars, so its number of stars changes at once. In other grades, only
        // the number of unlit stars can still differ, which is not animated either.
        shown = target;
        return StarStep::None;
    }
    // After a promotion, all stars start unlit; after a demotion, they all start lit. If the target is
    // several grades away, the grades in between are shown with its number of stars.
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
