#include <cstdio>

#include "engine/base/Log.h"
#include "host/soak/Programs.h"

// pelmix-soak: players without a face, in one of six programs. The first whose option is given runs.

namespace {

struct Program {
    const char *name, *options;
    int (*run)(const Options&);
};

constexpr Program programs[] = {
    {"duelist", "server data delay duels speed seed log", fightDuels},
    {"life", "server data minutes speed seed log", liveEvening},
    {"duels", "tables speed seed log", judgeDuels},
    {"evenings", "rivals minutes speed seed log", watchEvenings},
    {"stage", "careless battles seed log", visitStage},
    {"battles", "tables seed log", playBattles},
};

}  // namespace

int main(int count, char** words) {
    const Options options(count, words);
    const Program* chosen = std::end(programs) - 1;
    for (const Program& one : programs) {
        if (options.has(one.name)) {
            chosen = &one;
            break;
        }
    }
    if (!options.fit(std::string(chosen->name) + " " + chosen->options)) {
        std::fprintf(stderr,
                     "pelmix-soak [--battles N [--tables FOLDER] | --stage FILE [--battles N] [--careless] | "
                     "--duels N [--tables FOLDER] [--speed N] | "
                     "--evenings N [--rivals] [--minutes M] [--speed N]] [--seed S] [--log]\n");
        return 2;
    }
    if (!options.has("log")) engine::setLogSink([](const std::string&) {});
    return chosen->run(options);
}
