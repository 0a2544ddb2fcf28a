// Describes times of the city war in words, in hours or days.
#include "UI/CityConstruction/War/WarTime.h"

#include "UI/ScreenTools.h"
#include "engine/base/Format.h"

namespace {

constexpr long hour = 3600, day = 24 * hour;

}  // namespace

std::string roughTime(long seconds, const char* daysKey, const char* hoursKey) {
    if (seconds / day > 0) return format(textOf(daysKey), seconds / day + 1);
    if (seconds / hour < 0) return "";
    return format(textOf(hoursKey), seconds / hour + (seconds % hour > 0 ? 1 : 0));
}

std::string timeAgo(long seconds) {
    if (seconds < hour) return translated("Just now");
    if (seconds < 2 * day) return format(textOf("key78"), seconds / hour);  // "%dh ago"
    return format(textOf("key77"), seconds / day);                          // "%d days ago"
}
