#include "duels/Board.h"

#include <algorithm>

namespace {

constexpr int side = 8;
constexpr int attackGem = gemColours - 1;  // the last colour, so `below(attackGem)` returns any other colour
constexpr int maxAttackGems = 8;           // as on the boards that the game creates

std::size_t cell(int row, int column) {
    return static_cast<std::size_t>(row) * side + static_cast<std::size_t>(column);
}

// True if three gems in a row or column have the same colour. `step` is 1 or `side`.
bool isRun(const std::vector<int>& board, std::size_t first, std::size_t step) {
    return board[first] == board[first + step] && board[first] == board[first + 2 * step];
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
            attackGems += colour == attackGem;
        }
        // A random board has about a dozen runs of three. Each gem that completes a run gets another colour,
        // so that no run is left.
        for (std::size_t i = 0; i < board.size(); ++i) {
            const auto completes = [&](int colour) {
                return (i % side >= 2 && board[i - 1] == colour && board[i - 2] == colour) ||
                       (i >= 2 * side && board[i - side] == colour && board[i - 2 * side] == colour);
            };
            while (completes(board[i])) board[i] = dice.below(attackGem);
        }
    } while (!hasPossibleMove(board));
    return board;
}
