#include <getopt.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "engine/base/Faults.h"
#include "host/Places.h"
#include "host/Session.h"
#include "host/drive/Driver.h"

namespace {

struct Arguments {
    Session::Options session{.data = "",
                             .server = "",
                             .isTest = true,
                             .roots = {Places::pack() + "/packaged", Places::pack() + "/unpacked"},
                             .seed = {}};
    bool pictures = true;
    std::string script;
};

bool read(int count, char** words, Arguments& arguments) {
    const option known[] = {
        {"server", required_argument, nullptr, 's'},  {"data", required_argument, nullptr, 'd'},
        {"seed", required_argument, nullptr, 'r'},    {"no-picture", no_argument, nullptr, 'n'},
        {"installed", no_argument, nullptr, 'i'},     {"speed", required_argument, nullptr, 'v'},
        {"payment", required_argument, nullptr, 'p'}, {}};
    for (int found; (found = getopt_long(count, words, "", known, nullptr)) != -1;) {
        switch (found) {
            case 's': arguments.session.server = optarg; break;
            case 'd': arguments.session.data = optarg; break;
            case 'r': arguments.session.seed = std::strtoull(optarg, nullptr, 10); break;
            case 'v': arguments.session.speed = std::max(1, std::atoi(optarg)); break;
            case 'n': arguments.pictures = false; break;
            case 'i': arguments.session.roots.resize(1); break;  // the packaged resources
            case 'p': arguments.session.payment = optarg; break;
            default: return false;
        }
    }
    if (optind + 1 != count) return false;
    arguments.script = words[optind];
    return true;
}

// The whole run; the session has ended when the faults are counted.
bool play(const Arguments& arguments, std::istream& script) {
    Session session(arguments.session);
    Driver driver(arguments.pictures, arguments.session.speed);
    bool passed = session.launch() && driver.run(script);
    session.end();
    return passed;
}

}  // namespace

int main(int count, char** words) {
    Arguments arguments;
    if (!read(count, words, arguments)) {
        std::fprintf(stderr,
                     "pelmix-drive [--server ADDRESS[,SOCKETS]] [--data FOLDER] [--seed N] "
                     "[--speed N] [--no-picture] [--installed] SCRIPT\n");
        return 2;
    }
    std::ifstream script(arguments.script);
    if (!script) {
        std::fprintf(stderr, "%s cannot be read\n", arguments.script.c_str());
        return 2;
    }
    std::string own;
    if (arguments.session.data.empty()) {
        own = (std::filesystem::temp_directory_path() / "pelmix-XXXXXX").string();
        if (!mkdtemp(own.data())) return 2;
        arguments.session.data = own;
    }
    bool passed = play(arguments, script);
    if (!own.empty()) std::filesystem::remove_all(own);

    auto faults = engine::Faults::list();
    if (!faults.empty()) std::fprintf(stderr, "Missing or broken: %zu things\n", faults.size());
    for (const auto& fault : faults) {
        std::fprintf(stderr, "  %s %s %s\n", fault.kind.c_str(), fault.name.c_str(), fault.where.c_str());
    }
    return passed && faults.empty() ? 0 : 1;
}
