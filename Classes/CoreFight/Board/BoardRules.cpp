#include "CoreFight/Board/BoardRules.h"

#include <algorithm>

namespace board {
namespace {

struct Step {
    int row, col;
};
constexpr Step alongRow{0, 1}, alongColumn{1, 0};

int colourOf(const Colours& colours, int cell) {
    return colours[static_cast<size_t>(cell)];
}

// Calls `visit` for all other gems of the run through a cell.
template <class Visit>
void walkRun(const Colours& colours, int cell, Step step, Visit visit) {
    const int colour = colourOf(colours, cell);
    for (int way : {-1, 1}) {
        int row = rowOf(cell) + way * step.row, col = colOf(cell) + way * step.col;
        while (isInside(row, col) && colourOf(colours, cellAt(row, col)) == colour) {
            visit(cellAt(row, col));
            row += way * step.row;
            col += way * step.col;
        }
    }
}

std::vector<int> runThrough(const Colours& colours, int cell, Step step) {
    std::vector<int> run{cell};
    walkRun(colours, cell, step, [&](int other) { run.push_back(other); });
    return run;
}

// Called very often, so it does not allocate a list.
bool hasRunAt(const Colours& colours, int cell) {
    for (Step step : {alongRow, alongColumn}) {
        int length = 1;
        walkRun(colours, cell, step, [&](int) { ++length; });
        if (length >= 3) return true;
    }
    return false;
}

int colourAt(const Colours& colours, int row, int col) {
    return isInside(row, col) ? colourOf(colours, cellAt(row, col)) : none;
}

// Two gems of one colour that lack a third one for a run. They are neighbours, or there is one cell between
// them.
class Pair {
public:
    Pair(const Colours& colours, int row, int col, Step line, int distance)
        : colours(colours),
          line(line),
          colour(colourAt(colours, row, col)),
          first(cellAt(row, col)),
          second(cellAt(row + line.row * distance, col + line.col * distance)) {
        if (distance == 2) {
            addEnd(row + line.row, col + line.col);
        } else {
            addEnd(row - line.row, col - line.col);
            addEnd(row + line.row * 2, col + line.col * 2);
        }
    }

    void addSwaps(std::vector<Swap>& swaps) const {
        for (int end : ends) {
            if (auto swap = swapInto(end)) swaps.push_back(*swap);
        }
    }

private:
    void addEnd(int row, int col) {
        if (isInside(row, col)) ends.push_back(cellAt(row, col));
    }

    bool isInLine(int cell) const {
        return line.row == 0 ? rowOf(cell) == rowOf(first) : colOf(cell) == colOf(first);
    }

    // The gems of the pair's colour next to the missing cell: below, to the right, above and to the left.
    std::vector<int> sourcesOf(int end) const {
        std::vector<int> sources;
        for (Step step : {Step{-1, 0}, Step{0, 1}, Step{1, 0}, Step{0, -1}}) {
            int row = rowOf(end) + step.row, col = colOf(end) + step.col;
            if (!isInside(row, col)) continue;
            int cell = cellAt(row, col);
            if (cell == first || cell == second) continue;
            if (colourOf(colours, cell) == colour) sources.push_back(cell);
        }
        return sources;
    }

    // True if the gem has a neighbour of its colour at a right angle to the pair's line.
    bool goesOnAcross(int cell) const {
        int row = rowOf(cell), col = colOf(cell);
        return colourAt(colours, row + line.col, col + line.row) == colour ||
               colourAt(colours, row - line.col, col - line.row) == colour;
    }

    std::optional<Swap> swapInto(int end) const {
        std::vector<int> sources = sourcesOf(end);
        if (sources.empty()) return std::nullopt;
        auto inLine = std::find_if(sources.begin(), sources.end(), [&](int cell) { return isInLine(cell); });
        if (sources.size() == 1 || inLine == sources.end())
            return Swap{.from = sources[0], .to = end, .count = 3};
        if (sources.size() == 3) return Swap{.from = *inLine, .to = end, .count = 5};
        int across = sources[inLine == sources.begin() ? 1 : 0];
        // If the gem beside the line belongs to a second run, it must stay, and the gem in line moves.
        // Otherwise the gem beside the line moves and makes a line of four.
        return goesOnAcross(across) ? Swap{.from = *inLine, .to = end, .count = 5}
                                    : Swap{.from = across, .to = end, .count = 4};
    }

    const Colours& colours;
    Step line;
    int colour, first, second;
    std::vector<int> ends;  // the cells that complete the run
};

}  // namespace

std::vector<int> runAlongRow(const Colours& colours, int cell) {
    return runThrough(colours, cell, alongRow);
}
std::vector<int> runAlongColumn(const Colours& colours, int cell) {
    return runThrough(colours, cell, alongColumn);
}

std::optional<Match> matchAt(const Colours& colours, int cell) {
    if (colourOf(colours, cell) == none || !hasRunAt(colours, cell)) return std::nullopt;
    std::vector<int> row = runAlongRow(colours, cell), column = runAlongColumn(colours, cell);
    Match match;
    match.isSure = (row.size() >= 3 && column.size() >= 3) || row.size() >= 5 || column.size() >= 5;
    if (column.size() >= 3) match.cells = column;
    if (row.size() >= 3) match.cells.insert(match.cells.end(), row.begin(), row.end());
    return match;
}

std::vector<Swap> possibleSwaps(const Colours& colours) {
    std::vector<Swap> swaps;
    for (Step line : {alongRow, alongColumn}) {
        for (int cell = 0; cell < cells; ++cell) {
            int row = rowOf(cell), col = colOf(cell);
            for (int distance : {1, 2}) {
                int otherRow = row + line.row * distance, otherCol = col + line.col * distance;
                if (!isInside(otherRow, otherCol)) continue;
                int colour = colourAt(colours, row, col), other = colourAt(colours, otherRow, otherCol);
                if (colour == none || other == none)
                    return swaps;  // gems are still falling, so the list does not matter yet
                if (colour == other) Pair(colours, row, col, line, distance).addSwaps(swaps);
            }
        }
    }
    return swaps;
}

// The board must be full, because three empty cells would count as a run.
bool hasMove(const Colours& colours) {
    Colours tried = colours;
    for (int cell = 0; cell < cells; ++cell) {
        for (Step step : {alongRow, alongColumn}) {
            int row = rowOf(cell) + step.row, col = colOf(cell) + step.col;
            if (!isInside(row, col)) continue;
            auto &a = tried[static_cast<size_t>(cell)], &b = tried[static_cast<size_t>(cellAt(row, col))];
            if (a == b) continue;
            std::swap(a, b);
            bool makesRun = hasRunAt(tried, cell) || hasRunAt(tried, cellAt(row, col));
            std::swap(a, b);
            if (makesRun) return true;
        }
    }
    return false;
}

void removeReadyRuns(const int* colours, const std::function<bool(int)>& repair) {
    auto lastOfThree = [&](int cell) {
        int row = rowOf(cell), col = colOf(cell);
        if (col + 2 < side && colours[cell] == colours[cell + 1] && colours[cell] == colours[cell + 2])
            return cell + 2;
        if (row + 2 < side && colours[cell] == colours[cell + side] &&
            colours[cell] == colours[cell + 2 * side]) {
            return cell + 2 * side;
        }
        return int{none};
    };
    for (int cell = 0; cell < cells; ++cell) {
        int broken = lastOfThree(cell);
        if (broken == none) continue;
        while (!repair(broken)) {
        }
        cell = -1;  // start over, because the repair may have made a new run elsewhere
    }
}

}  // namespace board
