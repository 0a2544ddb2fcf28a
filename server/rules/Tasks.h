#pragma once

#include "rules/Turn.h"

// Tasks count what the player does. Each chain of main tasks has several steps, whose rewards the player
// claims one after the other. Three daily tasks are drawn every day.

// Counts something that the player has done, for main and daily tasks. The reward of a daily task is given as
// soon as the task is finished, and the reply contains it.
void countDeed(Turn& turn, const char* deed);

// Replaces the daily tasks with new ones.
void drawDailyTasks(Turn& turn);
// True if the reward of a main task can be claimed.
bool hasFinishedTask(const Player& player, const Tables& tables);

void showTasks(Turn& turn);
void getTaskAward(Turn& turn);
void refreshDailyTask(Turn& turn);
