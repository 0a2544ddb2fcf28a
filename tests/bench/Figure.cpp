/*
 * Collects the figures that static `Figure` objects register before `main` starts, then measures
 * the chosen ones and compares each with its goal.
 */
#include "tests/bench/Figure.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <vector>

namespace {

struct Entry {
    const char* name;
    Figure::Goal kind;
    double goal;
    std::function<double()> measure;
};

std::vector<Entry>& entries() {
    // Created at the first call, because figures in other source files may be constructed before
    // the globals of this one.
    static std::vector<Entry> all;
    return all;
}

}  // namespace

Figure::Figure(const char* name, Goal kind, double goal, std::function<double()> measure) {
    entries().push_back({name, kind, goal, std::move(measure)});
}

int Figure::runAll(const char* part) {
    int missed = 0;
    for (const Entry& entry : entries()) {
        if (!std::strstr(entry.name, part)) continue;
        double value = entry.measure();
        // A value equal to the goal meets it. The comparison uses the unrounded value: 1.496 is
        // printed as 1.50 but misses a goal of at least 1.5.
        bool met = entry.kind == atLeast ? value >= entry.goal : value <= entry.goal;
        missed += !met;
        std::printf("%s %.2f %s%g %s\n", entry.name, value, entry.kind == atLeast ? ">=" : "<=", entry.goal,
                    met ? "met" : "missed");
        std::fflush(stdout);
    }
    return missed;
}

double fastest(int rounds, const std::function<void()>& call) {
    double best = 1e9;
    for (int i = 0; i < rounds; ++i) {
        auto start = std::chrono::steady_clock::now();
        call();
        std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
        best = std::min(best, taken.count());
    }
    return best;
}

// `pelmix-bench [PART]`: all figures, or those whose name holds PART.
int main(int count, char** words) {
    // Returns 1 for any number of misses, because an exit status keeps only 8 bits and 256 misses
    // would look like success.
    return Figure::runAll(count > 1 ? words[1] : "") ? 1 : 0;
}
