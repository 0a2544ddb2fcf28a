#pragma once

#include "rules/Turn.h"

// Returns a new player with the initial cards and money.
Player newPlayer(const Tables& tables, Seconds now);
