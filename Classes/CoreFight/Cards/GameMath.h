#pragma once

#include <algorithm>
#include <string>

#include "Prelude.h"

// Begins the 48-bit generator anew, by the milliseconds of the clock.
void seedRandomFromClock();

// Skills can double an amount over and over. It stops here, where the sums of all cards still are numbers.
inline int bounded(double amount) {
    constexpr double most = 200000000;
    return static_cast<int>(std::clamp(amount, -most, most));
}

// Chance and a little geometry. Angles are in radians. The numbers are this device's own: what both devices
// of a duel must agree on goes through the skill manager afterwards.
class GameMath {
public:
    static GameMath* getInstance();  // seeds the generator on first use

    int getRand(int low, int high);  // both ends included; `low` when there is nothing between them
    float getRand(float low, float high);
    bool ISInPercent(int percent);  // of 101 draws, 0 to 100
    bool ISNum(const std::string& text);

    float getLength(Vec2 v);
    float getLengthSQ(Vec2 v);
    float getDistance(Vec2 from, Vec2 to);
    float getDistanceSQ(Vec2 from, Vec2 to);
    Vec2 getNormalize(Vec2 v);
    Vec2 ForAngle(float angle);
    float ToAngle(Vec2 v);
    float Angle(Vec2 from, Vec2 to);

    // The flight of a thrown thing: over `height`, bent by `degrees`.
    ActionInterval* Paowu(float seconds, Vec2 start, Vec2 end, float height, float degrees);

private:
    GameMath();
};
