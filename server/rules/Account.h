#pragma once

#include "rules/Turn.h"

// Fills the reply to a login: tables that have changed, today's events, and everything about the player.
void logIn(Turn& turn);
