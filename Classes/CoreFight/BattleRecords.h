#pragma once

#include <array>
#include <string>

#include "Prelude.h"

// Gems that one pass has cleared, by colour: what becomes energy and blows.
struct FightMessage {
    void addCityNatureBuff(const std::string& cityId, int level);

    std::array<int, 7> counts{};
};

// A colour that a script wants in a cell.
struct BallColor {
    int column = 0, row = 0, colour = 0;
};

struct PointVec {
    int row = 0, col = 0;
};

// The gem touched last: where it stood and what it was.
struct CopySushi {
    Vec2 position;
    int colour = 0;
};
