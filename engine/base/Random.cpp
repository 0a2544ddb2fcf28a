// There are three independent generators of random numbers. Battles use `arc4random` and `lrand48`, which
// give the same numbers for the same seed on every platform. Visual effects use the third one, so that they
// never change the course of a battle.
#include "engine/base/Random.h"

#include <random>

namespace engine {
namespace {

uint64_t& arc4randomState() {
    static uint64_t state = std::random_device{}();  // without a seed, each launch is different
    return state;
}

constexpr uint64_t mask48 = (uint64_t{1} << 48) - 1;
constexpr uint64_t lowestBits48 = 0x330E;  // `srand48` sets the lowest 16 bits of the state to this number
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

// The algorithm of the POSIX function with this name
long Random::lrand48() {
    state48 = (0x5DEECE66D * state48 + 0xB) & mask48;
    return static_cast<long>(state48 >> 17);
}

double Random::rand_0_1() {
    return static_cast<double>(lrand48()) / (uint64_t{1} << 31);
}

float Random::forEffects(float low, float high) {
    constexpr auto steps = 1 << 20;
    const auto step = static_cast<float>(effectGenerator()() % steps);
    return low + (high - low) * step / steps;
}

}  // namespace engine
