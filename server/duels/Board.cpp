// The first board of a duel. It has no three equal gems in a row or column, and the player can make a move.
#include "duels/Board.h"

#include <algorithm>

namespace {

constexpr int side = 8;
constexpr int attackGem = gemColours - 1;  // the last colour, so `below(attackGem)` returns any other colour
constexpr int maxAttackGems = 8;           // as on the boards that the game creates

std::size_t cell(int row, int column) {
    return static_cast<std::size_t>(row) * side + static_cast<std::size_t>(column);
}

// True if the gem at `first` and the next two have the same colour. `step` is 1 for the next gems in the row,
// and `side` for those in the column.
bool isRun(const std::vector<int>& board, std::size_t first, std::size_t step) {
    return board[first] == board[first + step] && board[first] == board[first + 2 * step];
}

// True if a gem has the same colour as the two gems before it in its row or column.
bool completesRun(const std::vector<int>& board, std::size_t gem) {
    return (gem % side >= 2 && isRun(board, gem - 2, 1)) ||
           (gem >= 2 * side && isRun(board, gem - 2 * side, side));
}

bool hasRun(const std::vector<int>& board) {
    for (int row = 0; row < side; ++row) {
        for (int column = 0; column < side; ++column) {
            if (column + 2 < side && isRun(board, cell(row, column), 1)) return true;
            if (row + 2 < side && isRun(board, cell(row, column), side)) return true;
        }
    }
    return false;
}

// True if swapping two neighbours creates three equal gems. Expects a board that has none yet.
bool hasPossibleMove(std::vector<int> board) {
    const auto makesRun = [&](std::size_t one, std::size_t other) {
        std::swap(board[one], board[other]);
        const bool isFound = hasRun(board);
        std::swap(board[one], board[other]);
        return isFound;
    };
    for (int row = 0; row < side; ++row) {
        for (int column = 0; column < side; ++column) {
            if (column + 1 < side && makesRun(cell(row, column), cell(row, column + 1))) return true;
            if (row + 1 < side && makesRun(cell(row, column), cell(row + 1, column))) return true;
        }
    }
    return false;
}

}  // namespace

std::vector<int> makeBoard(Dice& dice) {
    std::vector<int> board(side * side);
    do {
        int attackGems = 0;
        for (int& colour : board) {
            colour = dice.below(attackGems < maxAttackGems ? gemColours : attackGem);
            if (colour == attackGem) ++attackGems;
        }
        // A random board has about a dozen runs of three. Each gem that completes a run gets another colour,
        // so that no run is left. The new colour is never that of the attack gems, because their number is
        // limited.
        for (std::size_t gem = 0; gem < board.size(); ++gem) {
            while (completesRun(board, gem)) board[gem] = dice.below(attackGem);
        }
    } while (!hasPossibleMove(board));
    return board;
}
