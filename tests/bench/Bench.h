#pragma once

#include <chrono>
#include <cstdio>
#include <functional>
#include <string>
#include <vector>

// Figures that the game keeps, measured in one run: BENCH(Name) { ... report(...); } registers itself, and
// the program runs them all.
struct Bench {
    static std::vector<void (*)()>& all() {
        static std::vector<void (*)()> list;
        return list;
    }
    explicit Bench(void (*run)()) { all().push_back(run); }

    // One line: NAME VALUE GOAL met|missed. The goal is the largest value allowed, or the least one wanted.
    static void report(const std::string& name, double value, double goal) {
        print(name, value, goal, value < goal);
    }
    static void reportAtLeast(const std::string& name, double value, double goal) {
        print(name, value, goal, value >= goal);
    }

    // Seconds of the fastest of several runs: the others were disturbed.
    static double fastest(int runs, const std::function<void()>& work) {
        double best = 1e9;
        for (int i = 0; i < runs; ++i) {
            auto start = std::chrono::steady_clock::now();
            work();
            best = std::min(best,
                            std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        }
        return best;
    }

private:
    static void print(const std::string& name, double value, double goal, bool met) {
        std::printf("%s %.3f %.3f %s\n", name.c_str(), value, goal, met ? "met" : "missed");
        std::fflush(stdout);
    }
};

#define BENCH(name)                          \
    static void name();                      \
    static const Bench register##name(name); \
    static void name()
