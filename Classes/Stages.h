#pragma once

#include "Prelude.h"

// The screen of a stage, 0 to 35, just built; null when that fails. A new screen joins with one line in the
// table of Stages.cpp.
Layer* createStage(int stage);
