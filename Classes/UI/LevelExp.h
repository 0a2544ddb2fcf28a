#pragma once

#include <string>

// The player's experience within his level, and how much the level takes: nothing any more at the highest.
struct LevelExp {
    int gained, whole;

    std::string words() const;
    float percent() const;
};
LevelExp expOfLevel();
