#include "CoreFight/Cards/GameMath.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>

#include "engine/base/Clock.h"
#include "engine/base/Random.h"

void seedRandomFromClock() {
    Random::srand48(static_cast<int32_t>(Clock::current().microseconds() / 1000));
}

GameMath::GameMath() {
    seedRandomFromClock();
}

GameMath* GameMath::getInstance() {
    static auto* math = new GameMath;
    return math;
}

int GameMath::getRand(int low, int high) {
    if (high <= low) return low;
    int drawn = static_cast<int>(Random::rand_0_1() * (double(high) - low + 1) + low);
    return std::min(drawn, high);
}

bool GameMath::ISInPercent(int percent) {
    return getRand(0, 100) < percent;
}

bool GameMath::ISNum(const std::string& text) {
    if (text.find_first_not_of("+-.0123456789eE \t\r\n\v\f") != std::string::npos) return false;
    const char* begin = text.c_str();
    char* end = nullptr;
    std::strtod(begin, &end);
    if (end == begin) return false;
    return std::all_of(static_cast<const char*>(end), begin + text.size(),
                       [](unsigned char c) { return std::isspace(c); });
}

Vec2 GameMath::getNormalize(Vec2 v) {
    const float length = v.length();
    return length == 0 ? v : v / length;
}
