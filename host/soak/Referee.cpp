// Lets pairs of games fight duels through a test server, and reports those whose records differ.
#include "host/soak/Referee.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <thread>
#include <vector>

#include "engine/base/Format.h"
#include "host/GameServer.h"
#include "host/TemporaryFolder.h"
#include "host/soak/Duelist.h"
#include "host/soak/Modes.h"

namespace {

constexpr int duelsPerRound = 12;
constexpr int shortestDelay = 20, longestDelay = 800;  // milliseconds

int firstDuelOf(int round) {
    return round * duelsPerRound;
}

}  // namespace

Referee::Referee(std::string folder, std::string tables, uint64_t seed, int speed)
    : folder(std::move(folder)), tables(std::move(tables)), seed(seed), speed(speed) {}

int Referee::judge(int duelCount) {
    int failed = 0;
    for (int round = 0; firstDuelOf(round) < duelCount; ++round)
        failed += judgeRound(round, std::min(duelsPerRound, duelCount - firstDuelOf(round)));
    std::error_code ignored;  // `remove` fails if the folder still contains records of failed duels
    std::filesystem::remove(folder, ignored);
    std::printf("%d duels, %d failed; the reports corrected %d cards and contradicted %d\n", duelCount,
                failed, corrections, contradictions);
    return failed;
}

// Returns the number of failed duels. If there are any, it keeps the records and the server's data.
int Referee::judgeRound(int round, int duelCount) {
    const std::string roundFolder = engine::format("%s/%d", folder, round);
    const auto server = GameServer::start(
        {.data = roundFolder + "/server", .isTest = true, .speed = speed, .tables = tables});
    if (!server) {
        std::printf("round %d: the server has not started\n", round);
        return duelCount;
    }
    runPlayers(roundFolder, server->getAddresses(), round, duelCount);
    const auto first = DuelRecord::readAll(roundFolder + "/0.txt"),
               second = DuelRecord::readAll(roundFolder + "/1.txt");
    const size_t started = std::min(first.size(), second.size());
    for (size_t i = 0; i < started; ++i) countCorrections(first[i], second[i]);
    int failed = 0;
    for (int i = 0; i < duelCount; ++i) {
        const auto index = static_cast<size_t>(i);
        const std::string fault =
            index < started ? findFault(first[index], second[index]) : "the duel has not started";
        if (fault.empty()) continue;
        ++failed;
        std::printf("round %d, duel %d, messages delayed by %d ms: %s\n", round, firstDuelOf(round) + i,
                    delayOf(round), fault.c_str());
    }
    std::fflush(stdout);
    if (failed == 0) std::filesystem::remove_all(roundFolder);
    return failed;
}

// Starts a process for each player and waits until both have ended. They write their records to 0.txt and
// 1.txt.
void Referee::runPlayers(const std::string& roundFolder, const std::string& server, int round,
                         int duelCount) const {
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    std::vector<std::thread> players;
    for (int player : {0, 1}) {
        const Duelist::Options duelist{.server = server,
                                       .data = engine::format("%s/%d", roundFolder, player),
                                       .player = player,
                                       .seed = seedOf(round) * 2 + static_cast<uint64_t>(player),
                                       .speed = speed,
                                       .firstDuel = firstDuelOf(round),
                                       .duelCount = duelCount,
                                       .delay = delayOf(round)};
        const std::string command =
            engine::format("'%s' %s >'%s/%d.txt'", program, duelist.commandLine(), roundFolder, player);
        // The exit code is not needed, because the record shows failures.
        players.emplace_back([command] { return std::system(command.c_str()); });
    }
    for (std::thread& player : players) player.join();
}

// The delay of all messages in this round, in milliseconds. It looks random, but depends only on the seed.
int Referee::delayOf(int round) const {
    const bool isDelayed = round % 2 == 1;
    if (!isDelayed) return 0;
    const uint64_t scrambled = seedOf(round) * 7919;
    return shortestDelay + static_cast<int>(scrambled % (longestDelay - shortestDelay + 1));
}

// Adds up the corrections and contradictions (see `duelrecord::reportsFormat`). Skips duels with a disturbed
// connection, where both are normal.
void Referee::countCorrections(const DuelRecord& first, const DuelRecord& second) {
    const bool isDisturbed =
        first.contains(duelrecord::badConnection) || second.contains(duelrecord::badConnection);
    if (isDisturbed) return;
    corrections += first.corrections + second.corrections;
    contradictions += first.contradictions + second.contradictions;
}

int judgeDuels(const Options& options) {
    Referee referee(TemporaryFolder::create(), options.text("tables"), options.number<uint64_t>("seed", 1),
                    options.number("speed", 1));
    return referee.judge(options.number("duels", 1)) > 0 ? 1 : 0;
}
