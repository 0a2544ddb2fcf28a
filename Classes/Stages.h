#pragma once

#include "Prelude.h"

bool isStage(int number);

// Creates the screen with this number. Never null. To add a screen, add its number to `Numbers.h` and a line
// to the table in `Stages.cpp`.
Layer* createStage(int stage);
