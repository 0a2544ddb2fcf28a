#include <gtest/gtest.h>

#include "CoreFight/AI.h"
#include "CoreFight/Board/BoardRules.h"
#include "Numbers.h"
#include "engine/base/Random.h"

using board::Colours;

namespace {

// A board without a run or a move, into which a case writes its gems. Rows are read from the top down, as
// they are seen; '.' keeps the quiet ground.
Colours draw(std::initializer_list<const char*> rows) {
    Colours colours{};
    for (int cell = 0; cell < board::cells; ++cell) {
        colours[size_t(cell)] = 10 + (board::colOf(cell) + 3 * board::rowOf(cell)) % 7;
    }
    int row = static_cast<int>(rows.size()) - 1;
    for (const char* line : rows) {
        for (int col = 0; line[col]; ++col) {
            if (line[col] != '.') colours[size_t(board::cellAt(row, col))] = line[col] - '0';
        }
        --row;
    }
    return colours;
}

TEST(BoardRules, MatchesAreJudgedByTheirShape) {
    struct Case {
        const char* what;
        Colours colours;
        int cell;
        size_t entries;
        bool isSure;
    };
    const Case cases[] = {
        {"two are none", draw({"11......"}), 0, 0, false},
        {"three", draw({"111....."}), 1, 3, false},
        {"four", draw({".1111..."}), 2, 4, false},
        {"five are sure", draw({"11111..."}), 0, 5, true},
        {"a corner counts twice and is sure", draw({"1.......", "1.......", "111....."}), 0, 6, true},
        {"the end of its arm is plain", draw({"1.......", "1.......", "111....."}), board::cellAt(2, 0), 3,
         false},
    };
    for (const Case& c : cases) {
        auto match = board::matchAt(c.colours, c.cell);
        EXPECT_EQ(match ? match->cells.size() : 0, c.entries) << c.what;
        EXPECT_EQ(match && match->isSure, c.isSure) << c.what;
    }
}

TEST(BoardRules, SwapsKnowHowManyGemsTheyClear) {
    struct Case {
        const char* what;
        Colours colours;
        std::vector<std::array<int, 3>> swaps;  // from, to, count
    };
    auto at = board::cellAt;
    const Case cases[] = {
        {"a gap is filled from one side only",
         draw({".1......", "1.1.....", ".1......"}),
         {{at(0, 1), at(1, 1), 3}}},
        {"three round an end: the one in line moves",
         draw({".....1..", "...11.1.", ".....1.."}),
         {{at(1, 6), at(1, 5), 5}, {at(1, 6), at(1, 5), 3}}},
        {"one in line and one across: four in a row",
         draw({".....1..", "...11.1."}),
         {{at(1, 5), at(0, 5), 4}, {at(1, 5), at(0, 5), 3}}},
        {"two across: the lower one", draw({".....1..", "...11...", ".....1.."}), {{at(0, 5), at(1, 5), 3}}},
    };
    for (const Case& c : cases) {
        std::vector<std::array<int, 3>> found;
        for (const board::Swap& swap : board::possibleSwaps(c.colours))
            found.push_back({swap.from, swap.to, swap.count});
        for (const auto& expected : c.swaps) {
            EXPECT_TRUE(std::count(found.begin(), found.end(), expected))
                << c.what << ": " << expected[0] << " to " << expected[1];
        }
        EXPECT_TRUE(board::hasMove(c.colours)) << c.what;
    }
    EXPECT_FALSE(board::hasMove(draw({})));
    EXPECT_FALSE(board::hasMove(draw({"..1.....", ".1......", "1......."})));  // a diagonal is no move
    EXPECT_TRUE(board::possibleSwaps(draw({})).empty());
}

TEST(BoardRules, FreshBoardsAreFair) {
    engine::Random::seed(7);
    int withoutMove = 0;
    for (int i = 0; i < 10000; ++i) {
        Colours colours{};
        AI::getInstance()->createTable(colours.data());
        ASSERT_LE(std::count(colours.begin(), colours.end(), GemColour::Attack), 8);
        for (int cell = 0; cell < board::cells; ++cell)
            ASSERT_FALSE(board::matchAt(colours, cell)) << "board " << i;
        // The list of swaps and the plain test are two ways to the same answer.
        ASSERT_EQ(board::hasMove(colours), !board::possibleSwaps(colours).empty()) << "board " << i;
        withoutMove += !board::hasMove(colours);
    }
    EXPECT_LT(withoutMove, 100);
    Colours colours{};
    AI::getInstance()->createTable(colours.data(), 1);
    EXPECT_EQ(std::count(colours.begin(), colours.end(), 1), 0);
}

}  // namespace
