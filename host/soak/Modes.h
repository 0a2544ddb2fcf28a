#pragma once

#include "host/soak/Options.h"

// The modes of `pelmix-soak`. Each function returns the exit code of the program: 0 if nothing has failed.

int playRandomBattles(const Options&);
int playStageBattles(const Options&);
int judgeDuels(const Options&);    // starts two processes with `fightDuels` and compares their records
int fightDuels(const Options&);    // the process of one of the two players
int playEvenings(const Options&);  // starts processes with `playEvening`
int playEvening(const Options&);   // the process of one run of the game
