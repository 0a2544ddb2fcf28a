#pragma once

#include "rules/Turn.h"

// How duels move a player through the grades of the ladder. Grade 1 is the best. Each grade has a number of
// stars, and a player with all of them reaches the next grade with the next victory.

int lowestGrade(const Tables& tables);  // the grade of new players
// Returns how many stars the player still needs for this grade. The best grade has no limit, so it returns 0.
int missingStars(const Tables& tables, const Ladder& ladder);

// Counts a duel: a victory brings a star, a defeat costs one. Players who lose without a star fall to the
// grade below, unless the tables call their grade safe.
void addResult(const Tables& tables, Ladder& ladder, bool hasWon);
// Moves a player down by some grades, even below a safe one.
void lowerGrade(const Tables& tables, Ladder& ladder, int grades);
// Removes the stars that exceed the maximum of the player's grade. Call this after a change of the grade or
// the tables.
void limitStars(const Tables& tables, Ladder& ladder);
