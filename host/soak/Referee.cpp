#include "host/soak/Referee.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/base/Format.h"
#include "host/GameServer.h"
#include "host/OwnFolder.h"
#include "host/soak/Duelist.h"
#include "host/soak/Programs.h"

namespace {

constexpr int duelsOfRound = 12;
constexpr int shortestDelay = 20, delays = 781;  // milliseconds

}  // namespace

Referee::Referee(std::string folder, std::string tables, uint64_t seed, int speed)
    : folder(std::move(folder)), tables(std::move(tables)), seed(seed), speed(speed) {}

int Referee::judge(int duels) {
    int failed = 0;
    for (int round = 0; round * duelsOfRound < duels; ++round)
        failed += judgeRound(round, std::min(duelsOfRound, duels - round * duelsOfRound));
    std::error_code notEmpty;  // what went wrong stays there
    std::filesystem::remove(folder, notEmpty);
    std::printf("%d duels, %d failed; the reports corrected %d cards and contradicted %d\n", duels, failed,
                corrections, contradictions);
    return failed;
}

int Referee::judgeRound(int number, int duels) {
    const std::string place = engine::format("%s/%d", folder, number);
    const auto server = GameServer::start(place + "/server", true, speed, tables);
    if (!server) return duels;
    const uint64_t chance = seed + static_cast<uint64_t>(number);
    const int delay = number % 2 ? shortestDelay + static_cast<int>(chance * 7919 % delays) : 0;
    const std::string self = std::filesystem::read_symlink("/proc/self/exe");
    std::vector<std::thread> players;
    for (int player : {0, 1}) {
        const std::string command = engine::format(
            "%s --duelist %d --server 127.0.0.1:%d,127.0.0.1:%d --data %s/%d --seed %lu --speed %d "
            "--duels %d --delay %d >%s/%d.txt",
            self, player, server->httpPort, server->socketPort, place, player, chance * 2 + uint64_t(player),
            speed, duels, delay, place, player);
        players.emplace_back([command] { return std::system(command.c_str()); });
    }
    for (std::thread& player : players) player.join();

    const auto one = readDuels(place + "/0.txt"), other = readDuels(place + "/1.txt");
    int failed = 0;
    for (size_t i = 0; i < static_cast<size_t>(duels); ++i) {
        const std::string problem =
            i < one.size() && i < other.size() ? compare(one[i], other[i]) : "it was not fought";
        if (problem.empty()) continue;
        ++failed;
        std::printf("round %d, duel %zu, frames %d ms late: %s\n", number, i, delay, problem.c_str());
    }
    std::fflush(stdout);
    if (failed == 0) std::filesystem::remove_all(place);
    return failed;
}

std::vector<Referee::Account> Referee::readDuels(const std::string& file) {
    std::vector<Account> duels;
    std::ifstream text(file);
    for (std::string line; std::getline(text, line);) {
        if (line.starts_with("duel ")) duels.emplace_back();
        if (duels.empty()) continue;
        Account& duel = duels.back();
        if (std::sscanf(line.c_str(), Duelist::reports, &duel.corrections, &duel.contradictions) < 2)
            duel.lines.push_back(line);
    }
    return duels;
}

std::string Referee::compare(const Account& one, const Account& other) {
    const auto isGood = [](const Account& duel) {
        return std::ranges::find(duel.lines, Duelist::lineIsBad) == duel.lines.end();
    };
    if (isGood(one) && isGood(other)) {
        corrections += one.corrections + other.corrections;
        contradictions += one.contradictions + other.contradictions;
    }
    return fault(one.lines, other.lines);
}

std::string Referee::fault(const Lines& one, const Lines& other) {
    const auto hasLost = [](const Lines& lines) {
        return std::ranges::find(lines, Duelist::lineIsLost) != lines.end();
    };
    for (const Lines* lines : {&one, &other}) {
        if (!lines->back().starts_with("counted for ")) return lines->back();
    }
    if (one.back() != other.back()) return "it has been counted for both, or for nobody";
    if (hasLost(one) && hasLost(other)) return "";  // the machine had no time for the server
    const auto told = [](const Lines& lines) { return lines[lines.size() - 2].substr(7); };
    if (told(one) != told(other)) return "both are told another winner";
    if (!one.back().ends_with(told(one))) return "it has been counted for the one who lost";
    const size_t common = std::min(one.size(), other.size()) - 2;
    const auto isBad = [&](size_t i) {
        return one[i] == Duelist::lineIsBad || other[i] == Duelist::lineIsBad;
    };
    // The move before a bad line may be the frame that got lost.
    for (size_t i = 0; i < common && !isBad(i) && !isBad(i + 1); ++i) {
        if (one[i] != other[i]) return "they part\n  " + one[i] + "\n  " + other[i];
    }
    return "";
}

int judgeDuels(const Options& options) {
    Referee referee(OwnFolder::make(), options.text("tables"), options.number<uint64_t>("seed", 1),
                    options.number("speed", 1));
    return referee.judge(options.number("duels", 1)) ? 1 : 0;
}
