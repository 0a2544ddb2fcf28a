#pragma once

#include <string>

// Returns a remaining time as text, in days or, on the last day, in hours, rounded up. The keys name the
// texts for days and hours. Returns "" if the time ran out more than an hour ago.
std::string roughTime(long seconds, const char* daysKey, const char* hoursKey);
// Returns a time in the past as text: "Just now", in hours or, after two days, in days.
std::string timeAgo(long seconds);
