#pragma once

#include "Prelude.h"

// The screen of a stage, just built; null for a number without one. A new screen joins with one line in the
// table of Stages.cpp.
Layer* createStage(int stage);
