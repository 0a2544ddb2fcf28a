#pragma once

#include "Prelude.h"

// A `Stage` is the number of a screen. Some screens have several numbers.

bool isStage(int number);
bool isLogin(int stage);

// Creates the screen with this number. Returns null if the screen cannot be built, for example because its
// layout is corrupt. To add a screen, add its number to `Numbers.h` and a line to the table in `Stages.cpp`.
Layer* createStage(int stage);
