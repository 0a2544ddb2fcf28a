#pragma once

#include <array>
#include <functional>
#include <optional>
#include <vector>

// The rules of the board, on plain colours without sprites: which gems form a run (three or more of one
// colour in a line), and which swaps make one.
//
// Cells are numbered row by row, starting at the lower left: cell = row * 8 + column.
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

// The cells of one colour in a line through `cell`: first the cell itself, then those to the left (below),
// then those to the right (above).
std::vector<int> runAlongRow(const Colours&, int cell);
std::vector<int> runAlongColumn(const Colours&, int cell);

// The runs that a cell belongs to, the vertical one first. The cell itself is listed twice if it belongs to
// both.
struct Match {
    std::vector<int> cells;
    bool isSure = false;  // five in a line, or two lines that cross; makes the next surge certain
};
std::optional<Match> matchAt(const Colours&, int cell);

// A swap of two neighbours that makes a run.
struct Swap {
    int from = 0;   // the cell of the gem that completes the run
    int to = 0;     // its new cell
    int count = 3;  // approximate number of cleared gems, 3 to 5; used by the computer to compare swaps
};
std::vector<Swap> possibleSwaps(const Colours&);  // incomplete while gems are falling
bool hasMove(const Colours&);

// Removes the runs from a new board. `repair` gets a cell that belongs to a run, and swaps its gem with
// another one in `colours`. `repair` is called until it returns true. Then the search for runs starts over.
void removeReadyRuns(const int* colours, const std::function<bool(int cell)>& repair);

}  // namespace board
