#pragma once

#include "host/soak/Options.h"

// The modes of `pelmix-soak`. Each function returns the exit code of the program: 0 if nothing has failed.

int playRandomBattles(const Options&);
int playStageBattles(const Options&);
int judgeDuels(const Options&);     // starts two processes in the next mode and compares their duels
int fightDuels(const Options&);     // one of the two players
int watchEvenings(const Options&);  // starts processes in the next mode
int playEvening(const Options&);    // one run of the game during an evening
