#include "store/Log.h"

#include <chrono>
#include <ctime>
#include <iomanip>
#include <iostream>
#include <map>

void writeLog(const std::string& line, const std::string& problem) {
    using Clock = std::chrono::steady_clock;
    static std::map<std::string, Clock::time_point> written;  // in the last minute
    const auto now = Clock::now();
    std::erase_if(written, [&](const auto& one) { return now - one.second >= std::chrono::minutes(1); });
    if (!written.emplace(problem, now).second) return;
    const std::time_t time = std::time(nullptr);
    std::tm date{};
    localtime_r(&time, &date);
    std::cerr << std::put_time(&date, "%Y-%m-%d %H:%M:%S ") << line << std::endl;
}
