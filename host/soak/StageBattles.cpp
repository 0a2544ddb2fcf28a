// One player fights the same opponent many times. `tools/` uses this to measure how hard the game is.

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <numeric>
#include <string>
#include <vector>

#include "CoreFight/Cards/Army.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "host/soak/Battle.h"
#include "host/soak/BattleGround.h"
#include "host/soak/Modes.h"

namespace {

// Loads the player from "user_info", which has the format of the login reply. Returns false if there is no
// player or their current team is empty.
bool loadPlayer(const Json& userInfo, const std::string& file) {
    if (!userInfo) {
        std::fprintf(stderr, "%s is missing, not valid JSON, or has no \"user_info\"\n", file.c_str());
        return false;
    }
    CGameData* game = CGameData::getInstance();
    RequestData* requests = RequestData::getInstance();
    requests->parse_cityData(game->cityConfig);
    requests->parse_commonData(game->commonConfig);
    requests->pare_userinfo(game->myMaster, userInfo, /*isUpdate=*/false);
    if (!game->myMaster->army || game->myMaster->army->cards.empty()) {
        std::fprintf(
            stderr,
            "%s: the current team is empty. In \"user_info\", \"teams\" must be a list of "
            "[[four card ids], flag], \"cur_team_index\" must select one of them, and \"cards\" must "
            "contain its cards.\n",
            file.c_str());
        return false;
    }
    return true;
}

class Summary {
public:
    void add(const Battle::Outcome& outcome) {
        const bool hasFailed = !outcome.fault.empty();  // counts as a lost battle
        if (hasFailed) std::fprintf(stderr, "%s\n", outcome.fault.c_str());
        ++battles;
        failed += hasFailed ? 1 : 0;
        won += !hasFailed && outcome.hasWon ? 1 : 0;
        conditionsMet += !hasFailed && outcome.hasMetCondition ? 1 : 0;
        seconds += outcome.seconds;
        activeSeconds += outcome.activeSeconds;
        waits.insert(waits.end(), outcome.waits.begin(), outcome.waits.end());
    }

    // "terms" are the met conditions of challenge rooms. "watching" is the share of time in which the player
    // could not act, and "waits" are the seconds between two moves.
    void print() {
        std::ranges::sort(waits);  // for `waitAtQuantile`
        const double mean =
            std::accumulate(waits.begin(), waits.end(), 0.0) / std::max<double>(1, waits.size());
        std::printf("{\"battles\":%d,\"won\":%d,\"terms\":%d,\"seconds\":%.0f,\"watching\":%.2f,", battles,
                    won, conditionsMet, seconds / battles, 1 - activeSeconds / seconds);
        std::printf("\"waits\":{\"mean\":%.2f,\"nine in ten\":%.1f,\"longest\":%.1f}}\n", mean,
                    waitAtQuantile(0.9), waitAtQuantile(1));
    }

    bool hasFailures() const { return failed > 0; }

private:
    double waitAtQuantile(double share) const {  // `waits` must be sorted
        if (waits.empty()) return 0;
        return waits[static_cast<size_t>(share * static_cast<double>(waits.size() - 1))];
    }

    int battles = 0, failed = 0, won = 0, conditionsMet = 0;
    double seconds = 0, activeSeconds = 0;
    std::vector<double> waits;
};

}  // namespace

// Returns 0, or 1 if a battle has failed, or 2 if none could start.
int playStageBattles(const Options& options) {
    const BattleGround ground;
    if (!ground.isReady) return 2;
    const std::string path = options.text("stage");
    std::ifstream file(path);
    const JsonDocument setup("stage file", std::string(std::istreambuf_iterator<char>(file), {}));
    if (!loadPlayer(setup["user_info"], path)) return 2;
    const Battle::Opponent opponent{.city = setup["city"].text(),
                                    .stage = setup["stage"].number(),
                                    .floor = setup["floor"].text(),
                                    .room = setup["room"].text(),
                                    .player = setup["enemy"]};
    const auto style = options.has("careless") ? Battle::Style::Careless : Battle::Style::Ordinary;
    const auto firstSeed = options.number<uint64_t>("seed", 1);
    const int battles = std::max(1, options.number("battles", 200));
    Summary summary;
    for (int i = 0; i < battles; ++i)
        summary.add(Battle::play(opponent, style, firstSeed + static_cast<uint64_t>(i)));
    summary.print();
    return summary.hasFailures() ? 1 : 0;
}
