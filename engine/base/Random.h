#pragma once

#include <cstdint>

namespace engine {

// The game's random numbers: the same seed gives the same battle on every machine.
//
// Visual effects (sparks, fragments, drifting pictures) use a separate stream, so they never change the
// course of a battle.
struct Random {
    static void seed(uint64_t seed);  // all streams

    static uint32_t arc4random();    // 32 random bits
    static void srand48(long seed);  // seeds the generator X' = 0x5DEECE66D X + 0xB
    static long lrand48();           // its next 31 bits
    static double rand_0_1();        // at least 0, below 1

    // A number for visual effects only: at least `low`, and below `high`.
    static float forEffects(float low, float high);
};

}  // namespace engine
