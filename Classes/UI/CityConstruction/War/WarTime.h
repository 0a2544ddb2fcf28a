#pragma once

#include <string>

// Returns a remaining time as text, in days or, on the last day, in hours, rounded up. The keys name the
// texts for days and hours. Returns "" if the time ran out more than an hour ago.
std::string roughTime(long seconds, const char* daysKey, const char* hoursKey);
// Returns how long ago something happened, for example "Just now", "5h ago" or, after two days, "3 days ago".
std::string timeAgo(long seconds);
