#include "engine/base/Random.h"

#include <random>

namespace engine {
namespace {

constexpr uint64_t mask48 = (uint64_t{1} << 48) - 1;

uint64_t state48 = 0x330E;  // of `lrand48`

uint64_t& stateOfBits() {  // of `arc4random`
    static uint64_t state = std::random_device{}();
    return state;
}

std::minstd_rand& lookGenerator() {
    static std::minstd_rand generator;
    return generator;
}

// The splitmix64 algorithm
uint32_t nextBits() {
    uint64_t& state = stateOfBits();
    state += 0x9E3779B97F4A7C15;
    uint64_t z = state;
    z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9;
    z = (z ^ (z >> 27)) * 0x94D049BB133111EB;
    return static_cast<uint32_t>((z ^ (z >> 31)) >> 32);
}

}  // namespace

void Random::seed(uint64_t seed) {
    stateOfBits() = seed;
    srand48(static_cast<long>(seed));
    lookGenerator().seed(static_cast<uint32_t>(seed) + 1);
}

uint32_t Random::arc4random() {
    return nextBits();
}

void Random::srand48(long seed) {
    state48 = ((static_cast<uint64_t>(seed) << 16) + 0x330E) & mask48;
}

long Random::lrand48() {
    state48 = (0x5DEECE66D * state48 + 0xB) & mask48;
    return static_cast<long>(state48 >> 17);
}

double Random::rand_0_1() {
    return static_cast<double>(lrand48()) / 2147483648.0;
}

float Random::forEffects(float low, float high) {
    constexpr auto steps = 1 << 20;
    return low + (high - low) * static_cast<float>(lookGenerator()() % steps) / steps;
}

}  // namespace engine
