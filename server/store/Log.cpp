/*
 * Writes lines with the local time to standard error, dropping repeats of recent problems.
 */
#include "store/Log.h"

#include <chrono>
#include <ctime>
#include <iomanip>
#include <iostream>
#include <map>

void writeLog(const std::string& line, const std::string& problem) {
    using Clock = std::chrono::steady_clock;
    static std::map<std::string, Clock::time_point> reported;  // when each problem was last logged
    const auto now = Clock::now();
    std::erase_if(reported, [&](const auto& entry) { return now - entry.second >= std::chrono::minutes(1); });
    // `emplace` keeps an existing time, so repeats do not extend the wait: logged at 0 s, dropped
    // at 50 s, logged again at 60 s.
    const bool isNew = reported.emplace(problem, now).second;
    if (!isNew) return;
    const std::time_t time = std::time(nullptr);
    std::tm date{};
    localtime_r(&time, &date);
    std::cerr << std::put_time(&date, "%Y-%m-%d %H:%M:%S ") << line << std::endl;
}
