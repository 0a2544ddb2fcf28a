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
#include "engine/base/Format.h"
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
    // These tables come first, because the player's cities and cards refer to them.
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
    // A battle in which a check has failed counts as lost.
    void add(const Battle::Outcome& outcome) {
        ++battles;
        totalSeconds += outcome.seconds;
        activeSeconds += outcome.activeSeconds;
        waits.insert(waits.end(), outcome.waits.begin(), outcome.waits.end());
        if (!outcome.fault.empty()) {
            ++failed;
            return;
        }
        if (outcome.hasWon) ++won;
        if (outcome.hasMetCondition) ++conditionsMet;
    }

    // Prints one line of JSON. The tools rely on the names of its members.
    void print() const {
        const double shareWithoutAction = totalSeconds > 0 ? 1 - activeSeconds / totalSeconds : 0;
        std::printf(R"({"battles":%d,"won":%d,"terms":%d,"seconds":%.0f,"watching":%.2f,"waits":%s})"
                    "\n",
                    battles, won, conditionsMet, totalSeconds / battles, shareWithoutAction,
                    describeWaits().c_str());
    }

    bool hasFailures() const { return failed > 0; }

private:
    // The seconds between two moves of the player.
    std::string describeWaits() const {
        std::vector<double> sorted = waits;
        std::ranges::sort(sorted);
        if (sorted.empty()) sorted = {0};  // the tools expect numbers even if the player has never moved
        const auto count = static_cast<double>(sorted.size());
        const double mean = std::accumulate(sorted.begin(), sorted.end(), 0.0) / count;
        const double nineInTen = sorted[static_cast<size_t>(0.9 * (count - 1))];
        return engine::format(R"({"mean":%.2f,"nine in ten":%.1f,"longest":%.1f})", mean, nineInTen,
                              sorted.back());
    }

    int battles = 0, failed = 0, won = 0;
    int conditionsMet = 0;  // battles in which the player fulfilled the extra task of the challenge room
    double totalSeconds = 0, activeSeconds = 0;
    std::vector<double> waits;
};

}  // namespace

// Returns 0 on success, 1 if a battle has failed, and 2 if no battle could start.
int playStageBattles(const Options& options) {
    const BattleGround ground;  // must outlive all battles
    if (!ground.isReady) return 2;
    const std::string path = options.text("stage");
    std::ifstream file(path);
    const JsonDocument setup("stage file", std::string(std::istreambuf_iterator<char>(file), {}));
    if (!loadPlayer(setup["user_info"], path)) return 2;
    // The file describes a stage, a challenge room or another player. Missing members stay empty.
    const Battle::Opponent opponent{.city = setup["city"].text(),
                                    .stage = setup["stage"].number(),
                                    .floor = setup["floor"].text(),
                                    .room = setup["room"].text(),
                                    .player = setup["enemy"]};
    const auto style = options.has("careless") ? Battle::Style::Careless : Battle::Style::Ordinary;
    const auto firstSeed = options.number<uint64_t>("seed", 1);
    const int battles = std::max(1, options.number("battles", 200));
    Summary summary;
    for (int i = 0; i < battles; ++i) {
        const Battle::Outcome outcome = Battle::play(opponent, style, firstSeed + static_cast<uint64_t>(i));
        if (!outcome.fault.empty()) std::fprintf(stderr, "%s\n", outcome.fault.c_str());
        summary.add(outcome);
    }
    summary.print();
    return summary.hasFailures() ? 1 : 0;
}
