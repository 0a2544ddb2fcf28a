#pragma once

#include "rules/Turn.h"

// The two reward calendars: the daily sign-in and the launch gift. Each has a current day. The next day
// starts at the first midnight after the player has claimed the current day's reward. A player who misses
// some days therefore loses nothing.

// Starts the next day of both calendars. Called when a new day begins.
void continueCalendars(Turn& turn);
// True if the player can claim a reward for signing in or a launch gift.
bool hasCalendarReward(const Player& player, const Tables& tables);

// Return the state of the calendars for the reply to the login.
Json signInCalendar(const Player& player, Seconds now);
Json launchGiftCalendar(const Player& player, const Tables& tables);  // null if there are no gifts left

void getSignAward(Turn& turn);
void getLaunchGift(Turn& turn);
