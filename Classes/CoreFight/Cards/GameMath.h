#pragma once

#include <algorithm>
#include <string>

#include "Prelude.h"

// Seeds the 48-bit generator with the current time.
void seedRandomFromClock();

// Limits an amount so that the sum over all cards still fits into an int. Skills can double amounts again and
// again.
inline int bounded(double amount) {
    constexpr double most = 200000000;
    return static_cast<int>(std::clamp(amount, -most, most));
}

// Random numbers and a little geometry. The two devices of a duel draw different numbers here. If they have
// to agree on one, `SkillManage` sends it from one device to the other.
class GameMath {
public:
    static GameMath* getInstance();  // seeds the generator on first use

    int getRand(int low, int high);  // includes both ends; returns `low` if `high` is smaller
    bool ISInPercent(int percent);   // draws from 0 to 100, so 100 % can still fail
    bool ISNum(const std::string& text);
    Vec2 getNormalize(Vec2 v);  // the direction of `v` with the length 1

    // --- For apps that use the game as a library
    float getRand(float low, float high);  // from `low` up to `high` + 1
    float getLength(Vec2 v);
    float getLengthSQ(Vec2 v);  // SQ: the square
    float getDistance(Vec2 from, Vec2 to);
    float getDistanceSQ(Vec2 from, Vec2 to);
    Vec2 ForAngle(float angle);  // the direction with this angle; all angles are in radians
    float ToAngle(Vec2 v);
    float Angle(Vec2 from, Vec2 to);
    // Throws a node in an arc that rises by about `height`. `degrees` bends the arc.
    ActionInterval* Paowu(float seconds, Vec2 start, Vec2 end, float height, float degrees);

private:
    GameMath();
};
