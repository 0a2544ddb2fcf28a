#pragma once

#include "rules/Turn.h"

// Fills the login reply: the tables that the client lacks, today's activities and everything about the
// player.
void logIn(Turn& turn);
