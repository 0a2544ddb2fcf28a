#pragma once

#include "Prelude.h"

bool isStage(int number);

// The screen of a stage, just built; null when that fails. A new screen joins with its number in Numbers.h
// and its line in the table of Stages.cpp.
Layer* createStage(int stage);
