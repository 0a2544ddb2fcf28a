#include <gtest/gtest.h>

#include "CoreFight/AI.h"
#include "CoreFight/Board/BoardRules.h"
#include "Numbers.h"
#include "engine/base/Random.h"

using board::cellAt;
using board::Colours;

namespace {

// Returns a board with these gems. The last row is row 0, at the bottom. All cells that are '.' or not given
// get other colours, without a run or a move.
Colours draw(std::initializer_list<const char*> rows) {
    Colours colours{};
    for (int cell = 0; cell < board::cells; ++cell) {
        constexpr int otherColours = 10;
        colours[size_t(cell)] = otherColours + (board::colOf(cell) + 3 * board::rowOf(cell)) % 7;
    }
    int row = static_cast<int>(rows.size()) - 1;
    for (const char* line : rows) {
        for (int col = 0; line[col]; ++col) {
            if (line[col] != '.') colours[size_t(cellAt(row, col))] = line[col] - '0';
        }
        --row;
    }
    return colours;
}

TEST(BoardRules, TheShapeOfAMatchDecidesItsSizeAndWhetherItSurges) {
    struct Case {
        const char* what;
        Colours colours;
        int cell;
        size_t size;         // the gem at the corner of an L shape counts twice
        bool surgesForSure;  // after other matches, a surge depends on chance
    };
    const Colours corner = draw({"1.......", "1.......", "111....."});
    const Case cases[] = {
        {"two gems", draw({"11......"}), cellAt(0, 0), 0, false},
        {"three gems", draw({"111....."}), cellAt(0, 1), 3, false},
        {"four gems", draw({".1111..."}), cellAt(0, 2), 4, false},
        {"five gems", draw({"11111..."}), cellAt(0, 0), 5, true},
        {"an L shape, seen from its corner", corner, cellAt(0, 0), 6, true},
        {"an L shape, seen from its end", corner, cellAt(2, 0), 3, false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        const auto match = board::matchAt(c.colours, c.cell);
        EXPECT_EQ(match ? match->cells.size() : 0, c.size);
        EXPECT_EQ(match && match->isSure, c.surgesForSure);
    }
}

// The computer chooses its move from this list. For each pair of equal gems that lacks a third one, the list
// contains one swap into each gap. So a swap that completes two pairs is listed twice, and other gems that
// could fill the same gap are not listed. Here, each gem counts once.
TEST(BoardRules, PossibleSwapsAreListedWithTheSizeOfTheirMatch) {
    struct Case {
        const char* what;
        Colours colours;
        std::vector<std::string> swaps;  // "row,column to row,column"
    };
    const Case cases[] = {
        {"a gem from below or from the right fills the gap",
         draw({".1......", "1.1.....", ".1......"}),
         {"0,1 to 1,1: 3 gems", "1,2 to 1,1: 3 gems"}},
        {"a gap between two columns and a row",
         draw({".....1..", "...11.1.", ".....1.."}),
         {"1,6 to 1,5: 5 gems", "0,5 to 1,5: 3 gems", "1,6 to 1,5: 3 gems"}},
        // The pair in columns 3 and 4 also counts the gem in column 6. The pair in columns 4 and 6 does not
        // count the gem in column 3.
        {"a gem from above joins four gems",
         draw({".....1..", "...11.1."}),
         {"1,5 to 0,5: 4 gems", "1,5 to 0,5: 3 gems"}},
        {"a gem from below or from the left fills the gap",
         draw({".....1..", "...11...", ".....1.."}),
         {"0,5 to 1,5: 3 gems", "1,4 to 1,5: 3 gems"}},
    };
    const auto placeOf = [](int cell) {
        return std::to_string(board::rowOf(cell)) + "," + std::to_string(board::colOf(cell));
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        std::vector<std::string> found;
        for (const board::Swap& swap : board::possibleSwaps(c.colours)) {
            found.push_back(placeOf(swap.from) + " to " + placeOf(swap.to) + ": " +
                            std::to_string(swap.count) + " gems");
        }
        EXPECT_EQ(found, c.swaps);
        EXPECT_TRUE(board::hasMove(c.colours));
    }
}

TEST(BoardRules, BoardsWithoutAMoveAreRecognised) {
    const Colours diagonal = draw({"..1.....", ".1......", "1......."});
    EXPECT_FALSE(board::hasMove(draw({})));
    EXPECT_FALSE(board::hasMove(diagonal));
    EXPECT_TRUE(board::possibleSwaps(draw({})).empty());
}

TEST(BoardRules, NewBoardsHaveNoMatchesAndFewAttackGems) {
    engine::Random::seed(7);
    int boardsWithoutMove = 0;
    for (int i = 0; i < 10000; ++i) {
        SCOPED_TRACE(i);
        Colours colours{};
        AI::getInstance()->createTable(colours.data());
        constexpr int mostAttackGems = 8;
        ASSERT_LE(std::count(colours.begin(), colours.end(), GemColour::Attack), mostAttackGems);
        for (int cell = 0; cell < board::cells; ++cell) ASSERT_FALSE(board::matchAt(colours, cell));
        ASSERT_EQ(board::hasMove(colours), !board::possibleSwaps(colours).empty());
        if (!board::hasMove(colours)) ++boardsWithoutMove;
    }
    EXPECT_LT(boardsWithoutMove, 100) << "The battle has to shuffle these boards before the first move.";
}

TEST(BoardRules, ANewBoardCanLeaveOutAColour) {
    Colours colours{};
    AI::getInstance()->createTable(colours.data(), GemColour::Red);
    EXPECT_EQ(std::count(colours.begin(), colours.end(), GemColour::Red), 0);
}

}  // namespace
