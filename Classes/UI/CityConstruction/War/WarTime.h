#pragma once

#include <string>

// How long it takes, in whole days, else in hours, rounded up. "" for a time that is over. Both keys are of
// texts with room for a number.
std::string roughTime(long seconds, const char* days, const char* hours);
// How long ago it was: just now, some hours or, from two on, whole days.
std::string timeAgo(long seconds);
