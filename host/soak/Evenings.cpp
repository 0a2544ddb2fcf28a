#include "host/soak/Evening.h"

#include <sys/wait.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <filesystem>
#include <fstream>
#include <memory>
#include <thread>
#include <vector>

#include "engine/base/Format.h"
#include "host/GameServer.h"
#include "host/OwnFolder.h"
#include "host/soak/Programs.h"

namespace {

constexpr size_t linesTold = 12;

std::string endOf(const std::string& file) {
    std::ifstream text(file);
    std::deque<std::string> last;
    for (std::string line; std::getline(text, line);) {
        last.push_back(line);
        if (last.size() > linesTold) last.pop_front();
    }
    std::string all;
    for (const std::string& line : last) all += "  " + line + "\n";
    return all;
}

// Whether all its lives went well.
bool playOne(const Evening::Options& evening) {
    const std::string self = std::filesystem::read_symlink("/proc/self/exe");
    std::filesystem::create_directories(evening.data);
    for (int life = 0; life < Evening::lives; ++life) {
        const std::string command = engine::format(
            "exec %s --life %d --data %s%s --seed %lu --speed %d --minutes %.2f >%s/%d.txt 2>&1", self, life,
            evening.data, evening.server.empty() ? "" : " --server " + evening.server, evening.seed,
            evening.speed, evening.minutes, evening.data, life);
        const int end = std::system(command.c_str());
        const bool isKilled = WIFSIGNALED(end) && WTERMSIG(end) == SIGKILL;
        if (life + 1 < Evening::lives ? isKilled : end == 0) continue;
        std::printf("evening %lu, life %d:\n%s  all of it: %s\n", static_cast<unsigned long>(evening.seed),
                    life, endOf(engine::format("%s/%d.txt", evening.data, life)).c_str(),
                    evening.data.c_str());
        std::fflush(stdout);
        return false;
    }
    std::error_code problem;  // its last server may still be writing
    std::filesystem::remove_all(evening.data, problem);
    return true;
}

// One server for all of them.
std::unique_ptr<GameServer> startFor(Evening::Options& rivals) {
    auto server = GameServer::start(rivals.data + "/server", true, rivals.speed);
    if (server)
        rivals.server = engine::format("127.0.0.1:%d,127.0.0.1:%d", server->httpPort, server->socketPort);
    return server;
}

}  // namespace

// Side by side on all cores, with seeds of their own. Tells each that goes wrong, with the end of what was
// done in it.
int watchEvenings(const Options& options) {
    const int count = options.number("evenings", 1);
    Evening::Options first{.data = OwnFolder::make(),
                           .seed = options.number<uint64_t>("seed", 1),
                           .speed = options.number("speed", 30),
                           .minutes = options.number("minutes", 30.0)};
    std::unique_ptr<GameServer> server;
    if (options.has("rivals") && !(server = startFor(first))) return 1;
    std::atomic<int> next = 0, failed = 0;
    std::vector<std::thread> tables;
    const int side = std::clamp(static_cast<int>(std::thread::hardware_concurrency()), 1, count);
    for (int i = 0; i < side; ++i) {
        tables.emplace_back([&] {
            for (int number; (number = next++) < count;) {
                Evening::Options evening = first;
                evening.seed += static_cast<uint64_t>(number);
                evening.data += engine::format("/%lu", evening.seed);
                if (!playOne(evening)) ++failed;
            }
        });
    }
    for (std::thread& table : tables) table.join();
    server.reset();
    std::error_code notEmpty;  // what went wrong stays there
    if (failed == 0) std::filesystem::remove_all(first.data + "/server", notEmpty);
    std::filesystem::remove(first.data, notEmpty);
    std::printf("%d evenings, %d failed\n", count, failed.load());
    return failed ? 1 : 0;
}
