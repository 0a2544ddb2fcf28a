#pragma once

#include "rules/Turn.h"

// The ladder of duels: grades 15 to 1 with a few stars each, a week long.

// A duel's end: one star more or less. Grades once reached that the table calls safe are kept.
void climb(const Tables& tables, Ladder& ladder, bool isWon);
// The end of the week: diamonds by grade, then some grades back.
void endLadderSeason(Turn& turn);
// Reckons all standings anew once the table gives the grades other stars: more than there are count as all
// lit.
void followStars(const Tables& tables, Store& store);

void showLadder(Turn& turn);
void showLadderTops(Turn& turn);
void startBotDuel(Turn& turn);
void endDuel(Turn& turn);
// A duel with the computer whose end was never reported.
void loseBotDuel(Turn& turn, const Battle& battle);

// A real duel costs stamina when it begins. Its end is what the duel server saw, also when the player never
// asks.
bool hasDuelStamina(const Player& player, const Tables& tables, Seconds now);
void beginLadderDuel(Turn& turn);
void endLadderDuel(Turn& turn, bool isWon);
