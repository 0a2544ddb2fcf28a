#include "UI/CityConstruction/War/WarTime.h"

#include "UI/ScreenTools.h"
#include "engine/base/Format.h"

std::string roughTime(long seconds, const char* days, const char* hours) {
    constexpr long hour = 3600, day = 24 * hour;
    if (seconds / day > 0) return format(textOf(days), seconds / day + 1);
    if (seconds / hour < 0) return "";
    return format(textOf(hours), seconds / hour + (seconds % hour > 0 ? 1 : 0));
}
