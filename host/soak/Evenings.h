#pragma once

#include <string>

#include "host/soak/Evening.h"

// Plays so many evenings, side by side on all cores, with seeds of their own. Tells each that goes wrong,
// with the end of what was done in it, and returns how many did.
int playEvenings(const Evening::Options& first, int count);
