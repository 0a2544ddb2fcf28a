#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <functional>
#include <string>
#include <vector>

// Figures that the game keeps, measured in one run: BENCH(Name) { ... report(...); } registers itself, and
// the program runs them all, or those whose names hold a given word.
struct Bench {
    static std::vector<Bench>& all() {
        static std::vector<Bench> list;
        return list;
    }
    Bench(const char* name, void (*run)()) : name(name), run(run) { all().push_back(*this); }

    std::string name;
    void (*run)();

    // One line: NAME VALUE GOAL met|missed. The goal is the largest value allowed, or the least one wanted.
    static void report(const std::string& name, double value, double goal) {
        print(name, value, goal, value < goal);
    }
    static void reportAtLeast(const std::string& name, double value, double goal) {
        print(name, value, goal, value >= goal);
    }

    // How many times as long the one takes as the other. They run in turn, so that whatever else the machine
    // does disturbs both alike, and the middle one of all rounds counts.
    static double ratio(int rounds, const std::function<void()>& one, const std::function<void()>& other) {
        one();  // what only the first time takes
        other();
        std::vector<double> ratios;
        for (int i = 0; i < rounds; ++i) {
            double first = seconds(one);
            ratios.push_back(first / seconds(other));
        }
        std::sort(ratios.begin(), ratios.end());
        return ratios[ratios.size() / 2];
    }

    // Seconds of the fastest of several runs: the others were disturbed.
    static double fastest(int runs, const std::function<void()>& work) {
        double best = seconds(work);
        for (int i = 1; i < runs; ++i) best = std::min(best, seconds(work));
        return best;
    }

private:
    static double seconds(const std::function<void()>& work) {
        auto start = std::chrono::steady_clock::now();
        work();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    }

    static void print(const std::string& name, double value, double goal, bool met) {
        std::printf("%s %.3f %.3f %s\n", name.c_str(), value, goal, met ? "met" : "missed");
        std::fflush(stdout);
    }
};

#define BENCH(name)                                 \
    static void name();                             \
    static const Bench register##name(#name, name); \
    static void name()
