#pragma once

#include <functional>

// One figure that the program is held to: a ratio measured in one run, so that the machine does not matter.
//
//     static Figure batches("sprites against single draws", Figure::atLeast, 1.5, [] { return ...; });
class Figure {
public:
    enum Goal { atLeast, atMost };

    Figure(const char* name, Goal, double goal, std::function<double()> measure);

    // Runs those whose name holds `part`; prints a line each. How many missed their goal.
    static int runAll(const char* part);
};

// Seconds that a call takes: the best of some rounds, since other programs only ever add to it.
double fastest(int rounds, const std::function<void()>& call);
