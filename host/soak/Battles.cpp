/*
 * Plays battles with consecutive seeds and prints how often each card's team won, grouped by the
 * quality of the cards. `playBattles` passes outcomes without a fault to `Report`; the others are
 * only counted and printed with the command for their seed. It returns 2 if the tables are
 * missing, 1 if a battle failed and otherwise 0.
 */
#include <cstdio>
#include <map>
#include <string>

#include "CoreFight/Cards/CardBase.h"
#include "Parse/CGameData.h"
#include "host/soak/Battle.h"
#include "host/soak/BattleGround.h"
#include "host/soak/Programs.h"

// A careless player against the computer, battle after battle. At the end it says which cards won.

namespace {

struct Record {
    int battles = 0, wins = 0;
};

class Report {
public:
    void add(const Battle::Outcome& outcome) {
        for (const std::string& id : outcome.ownTeam) add(id, outcome.ownWon);
        for (const std::string& id : outcome.enemyTeam) add(id, !outcome.ownWon);
        ownWins += outcome.ownWon ? 1 : 0;
        rooms += outcome.room.empty() ? 0 : 1;
        givenUp += outcome.isGivenUp ? 1 : 0;
        rounds += outcome.rounds;
        seconds += outcome.seconds;
        // Mixes the moves of all battles into one number that also depends on their order: 5 and
        // then 7 gives 5 * 31 + 7 = 162, but 7 and then 5 gives 222. The type is unsigned, so an
        // overflow just wraps around.
        moves = moves * 31 + outcome.moves;
        ++battles;
    }

    void print(int failed) const {
        for (int quality = 0; quality <= 6; ++quality) {
            std::multimap<double, std::string> lines;
            for (const CardBase* card : CGameData::getInstance()->allCardBase) {
                auto found = cards.find(card->id);
                // Cards without a counted battle have no record, so the division below never has a
                // zero divisor.
                if (card->quality != quality || found == cards.end()) continue;
                const double share = 100.0 * found->second.wins / found->second.battles;
                char line[200];
                std::snprintf(line, sizeof line, "  %5.1f %% of %4d  %s (%s)", share, found->second.battles,
                              card->name.c_str(), card->id.c_str());
                // The negative key puts the highest share first, for example -75 before -50, and
                // the multimap keeps cards with equal shares.
                lines.emplace(-share, line);
            }
            if (!lines.empty()) std::printf("Quality %d\n", quality);
            for (const auto& [share, line] : lines) std::printf("%s\n", line.c_str());
        }
        // Avoids a division by zero in the averages if every battle has failed.
        const int played = battles ? battles : 1;
        std::printf(
            "%d battles (%d in challenge rooms), %d failed, %d given up after an hour; the side that begins "
            "won %d; %.1f turns and %.0f "
            "s on average; moves "
            "%016llx\n",
            battles + failed, rooms, failed, givenUp, ownWins, double(rounds) / played, seconds / played,
            static_cast<unsigned long long>(moves));
    }

private:
    void add(const std::string& id, bool won) {
        ++cards[id].battles;
        cards[id].wins += won ? 1 : 0;
    }

    std::map<std::string, Record> cards;
    int battles = 0, rooms = 0, givenUp = 0, ownWins = 0;
    long rounds = 0;
    double seconds = 0;
    uint64_t moves = 0;
};

}  // namespace

int playBattles(const Options& options) {
    const BattleGround ground(options.text("tables"));
    if (!ground.isReady) return 2;
    Report report;
    int failed = 0;
    const auto first = options.number<uint64_t>("seed", 1);
    for (int i = 0; i < options.number("battles", 200); ++i) {
        // With `--seed 10`, the third battle has i = 2 and gets seed 12.
        const uint64_t seed = first + static_cast<uint64_t>(i);
        const Battle::Outcome outcome = Battle::play(seed);
        if (outcome.fault.empty()) {
            report.add(outcome);
            continue;
        }
        ++failed;
        std::printf("%s\n  again: pelmix-soak --battles 1 --seed %llu\n", outcome.fault.c_str(),
                    static_cast<unsigned long long>(seed));
    }
    report.print(failed);
    return failed ? 1 : 0;
}
