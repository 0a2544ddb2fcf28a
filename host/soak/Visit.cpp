/*
 * Loads a player from a JSON file into the shared `CGameData`, lets him fight the opponent that
 * the same file describes, and prints one line of JSON with the totals. The game's tables and the
 * player must be loaded before the first battle. Each battle takes the next seed, and its outcome
 * goes into running sums. The result is 2 if no battle can start, 1 if a battle had a fault, and 0
 * otherwise.
 */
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
#include "host/soak/Programs.h"

// A file says who comes to which stage or room: {"city": "0", "stage": 1, "user_info": what a login tells of
// him}, or "floor" and "room" in place of the stage, or "enemy" in place of both: whom he meets on the
// ladder. Prints how his battles went.
int visitStage(const Options& options) {
    const BattleGround ground;
    if (!ground.isReady) return 2;
    std::ifstream file(options.text("stage"));
    const JsonDocument visit("visit", std::string(std::istreambuf_iterator<char>(file), {}));
    const Battle::Stage stage{visit["city"].text(), visit["stage"].number(), visit["floor"].text(),
                              visit["room"].text(), visit["enemy"],          options.has("careless")};
    if (!visit["user_info"]) {
        std::fprintf(stderr, "%s tells of no visit\n", options.text("stage").c_str());
        return 2;
    }
    CGameData* game = CGameData::getInstance();
    RequestData* requests = RequestData::getInstance();
    // The tables come before the player, because his cities and cards refer to them.
    requests->parse_cityData(game->cityConfig);
    requests->parse_commonData(game->commonConfig);
    requests->pare_userinfo(game->myMaster, visit["user_info"], false);
    if (!game->myMaster->army || game->myMaster->army->cards.empty()) {
        std::fprintf(stderr,
                     "%s: \"teams\" of its user_info gives \"cur_team_index\" no hero of its \"cards\": "
                     "[[[four ids], flag], ...]\n",
                     options.text("stage").c_str());
        return 2;
    }
    const int battles = options.number("battles", 200);
    const auto seed = options.number<uint64_t>("seed", 1);
    int won = 0, terms = 0, failed = 0;
    double seconds = 0, asked = 0;
    std::vector<double> waits;
    for (int i = 0; i < battles; ++i) {
        const Battle::Outcome outcome = Battle::play(stage, seed + static_cast<uint64_t>(i));
        if (!outcome.fault.empty()) std::fprintf(stderr, "%s\n", outcome.fault.c_str());
        failed += outcome.fault.empty() ? 0 : 1;
        // A battle with a fault does not count as won, but its time and waits still go into the
        // sums.
        won += outcome.fault.empty() && outcome.ownWon ? 1 : 0;
        terms += outcome.hasMetTerm ? 1 : 0;
        seconds += outcome.seconds;
        asked += outcome.asked;
        waits.insert(waits.end(), outcome.waits.begin(), outcome.waits.end());
    }
    // `waitOf` picks its values by position, so the list must be in order first.
    std::ranges::sort(waits);
    // The position is rounded down: with 5 waits, a share of 0.9 gives 0.9 * 4 = 3.6 and so the
    // fourth value, and a share of 1 gives the longest. Without waits the result is 0.
    const auto waitOf = [&](double share) {  // so many are no longer
        return waits.empty() ? 0 : waits[static_cast<size_t>(share * static_cast<double>(waits.size() - 1))];
    };
    // "watching" is the share of time outside `asked`: 30 of 120 seconds give 0.75.
    std::printf("{\"battles\":%d,\"won\":%d,\"terms\":%d,\"seconds\":%.0f,\"watching\":%.2f,", battles, won,
                terms, seconds / battles, 1 - asked / seconds);
    const double mean = std::accumulate(waits.begin(), waits.end(), 0.0) / std::max<double>(1, waits.size());
    std::printf("\"waits\":{\"mean\":%.2f,\"nine in ten\":%.1f,\"longest\":%.1f}}\n", mean, waitOf(0.9),
                waitOf(1));
    return failed ? 1 : 0;
}
