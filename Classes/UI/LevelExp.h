#pragma once

#include <string>

// The experience that the player has gained since the last level, and how much the next level needs in total.
// At the highest level, `needed` is 0.
struct LevelExp {
    int gained, needed;

    std::string words() const;
    float percent() const;
};
LevelExp expOfLevel();
