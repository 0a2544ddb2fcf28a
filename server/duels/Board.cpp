// The first board of a duel. It has no three equal gems in a row or column, and the player can make a move.
#include "duels/Board.h"

#include <utility>

namespace {

constexpr std::size_t side = 8, cells = side * side;
constexpr int attackColour = gemColours - 1;  // the last colour
constexpr int maxAttackGems = 8;              // as on the boards that the game creates

int drawColour(Dice& dice) {
    return dice.below(gemColours);
}

int drawOtherThanAttack(Dice& dice) {
    return dice.below(attackColour);
}

// True if a gem has the same colour as the two gems before it in its row or column.
bool completesRun(const std::vector<int>& board, std::size_t cell) {
    const auto isLikeTwoBefore = [&](std::size_t step) {
        return board[cell] == board[cell - step] && board[cell] == board[cell - 2 * step];
    };
    const std::size_t row = cell / side, column = cell % side;
    return (column >= 2 && isLikeTwoBefore(1)) || (row >= 2 && isLikeTwoBefore(side));
}

bool hasRun(const std::vector<int>& board) {
    for (std::size_t cell = 0; cell < cells; ++cell) {
        if (completesRun(board, cell)) return true;
    }
    return false;
}

// True if swapping two neighbours puts three gems of the same colour in a row or column. Expects a board
// without such a run.
bool hasPossibleMove(std::vector<int> board) {
    const auto makesRun = [&](std::size_t one, std::size_t other) {
        std::swap(board[one], board[other]);
        const bool isFound = hasRun(board);
        std::swap(board[one], board[other]);
        return isFound;
    };
    for (std::size_t cell = 0; cell < cells; ++cell) {
        const bool isLastInRow = cell % side == side - 1, isInLastRow = cell / side == side - 1;
        if (!isLastInRow && makesRun(cell, cell + 1)) return true;
        if (!isInLastRow && makesRun(cell, cell + side)) return true;
    }
    return false;
}

// Recolours each gem that completes a run of three. Never uses the colour of the attack gems, because their
// number is limited.
void removeRuns(std::vector<int>& board, Dice& dice) {
    for (std::size_t cell = 0; cell < cells; ++cell) {
        while (completesRun(board, cell)) board[cell] = drawOtherThanAttack(dice);
    }
}

}  // namespace

std::vector<int> makeBoard(Dice& dice) {
    std::vector<int> board(cells);
    do {
        int attackGems = 0;
        for (int& colour : board) {
            colour = attackGems < maxAttackGems ? drawColour(dice) : drawOtherThanAttack(dice);
            if (colour == attackColour) ++attackGems;
        }
        removeRuns(board, dice);
    } while (!hasPossibleMove(board));
    return board;
}
