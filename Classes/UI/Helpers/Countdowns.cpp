/*
 * Splits a duration into days, hours, minutes and seconds, and picks the text that starts with the
 * largest unit above zero.
 */
#include "UI/Helpers/Countdowns.h"

#include <algorithm>

#include "Parse/CGameData.h"
#include "Tools/MultiLanguageTools.h"
#include "engine/base/Format.h"

Countdown splitCountdown(long seconds) {
    seconds = std::max(0L, seconds);
    auto part = [](long value) { return static_cast<int>(value); };
    return {part(seconds / 86400), part(seconds / 3600 % 24), part(seconds / 60 % 60), part(seconds % 60)};
}

long secondsUntil(long moment) {
    return std::max(0L, moment - CGameData::getInstance()->getTimeStampStr());
}

std::string countdownWords(long seconds, const CountdownKeys& keys) {
    Countdown left = splitCountdown(seconds);
    if (left.days > 0 && keys.days) return format(textOf(keys.days), left.days, left.hours, left.minutes);
    // Reached with days left only if there is no text for days: 90000 seconds, split into 1 day
    // and 1 hour, become 25 hours.
    left.hours += left.days * 24;
    if (left.hours > 0) return format(textOf(keys.hours), left.hours, left.minutes);
    if (left.minutes > 0) return format(textOf(keys.minutes), left.minutes, left.seconds);
    return format(textOf(keys.seconds), left.seconds);
}

// The hours do not wrap at 24: 108309 seconds give "30:05:09".
std::string clockWords(long seconds) {
    return format("%02ld:%02ld:%02ld", seconds / 3600, seconds / 60 % 60, seconds % 60);
}
