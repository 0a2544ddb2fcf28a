#include "engine/base/Random.h"

#include <random>

namespace engine {
namespace {

// There are three independent generators. A battle uses the first two, and visual effects the third, so that
// effects never change the course of a battle.

uint64_t& arc4randomState() {
    static uint64_t state = std::random_device{}();  // each start of the game is different
    return state;
}

constexpr uint64_t mask48 = (uint64_t{1} << 48) - 1;
constexpr uint64_t lowestBits48 = 0x330E;  // the state of `lrand48` after `srand48` always ends with them
uint64_t state48 = lowestBits48;

std::minstd_rand& effectGenerator() {
    static std::minstd_rand generator;
    return generator;
}

}  // namespace

void Random::seed(uint64_t seed) {
    arc4randomState() = seed;
    srand48(static_cast<long>(seed));
    effectGenerator().seed(static_cast<uint32_t>(seed) + 1);  // 0 and 1 would give the same sequence
}

// The splitmix64 algorithm
uint32_t Random::arc4random() {
    uint64_t& state = arc4randomState();
    state += 0x9E3779B97F4A7C15;
    uint64_t z = state;
    z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9;
    z = (z ^ (z >> 27)) * 0x94D049BB133111EB;
    return static_cast<uint32_t>((z ^ (z >> 31)) >> 32);
}

void Random::srand48(long seed) {
    state48 = ((static_cast<uint64_t>(seed) << 16) + lowestBits48) & mask48;
}

long Random::lrand48() {
    state48 = (0x5DEECE66D * state48 + 0xB) & mask48;
    return static_cast<long>(state48 >> 17);
}

double Random::rand_0_1() {
    return static_cast<double>(lrand48()) / (uint64_t{1} << 31);
}

float Random::forEffects(float low, float high) {
    constexpr auto steps = 1 << 20;
    return low + (high - low) * static_cast<float>(effectGenerator()() % steps) / steps;
}

}  // namespace engine
