#pragma once

#include "rules/Turn.h"

// Counts something that the player did and moves the daily tasks on that count it. A finished one is paid at
// once and told in the reply.
void countDeed(Turn& turn, const char* deed);

// Today's new tasks.
void drawDailyTasks(Turn& turn);
// A main task can be claimed.
bool hasFinishedTask(const Player& player, const Tables& tables);

void showTasks(Turn& turn);
void getTaskAward(Turn& turn);
void refreshDailyTask(Turn& turn);
