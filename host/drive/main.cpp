// pelmix-drive: runs the game from a script, without a window, and lists missing or broken files.

#include <getopt.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <optional>

#include "engine/base/Faults.h"
#include "host/Headless.h"
#include "host/Places.h"
#include "host/drive/Driver.h"

namespace {

struct Arguments {
    Session::Options session{.isTest = true};
    bool savesPictures = true;
    std::string scriptPath;
};

// Returns nothing if the command line is invalid.
std::optional<Arguments> readArguments(int count, char** words) {
    Arguments arguments;
    enum { Server, Data, Seed, Speed, Payment, NoPicture, Installed };
    const option known[] = {
        {"server", required_argument, nullptr, Server},   {"data", required_argument, nullptr, Data},
        {"seed", required_argument, nullptr, Seed},       {"speed", required_argument, nullptr, Speed},
        {"payment", required_argument, nullptr, Payment}, {"no-picture", no_argument, nullptr, NoPicture},
        {"installed", no_argument, nullptr, Installed},   {}};
    for (int found; (found = getopt_long(count, words, "", known, nullptr)) != -1;) {
        switch (found) {
            case Server: arguments.session.server = optarg; break;
            case Data: arguments.session.data = optarg; break;
            case Seed: arguments.session.seed = std::strtoull(optarg, nullptr, 10); break;
            case Speed: arguments.session.speed = std::max(1, std::atoi(optarg)); break;
            case Payment: arguments.session.payment = optarg; break;
            case NoPicture: arguments.savesPictures = false; break;
            // Uses only the files that a phone has after the installation.
            case Installed: arguments.session.roots = {Places::pack() + "/packaged"}; break;
            default: return std::nullopt;
        }
    }
    if (optind + 1 != count) return std::nullopt;
    arguments.scriptPath = words[optind];
    return arguments;
}

// Runs the whole script. When this returns, the game has ended, so it cannot report any more missing files.
bool play(const Arguments& arguments, std::istream& script) {
    // The driver comes first, because it sets the game's clock.
    Driver driver(arguments.savesPictures, arguments.session.speed);
    Headless game(arguments.session);
    return game.launch() && driver.run(script);
}

}  // namespace

int main(int count, char** words) {
    const std::optional<Arguments> arguments = readArguments(count, words);
    if (!arguments) {
        std::fprintf(stderr,
                     "Usage: pelmix-drive [--server HOST[:PORT[,CHATPORT]]] [--data FOLDER] [--seed N] "
                     "[--speed N] [--payment success|fail] [--no-picture] [--installed] SCRIPT\n");
        return 2;
    }
    std::ifstream script(arguments->scriptPath);
    if (!script) {
        std::fprintf(stderr, "Cannot read %s\n", arguments->scriptPath.c_str());
        return 2;
    }
    const bool hasPassed = play(*arguments, script);
    const auto faults = engine::Faults::list();
    if (!faults.empty()) std::fprintf(stderr, "Missing or broken: %zu things\n", faults.size());
    for (const auto& fault : faults) {
        std::fprintf(stderr, "  %s %s %s\n", fault.kind.c_str(), fault.name.c_str(), fault.where.c_str());
    }
    return hasPassed && faults.empty() ? 0 : 1;
}
