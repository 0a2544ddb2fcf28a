#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <functional>
#include <limits>
#include <string>
#include <vector>

// A benchmark that measures the game and compares the results with their goals.
//
//     BENCH(Name) { Bench::reportBelow("result", value, limit); }
//
// This defines a benchmark and registers it. `pelmix-bench` runs all of them; `pelmix-bench WORD` runs only
// those with this word in their names.
struct Bench {
    static std::vector<Bench>& all() {
        static std::vector<Bench> list;
        return list;
    }
    Bench(const char* name, void (*run)()) : name(name), run(run) { all().push_back(*this); }

    std::string name;
    void (*run)();

    // Both functions print a line with the name, the value, the goal, and "met" or "missed".
    static void reportBelow(const std::string& name, double value, double limit) {
        print(name, value, limit, value < limit);
    }
    static void reportAtLeast(const std::string& name, double value, double goal) {
        print(name, value, goal, value >= goal);
    }
    // Says why a benchmark cannot run on this machine.
    static void skip(const char* reason) { std::fprintf(stderr, "skipped: %s\n", reason); }

    // Returns how long the work takes.
    static double seconds(const std::function<void()>& work) {
        const auto start = std::chrono::steady_clock::now();
        work();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    }

    // Returns the time that `work` takes, divided by the time that `reference` takes. They run alternately,
    // so that other programs on the machine slow down both equally. The result is the median of all rounds.
    static double ratio(int rounds, const std::function<void()>& work,
                        const std::function<void()>& reference) {
        work();  // the first run of each may take longer, so it does not count
        reference();
        std::vector<double> ratios;
        for (int i = 0; i < rounds; ++i) {
            const double workSeconds = seconds(work);
            ratios.push_back(workSeconds / seconds(reference));
        }
        std::sort(ratios.begin(), ratios.end());
        return ratios[ratios.size() / 2];
    }

    // Returns the seconds of the fastest run, because other programs may have slowed down the rest.
    // `prepare` runs before each run and is not measured.
    static double fastest(int runs, const std::function<void()>& prepare, const std::function<void()>& work) {
        double best = std::numeric_limits<double>::infinity();
        for (int i = 0; i < runs; ++i) {
            prepare();
            best = std::min(best, seconds(work));
        }
        return best;
    }
    static double fastest(int runs, const std::function<void()>& work) {
        return fastest(runs, [] {}, work);
    }

private:
    static void print(const std::string& name, double value, double goal, bool isMet) {
        std::printf("%s %.3f %.3f %s\n", name.c_str(), value, goal, isMet ? "met" : "missed");
        std::fflush(stdout);
    }
};

#define BENCH(name)                                 \
    static void name();                             \
    static const Bench register##name(#name, name); \
    static void name()
