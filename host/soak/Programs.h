#pragma once

#include "host/soak/Options.h"

// Each gives what `main` returns: 0 when all went well.

int playBattles(const Options&);    // of random teams
int visitStage(const Options&);     // battles of one player at one stage
int judgeDuels(const Options&);     // of two games at a server; it starts
int fightDuels(const Options&);     // as one of the two
int watchEvenings(const Options&);  // of monkeys at the whole game; it starts
int liveEvening(const Options&);    // one life of one of them
