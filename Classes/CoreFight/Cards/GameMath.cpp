/*
 * Draws random numbers from the engine's generator and does small vector calculations. The one
 * object is created on the first `getInstance`, and its constructor seeds the generator, so later
 * calls do not restart the sequence. The methods keep no state of their own: `ISInPercent` builds
 * on the integer `getRand`, and the distances build on the lengths.
 */
#include "CoreFight/Cards/GameMath.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdlib>

#include "engine/base/Clock.h"
#include "engine/base/Random.h"
#include "engine/scene/Actions.h"

void seedRandomFromClock() {
    // The cast keeps the low 32 bits of the milliseconds, so two seedings within the same
    // millisecond give equal sequences.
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
    // Calculates in double, because the size of the range can overflow an int. From 1 to 3, a draw
    // of 0.5 gives 0.5 * 3 + 1 = 2.5, so 2.
    int drawn = static_cast<int>(Random::rand_0_1() * (double(high) - low + 1) + low);
    return std::min(drawn, high);
}

bool GameMath::ISInPercent(int percent) {
    return getRand(0, 100) < percent;  // 100 % can fail, because the draw includes 100
}

bool GameMath::ISNum(const std::string& text) {
    // `strtod` also accepts "inf", "nan" and hexadecimal numbers, so exclude their letters.
    if (text.find_first_not_of("+-.0123456789eE \t\r\n\v\f") != std::string::npos) return false;
    const char* begin = text.c_str();
    char* end = nullptr;
    std::strtod(begin, &end);
    // Nothing was read, as with an empty text or a lone "e".
    if (end == begin) return false;
    // Only white space may follow the number: "1e5 " passes, "1-2" does not.
    return std::all_of(static_cast<const char*>(end), begin + text.size(),
                       [](unsigned char c) { return std::isspace(c); });
}

Vec2 GameMath::getNormalize(Vec2 v) {
    const float length = v.length();
    // A zero vector has no direction and is returned as it is, which avoids 0 / 0.
    return length == 0 ? v : v / length;
}

// --- For apps that use the game as a library

// The results go up to `high` + 1.
float GameMath::getRand(float low, float high) {
    return static_cast<float>(Random::rand_0_1()) * ((high - low) + 1) + low;
}

float GameMath::getLength(Vec2 v) {
    return v.length();
}

float GameMath::getLengthSQ(Vec2 v) {
    return v.x * v.x + v.y * v.y;
}

float GameMath::getDistance(Vec2 from, Vec2 to) {
    return getLength(to - from);
}

float GameMath::getDistanceSQ(Vec2 from, Vec2 to) {
    return getLengthSQ(to - from);
}

Vec2 GameMath::ForAngle(float angle) {
    return {std::cos(angle), std::sin(angle)};
}

float GameMath::ToAngle(Vec2 v) {
    return std::atan2(v.y, v.x);
}

// The signed angle from cross and dot product, so the lengths do not matter: (1, 0) to (0, 1)
// gives atan2(1, 0), a quarter turn.
float GameMath::Angle(Vec2 from, Vec2 to) {
    return std::atan2(from.x * to.y - from.y * to.x, from.x * to.x + from.y * to.y);
}

// All points are relative to the node's position at the start, as in `bezierBy`.
ActionInterval* GameMath::Paowu(float seconds, Vec2 start, Vec2 end, float height, float degrees) {
    const float bend = std::cos(degrees * 3.14159f / 180);
    const float way = end.x - start.x;
    // From (0, 0) to (100, 0) with height 50 and 60 degrees, `bend` is 0.5 and the control points
    // are (25, 62.5) and (50, 75).
    auto control = [&](float x) { return Vec2(x, start.y + height + bend * x); };
    return easeExponentialIn(bezierBy(seconds, control(start.x + way / 4), control(start.x + way / 2), end));
}
