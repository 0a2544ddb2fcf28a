#pragma once

#include "rules/Turn.h"

// A player's name, once and for good. Nobody else has it, or one that looks like it.

void getNames(Turn& turn);
void initCharacter(Turn& turn);
void rename(Turn& turn);
