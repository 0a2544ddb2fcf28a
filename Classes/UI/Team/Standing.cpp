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

StarStep Standing::moveTowards(const Standing& target) {
    const bool isSameGrade = target.grade == grade;
    // Grade 1 is the best.
    const bool rises = isSameGrade ? target.lit > lit : target.grade < grade;
    const bool sinks = isSameGrade ? target.lit < lit : target.grade > grade;
    if (rises && unlit > 0) {
        ++lit;
        --unlit;
        return StarStep::Lit;
    }
    if (sinks && lit > 0) {
        --lit;
        ++unlit;
        return StarStep::Unlit;
    }
    if (isSameGrade) {
        // No single star can change. The best grade, for example, simply gets another lit star.
        *this = target;
        return StarStep::None;
    }
    // After a promotion, all stars start unlit; after a demotion, they all start lit. If the target is
    // several grades away, each grade in between is shown with as many stars as the target grade has.
    const int stars = target.stars();
    if (rises) {
        *this = {.grade = grade - 1, .lit = 0, .unlit = stars};
    } else {
        *this = {.grade = grade + 1, .lit = stars, .unlit = 0};
    }
    return StarStep::GradeChanged;
}

bool isOneDuelAway(Standing shown, const Standing& target) {
    constexpr int maxSteps = 2;  // for example the next grade, and then its first star
    int changedStars = 0;
    for (int steps = 0; steps < maxSteps && shown != target; ++steps) {
        const StarStep step = shown.moveTowards(target);
        if (step == StarStep::Lit || step == StarStep::Unlit) ++changedStars;
    }
    return shown == target && changedStars <= 1;
}
