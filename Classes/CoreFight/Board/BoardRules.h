#pragma once

#include <array>
#include <functional>
#include <optional>
#include <vector>

// The rules of the gems, on plain colours: what is a run, which swaps make one, what a fresh board looks
// like. The battle shows what is decided here.
//
// Cells count row by row from the lower left: cell = row * 8 + column.
namespace board {

constexpr int side = 8, cells = side * side;
constexpr int none = -1;  // an empty cell
using Colours = std::array<int, cells>;

constexpr int cellAt(int row, int col) {
    return row * side + col;
}
constexpr int rowOf(int cell) {
    return cell / side;
}
constexpr int colOf(int cell) {
    return cell % side;
}
constexpr bool isInside(int row, int col) {
    return row >= 0 && row < side && col >= 0 && col < side;
}
constexpr bool areNeighbours(int a, int b) {
    return isInside(rowOf(a), colOf(a)) && isInside(rowOf(b), colOf(b)) &&
           (a - b == side || b - a == side || (rowOf(a) == rowOf(b) && (a - b == 1 || b - a == 1)));
}

// The gems of one colour in a line through a cell: the cell itself, then those to the left (below), then
// those to the right (above).
std::vector<int> runAlongRow(const Colours&, int cell);
std::vector<int> runAlongColumn(const Colours&, int cell);

// What a cell is part of: its runs of three and more, the one along the column first. A cell in both stands
// in it twice.
struct Match {
    std::vector<int> cells;
    bool isSure = false;  // five in a line or two lines that cross: the next surge is certain
};
std::optional<Match> matchAt(const Colours&, int cell);

// Two neighbours that make a run when they change places.
struct Swap {
    int from = 0;   // the gem that completes the run
    int to = 0;     // where it goes
    int count = 3;  // gems that go: 3 to 5
};
std::vector<Swap> possibleSwaps(const Colours&);
bool hasMove(const Colours&);

// Takes ready runs apart: `repair` is asked to put another gem into a cell until it says that it is done.
void removeReadyRuns(const int* colours, const std::function<bool(int cell)>& repair);

}  // namespace board
