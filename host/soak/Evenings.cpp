// Runs several simulated evenings of play at the same time, one on each processor core, and keeps the logs of
// those that fail. An evening is a series of runs of the game (see `Evening.h`), each in a process of its
// own. All runs except the last one kill themselves, to test that nothing is lost when a phone kills the
// game.
#include "host/soak/Evening.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <filesystem>
#include <fstream>
#include <functional>
#include <memory>
#include <thread>
#include <vector>

#include "engine/base/Format.h"
#include "host/GameServer.h"
#include "host/TemporaryFolder.h"
#include "host/soak/Modes.h"

namespace {

constexpr size_t linesShown = 12;  // lines printed from the log of a failed run

std::string lastLines(const std::string& file) {
    std::ifstream text(file);
    std::deque<std::string> lines;
    for (std::string line; std::getline(text, line);) {
        lines.push_back(line);
        if (lines.size() > linesShown) lines.pop_front();
    }
    std::string joined;
    for (const std::string& line : lines) joined += "  " + line + "\n";
    return joined;
}

// Plays one run in a process of its own, which writes to the file `log`. Returns false if the run fails.
bool playRun(const Evening::Options& evening, const std::string& log) {
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    // Without "exec", the shell would hide the signal that ends the run.
    const std::string command =
        engine::format("exec '%s' %s >'%s' 2>&1", program, evening.commandLine(), log);
    return Evening::hasSucceeded(evening.run, std::system(command.c_str()));
}

// Plays all runs of one evening, one after the other. If a run fails, this prints the end of its log, keeps
// the evening's folder and returns false.
bool playRuns(Evening::Options evening) {
    std::filesystem::create_directories(evening.data);
    for (evening.run = 0; evening.run < Evening::runCount; ++evening.run) {
        const std::string log = engine::format("%s/%d.txt", evening.data, evening.run);
        if (playRun(evening, log)) continue;
        std::printf("evening %lu, run %d:\n%s  complete log: %s\n", static_cast<unsigned long>(evening.seed),
                    evening.run, lastLines(log).c_str(), log.c_str());
        std::fflush(stdout);
        return false;
    }
    std::error_code ignored;  // the server of a killed game may still be writing to the folder
    std::filesystem::remove_all(evening.data, ignored);
    return true;
}

// Calls `play` with each number from 0 to `count` - 1, on all processor cores at the same time.
void playInParallel(int count, const std::function<void(int)>& play) {
    std::atomic<int> next = 0;
    const auto playUntilNoneIsLeft = [&] {
        for (int number = next++; number < count; number = next++) play(number);
    };
    const int cores = static_cast<int>(std::thread::hardware_concurrency());
    const int threadCount = std::max(1, std::min(cores, count));
    std::vector<std::thread> threads;
    for (int i = 0; i < threadCount; ++i) threads.emplace_back(playUntilNoneIsLeft);
    for (std::thread& thread : threads) thread.join();
}

}  // namespace

int playEvenings(const Options& options) {
    const int count = options.number("evenings", 1);
    const std::string folder = TemporaryFolder::create();
    const Evening::Options defaults;
    const Evening::Options common{.seed = options.number("seed", defaults.seed),
                                  .speed = options.number("speed", defaults.speed),
                                  .minutes = options.number("minutes", defaults.minutes)};
    const std::string serverData = folder + "/server";
    std::unique_ptr<GameServer> sharedServer;
    std::string serverAddresses;  // empty: each evening starts a server of its own
    const bool areRivals = options.has("rivals");
    if (areRivals) {  // they fight each other, so they need the same server
        sharedServer = GameServer::start({.data = serverData, .isTest = true, .speed = common.speed});
        if (!sharedServer) {
            std::fprintf(stderr, "the server has not started\n");
            return 1;
        }
        serverAddresses = sharedServer->getAddresses();
    }

    std::atomic<int> failed = 0;
    playInParallel(count, [&](int number) {
        Evening::Options evening = common;
        evening.server = serverAddresses;
        evening.seed += static_cast<uint64_t>(number);
        evening.data = engine::format("%s/%lu", folder, evening.seed);
        if (!playRuns(evening)) ++failed;
    });

    sharedServer.reset();
    std::error_code ignored;
    if (failed == 0) std::filesystem::remove_all(serverData, ignored);
    std::filesystem::remove(folder, ignored);  // fails if it still contains the logs of a failed evening
    std::printf("%d evenings, %d failed\n", count, failed.load());
    return failed ? 1 : 0;
}
