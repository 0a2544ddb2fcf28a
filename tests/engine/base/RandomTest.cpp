/*
 * Checks that equal seeds give equal random numbers, and that numbers for effects do not disturb
 * the main sequence.
 */
#include "engine/base/Random.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

TEST(Random, GivesTheSameNumbersOnEveryMachine) {
    Random::srand48(1);
    EXPECT_EQ(Random::lrand48(), 89400484);
    EXPECT_EQ(Random::lrand48(), 976015093);
}

TEST(Random, UsesASeparateSequenceForEffects) {
    Random::seed(5);
    const uint32_t first = Random::arc4random();
    const uint32_t second = Random::arc4random();

    Random::seed(5);
    EXPECT_EQ(Random::arc4random(), first);
    // If this took a number from the main sequence, `second` would be skipped.
    Random::forEffects(0, 1);
    EXPECT_EQ(Random::arc4random(), second);
}

}  // namespace
