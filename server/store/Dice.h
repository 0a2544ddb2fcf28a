#pragma once

#include <cstdint>
#include <random>
#include <vector>

// The source of all random numbers. With the same seed, it returns the same numbers again.
class Dice {
public:
    Dice() : source(std::random_device{}()) {}

    void seed(std::uint64_t value) { source.seed(value); }
    // Returns a number from 0 to `count` - 1, or 0 if `count` is 0.
    int below(int count) {
        return count > 0 ? static_cast<int>(source() % static_cast<std::uint64_t>(count)) : 0;
    }
    int between(int least, int most) { return least + below(most - least + 1); }
    // Returns a random index. Each weight is the relative chance of its own index.
    int weighted(const std::vector<int>& weights);
    // Returns a random item, or an empty one if there are none.
    template <class T>
    T pick(const std::vector<T>& items) {
        return items.empty() ? T() : items[static_cast<std::size_t>(below(static_cast<int>(items.size())))];
    }

private:
    std::mt19937_64 source;
};
