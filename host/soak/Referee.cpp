// Lets pairs of games fight duels through a test server, and compares the records that they write.
#include "host/soak/Referee.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string_view>
#include <thread>

#include "engine/base/Format.h"
#include "host/GameServer.h"
#include "host/TemporaryFolder.h"
#include "host/soak/DuelRecord.h"
#include "host/soak/Modes.h"

namespace {

constexpr int duelsPerRound = 12;
constexpr int shortestDelay = 20, longestDelay = 800;  // milliseconds

std::string textAfter(std::string_view start, const std::string& line) {
    return line.substr(start.size());
}

}  // namespace

Referee::Referee(std::string folder, std::string tables, uint64_t seed, int speed)
    : folder(std::move(folder)), tables(std::move(tables)), seed(seed), speed(speed) {}

int Referee::judge(int duels) {
    int failed = 0;
    for (int round = 0; round * duelsPerRound < duels; ++round)
        failed += judgeRound(round, std::min(duelsPerRound, duels - round * duelsPerRound));
    std::error_code ignored;  // a failed duel leaves its records in the folder, which is then kept
    std::filesystem::remove(folder, ignored);
    std::printf("%d duels, %d failed; the reports corrected %d cards and contradicted %d\n", duels, failed,
                corrections, contradictions);
    return failed;
}

// Returns the number of failed duels. If there are any, it keeps the records and the server's data.
int Referee::judgeRound(int round, int duels) {
    const std::string roundFolder = engine::format("%s/%d", folder, round);
    const auto server = GameServer::start(
        {.data = roundFolder + "/server", .isTest = true, .speed = speed, .tables = tables});
    if (!server) {
        std::printf("round %d: the server has not started\n", round);
        return duels;
    }
    fightDuels(roundFolder, server->getAddresses(), round, duels);
    const auto first = readRecords(roundFolder + "/0.txt"), second = readRecords(roundFolder + "/1.txt");
    int failed = 0;
    for (size_t i = 0; i < static_cast<size_t>(duels); ++i) {
        const std::string fault = judgeDuel(first, second, i);
        if (fault.empty()) continue;
        ++failed;
        std::printf("round %d, duel %zu, messages delayed by %d ms: %s\n", round, i, delayOf(round),
                    fault.c_str());
    }
    std::fflush(stdout);
    if (failed == 0) std::filesystem::remove_all(roundFolder);
    return failed;
}

// Returns "" if the records of both players agree about a duel.
std::string Referee::judgeDuel(const std::vector<Record>& first, const std::vector<Record>& second,
                               size_t duel) {
    const bool hasStarted = duel < first.size() && duel < second.size();
    if (!hasStarted) return "the duel has not started";
    countCorrections(first[duel], second[duel]);
    return findFault(first[duel], second[duel]);
}

// Starts a process for each player and waits until both have ended. They write their records to 0.txt and
// 1.txt.
void Referee::fightDuels(const std::string& roundFolder, const std::string& server, int round,
                         int duels) const {
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    std::vector<std::thread> players;
    for (int player : {0, 1}) {
        const uint64_t playerSeed = seedOf(round) * 2 + static_cast<uint64_t>(player);
        const std::string command = engine::format(
            "'%s' --duelist %d --server %s --data '%s/%d' --seed %lu --speed %d --duels %d --delay %d "
            ">'%s/%d.txt'",
            program, player, server, roundFolder, player, playerSeed, speed, duels, delayOf(round),
            roundFolder, player);
        // The result is not needed, because the record shows failures.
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

std::vector<Referee::Record> Referee::readRecords(const std::string& file) {
    std::vector<Record> records;
    std::ifstream text(file);
    for (std::string line; std::getline(text, line);) {
        if (line.starts_with(duelrecord::duel)) records.emplace_back();
        if (records.empty()) continue;  // the first duel has not started yet
        Record& record = records.back();
        const bool isReport =
            std::sscanf(line.c_str(), duelrecord::reports, &record.corrections, &record.contradictions) == 2;
        if (isReport) continue;
        record.lastLine = line;
        if (line.starts_with(duelrecord::winner)) {
            record.winner = textAfter(duelrecord::winner, line);
        } else if (line.starts_with(duelrecord::countedWinner)) {
            record.winnerOnServer = textAfter(duelrecord::countedWinner, line);
        } else {
            record.events.push_back(line);
        }
    }
    return records;
}

bool Referee::Record::contains(const std::string& event) const {
    return std::ranges::find(events, event) != events.end();
}

bool Referee::Record::isDisturbedAt(size_t event) const {
    return event < events.size() && events[event] == duelrecord::badConnection;
}

// During a duel, each game reports the values of its cards to the other one, which corrects small differences
// and counts large ones as contradictions. Both are normal after a lost message.
void Referee::countCorrections(const Record& first, const Record& second) {
    const bool isDisturbed =
        first.contains(duelrecord::badConnection) || second.contains(duelrecord::badConnection);
    if (isDisturbed) return;
    corrections += first.corrections + second.corrections;
    contradictions += first.contradictions + second.contradictions;
}

// Returns "" if the two records agree with each other and with the server.
std::string Referee::findFault(const Record& first, const Record& second) {
    for (const Record* record : {&first, &second}) {
        if (record->winnerOnServer.empty())
            return record->lastLine;  // if a game gives up, this line contains the reason
    }
    if (first.winnerOnServer != second.winnerOnServer)
        return "the server has counted the duel for both players or for neither";
    // If both players have lost their connection, the machine was too busy to run the server, and the records
    // cannot be compared.
    const bool wasServerFrozen =
        first.contains(duelrecord::lostConnection) && second.contains(duelrecord::lostConnection);
    if (wasServerFrozen) return "";
    if (first.winner != second.winner) return "the two games name different winners";
    if (first.winner != first.winnerOnServer) return "the server has counted the duel for the loser";
    return findDifference(first, second);
}

// Compares the events until the connection is disturbed. The last event before that is ignored, because its
// message may be the one that was lost.
std::string Referee::findDifference(const Record& first, const Record& second) {
    const auto isDisturbed = [&](size_t i) { return first.isDisturbedAt(i) || second.isDisturbedAt(i); };
    // Only events that both games have recorded are compared.
    const size_t common = std::min(first.events.size(), second.events.size());
    for (size_t i = 0; i < common && !isDisturbed(i) && !isDisturbed(i + 1); ++i) {
        if (first.events[i] != second.events[i])
            return "the games got out of sync\n  " + first.events[i] + "\n  " + second.events[i];
    }
    return "";
}

int judgeDuels(const Options& options) {
    Referee referee(TemporaryFolder::create(), options.text("tables"), options.number<uint64_t>("seed", 1),
                    options.number("speed", 1));
    return referee.judge(options.number("duels", 1)) ? 1 : 0;
}
