// How duels move a player through the grades of the ladder. Players climb from the lowest grade, 15, to grade
// 1 by collecting stars.
#include "rules/Grades.h"

#include <algorithm>

namespace {

constexpr int bestGrade = 1;

// Returns at least 1, because a defeat could otherwise leave a player with -1 stars.
int starsOf(const Tables& tables, int grade) {
    return std::max(1, tables.server("ladder")["stars"][grade - 1].integer());
}

// Players never fall below a safe grade.
bool isSafe(const Tables& tables, int grade) {
    const auto& grades = tables.server("ladder")["safe_grades"].items();
    return grade >= lowestGrade(tables) || std::ranges::count(grades, Json(grade)) > 0;
}

// Calculates the points for the ranking: the player's stars plus all stars of the lower grades.
void updatePoints(const Tables& tables, Ladder& ladder) {
    ladder.points = ladder.stars;
    for (int grade = lowestGrade(tables); grade > ladder.grade; --grade) {
        ladder.points += starsOf(tables, grade);
    }
}

// A player with all stars of a grade stays in it until the next victory.
void win(const Tables& tables, Ladder& ladder) {
    const bool canRise = ladder.grade > bestGrade && ladder.stars >= starsOf(tables, ladder.grade);
    if (canRise) {
        --ladder.grade;
        ladder.stars = 1;
    } else {
        ++ladder.stars;
    }
}

void lose(const Tables& tables, Ladder& ladder) {
    if (ladder.stars > 0) {
        --ladder.stars;
    } else if (!isSafe(tables, ladder.grade)) {
        ++ladder.grade;
        ladder.stars = starsOf(tables, ladder.grade) - 1;  // the defeat costs a star of the lower grade
    }
}

}  // namespace

int lowestGrade(const Tables& tables) {
    return tables.server("ladder")["grades"].integer();
}

int missingStars(const Tables& tables, const Ladder& ladder) {
    return ladder.grade == bestGrade ? 0 : starsOf(tables, ladder.grade) - ladder.stars;
}

void addResult(const Tables& tables, Ladder& ladder, bool hasWon) {
    ++ladder.duels;
    if (hasWon) {
        win(tables, ladder);
    } else {
        lose(tables, ladder);
    }
    updatePoints(tables, ladder);
}

void lowerGrade(const Tables& tables, Ladder& ladder, int grades) {
    ladder.grade = std::min(lowestGrade(tables), ladder.grade + grades);
    limitStars(tables, ladder);
}

void limitStars(const Tables& tables, Ladder& ladder) {
    const bool hasLimit = ladder.grade > bestGrade;
    if (hasLimit) ladder.stars = std::min(ladder.stars, starsOf(tables, ladder.grade));
    updatePoints(tables, ladder);
}
