#pragma once

#include <cstdint>

namespace engine {

// The game's chance: the same seed gives the same battle, on every host.
//
// What is only seen (sparks, fragments, the drift of a picture) draws from a stream of its own, so that
// drawing more or less of it never changes how a battle goes.
struct Random {
    static void seed(uint64_t seed);  // all streams

    static uint32_t arc4random();    // 32 random bits
    static void srand48(long seed);  // the 48-bit generator: X' = 0x5DEECE66D X + 0xB
    static long lrand48();           // its next 31 bits
    static double rand_0_1();        // at least 0, below 1

    static float look(float low, float high);  // for what is only seen: at least `low`, below `high`
};

}  // namespace engine
