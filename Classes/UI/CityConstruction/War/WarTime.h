#pragma once

#include <string>

// How long it takes, or how long ago it was, in whole days, else in hours, rounded up. "" for a time on the
// other side of now. Both keys are of texts with room for a number.
std::string roughTime(long seconds, const char* days, const char* hours);
