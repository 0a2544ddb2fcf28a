// pelmix-soak: simulated players test the game without a window.

#include <cstdio>

#include "engine/base/Log.h"
#include "host/soak/Modes.h"

namespace {

struct Mode {
    const char* name;  // the option that selects the mode
    const char* otherOptions;
    int (*run)(const Options&);
};

// If several modes match the command line, the first one in this table is used. For example, `--duelist 0
// --duels 5` starts a duelist. If none matches, the last one is used.
constexpr Mode modes[] = {
    // Used only by processes that `judgeDuels` and `playEvenings` start.
    {"duelist", "server data delay first duels speed seed log", fightDuels},
    {"run", "server data minutes speed seed log", playEvening},

    {"duels", "tables speed seed log", judgeDuels},
    {"evenings", "rivals minutes speed seed log", playEvenings},
    {"stage", "careless battles seed log", playStageBattles},
    {"battles", "tables seed log", playRandomBattles},
};

const Mode& chosenMode(const Options& options) {
    for (const Mode& mode : modes) {
        if (options.has(mode.name)) return mode;
    }
    return *std::rbegin(modes);
}

}  // namespace

int main(int count, char** words) {
    const Options options(count, words);
    const Mode& mode = chosenMode(options);
    if (!options.areAllIn(std::string(mode.name) + " " + mode.otherOptions)) {
        std::fprintf(stderr,
                     "Usage: pelmix-soak [--battles N [--tables FOLDER] | "
                     "--stage FILE [--battles N] [--careless] | "
                     "--duels N [--tables FOLDER] [--speed N] | "
                     "--evenings N [--rivals] [--minutes M] [--speed N]] [--seed S] [--log]\n");
        return 2;
    }
    if (!options.has("log")) engine::setLogSink([](const std::string&) {});
    return mode.run(options);
}
