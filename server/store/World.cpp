/*
 * Derives an adjustable game time from the machine's clocks, finds day boundaries in local time
 * and draws weighted random indexes. Both clock readings are recomputed from fixed starting
 * points. Changes therefore act only through `speed`, `offset` and `jump`, and `steady` leaves out
 * `jump`.
 */
#include "store/World.h"

#include <ctime>
#include <numeric>

namespace {

std::tm calendar(Seconds time) {
    const auto seconds = static_cast<std::time_t>(time);
    std::tm result{};
    localtime_r(&seconds, &result);
    return result;
}

Seconds midnightAfter(Seconds time, int days) {
    std::tm day = calendar(time);
    day.tm_mday += days;
    day.tm_hour = day.tm_min = day.tm_sec = 0;
    // `mktime` must decide anew whether daylight saving applies, as it may differ from `time`.
    day.tm_isdst = -1;
    return std::mktime(&day);
}

}  // namespace

Seconds Clock::now() const {
    const auto shown = start + (Real::now() - start) * speed;
    return Real::to_time_t(shown) + offset + jump;
}

Seconds Clock::steady() const {
    const auto passed = (Steady::now() - steadyStart) * speed;
    return Real::to_time_t(start) + std::chrono::duration_cast<std::chrono::seconds>(passed).count() + offset;
}

void Clock::set(Seconds time) {
    offset += time - now();
}

void Clock::stop() {
    // Read before `speed` becomes 0, because `now` then falls back to `start`.
    const Seconds shown = now();
    speed = 0;
    set(shown);
}

int dayOf(Seconds time) {
    const std::tm day = calendar(time);
    return (day.tm_year + 1900) * 10000 + (day.tm_mon + 1) * 100 + day.tm_mday;
}

Seconds nextMidnight(Seconds time) {
    return midnightAfter(time, 1);
}

Seconds nextMonday(Seconds time) {
    const int weekday = calendar(time).tm_wday;  // 0 is Sunday
    // A Monday gives 8 - 1 = 7 days, never the same day.
    return midnightAfter(time, weekday == 0 ? 1 : 8 - weekday);
}

std::string textOf(Seconds time) {
    const auto seconds = static_cast<std::time_t>(time);
    std::tm date{};
    gmtime_r(&seconds, &date);
    char text[32];
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &date)};
}

// With weights {2, 0, 3}, a roll of 3 drops to 1 and hits index 2.
int Dice::weighted(const std::vector<int>& weights) {
    int hit = below(std::accumulate(weights.begin(), weights.end(), 0));
    for (std::size_t i = 0; i < weights.size(); ++i) {
        if (hit < weights[i]) return static_cast<int>(i);
        hit -= weights[i];
    }
    // Reached if the weights are empty or all 0.
    return 0;
}
