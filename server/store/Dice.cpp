// Random choices with different chances: with the weights {1, 3}, index 1 is drawn three times as often as 0.
#include "store/Dice.h"

#include <numeric>

int Dice::weighted(const std::vector<int>& weights) {
    int drawn = below(std::accumulate(weights.begin(), weights.end(), 0));
    for (std::size_t i = 0; i < weights.size(); ++i) {
        if (drawn < weights[i]) return static_cast<int>(i);
        drawn -= weights[i];
    }
    return 0;
}
