#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/PlayLayer.h"

// Two quick checks whether `boardColours`, which has no empty cells, contains three equal gems close to each
// other. Not every such pattern can become a match with one swap, so the battle asks `board::hasMove`
// instead. At the moment, only tests call these checks.

// True for two neighbours and a third gem in the same line, with one cell in between.
bool PlayLayer::IntervalJudgement() {
    auto colourAt = [this](int row, int col) {
        return board::isInside(row, col) ? boardColours[static_cast<size_t>(board::cellAt(row, col))]
                                         : board::none;
    };
    for (int cell = 0; cell < board::cells; ++cell) {
        const int row = board::rowOf(cell), col = board::colOf(cell), colour = colourAt(row, col);
        const bool isRightEqual = colourAt(row, col + 1) == colour;
        const bool isUpperEqual = colourAt(row + 1, col) == colour;
        if (isRightEqual && (colourAt(row, col - 2) == colour || colourAt(row, col + 3) == colour))
            return true;
        if (isUpperEqual && (colourAt(row - 2, col) == colour || colourAt(row + 3, col) == colour))
            return true;
    }
    return false;
}

// True if the search finds three linked gems that do not fit into a square of 2 x 2 cells. Gems are also
// linked diagonally. The search judges only one group of three for each start, so it can miss some.
bool PlayLayer::LineJudgement() {
    for (int cell = 0; cell < board::cells; ++cell) {
        isPathFound = false;
        pathPoints.clear();
        pathVisited.fill(0);
        SearchPath(board::rowOf(cell), board::colOf(cell), boardColours[static_cast<size_t>(cell)]);
        if (isPathFound) return true;
    }
    return false;
}

// Follows the links from a gem until `pathPoints` contains three gems, and sets `isPathFound` if they do not
// fit into a square. The first gem is not in `pathPoints` yet, but it can join later, as a neighbour of its
// neighbour.
void PlayLayer::SearchPath(int row, int col, int colour) {
    constexpr int sumInASquare = 4;  // of the squared distances between three gems in 2 x 2 cells
    constexpr int directions = 8;
    for (int direction = 0; direction < directions; ++direction) {
        const bool isJudged = pathPoints.size() >= 3;
        if (isJudged) return;
        if (!CheckPath(row, col, direction, colour)) continue;
        const PointVec next = neighbourOf(row, col, direction);
        pathPoints.push_back(next);
        pathVisited[static_cast<size_t>(board::cellAt(next.row, next.col))] = 1;
        if (pathPoints.size() < 3) {
            SearchPath(next.row, next.col, colour);
        } else {
            isPathFound = SumOfSquare(pathPoints[0], pathPoints[1], pathPoints[2]) > sumInASquare;
        }
    }
}

// True if the neighbour in this direction has the colour and is not in `pathPoints` yet.
bool PlayLayer::CheckPath(int row, int col, int direction, int colour) {
    const PointVec next = neighbourOf(row, col, direction);
    if (!board::isInside(next.row, next.col)) return false;
    const auto cell = static_cast<size_t>(board::cellAt(next.row, next.col));
    return boardColours[cell] == colour && pathVisited[cell] != 1;
}

PointVec PlayLayer::neighbourOf(int row, int col, int direction) const {
    const auto i = static_cast<size_t>(direction);
    return {row + pathRowStep[i], col + pathColStep[i]};
}

int PlayLayer::SumOfSquare(PointVec a, PointVec b, PointVec c) {
    auto squaredDistance = [](PointVec p, PointVec q) {
        return (p.row - q.row) * (p.row - q.row) + (p.col - q.col) * (p.col - q.col);
    };
    return squaredDistance(a, b) + squaredDistance(a, c) + squaredDistance(c, b);
}
