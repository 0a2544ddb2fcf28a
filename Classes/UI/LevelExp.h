#pragma once

// The player's experience within his level, and how much the level takes.
struct LevelExp {
    int gained, whole;
};
LevelExp expOfLevel();
