#pragma once

#include "Prelude.h"

bool isStage(int number);

// Creates the screen with this number, or returns null if that fails. To add a screen, add its number to
// `Numbers.h` and a line to the table in `Stages.cpp`.
Layer* createStage(int stage);
