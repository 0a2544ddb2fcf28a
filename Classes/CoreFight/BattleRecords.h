#pragma once

#include <array>
#include <string>

#include "Prelude.h"

// The number of gems cleared at once, by colour. Cleared gems give the cards energy or let the first card
// attack.
struct FightMessage {
    void addCityNatureBuff(const std::string& cityId, int level);

    std::array<int, 7> counts{};
};

// The colour that a script wants for the next new gem of a cell.
struct BallColor {
    int column = 0, row = 0, colour = 0;
};

struct PointVec {
    int row = 0, col = 0;
};

// The position and colour of the gem that was touched last.
struct CopySushi {
    Vec2 position;
    int colour = 0;
};
