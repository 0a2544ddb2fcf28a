// Random teams fight against the computer, battle after battle. The report shows how often each card has won.

#include <algorithm>
#include <cstdio>
#include <functional>
#include <map>
#include <set>
#include <string>

#include "CoreFight/Cards/CardBase.h"
#include "Parse/CGameData.h"
#include "host/soak/Battle.h"
#include "host/soak/BattleGround.h"
#include "host/soak/Modes.h"

namespace {

// Sums up the outcomes of a run. A battle with a fault goes to `addFailure` and the others to
// `add`, so `completed` and `failed` together give the number of battles played.
class Report {
public:
    // Expects an outcome without a fault. A battle that was given up still counts in the turns,
    // the seconds and the hash, but the early return keeps it out of the wins and the card
    // records.
    void add(const Battle::Outcome& outcome) {
        ++completed;
        if (!outcome.room.empty()) ++roomBattles;
        turns += outcome.turns;
        seconds += outcome.seconds;
        // Multiplying before adding makes the order of the battles matter: hashes 2 and 3 give 2 *
        // 31 + 3 = 65, but 3 and 2 give 95. Overflow simply wraps, because the sum is unsigned.
        touchHash = touchHash * 31 + outcome.touchHash;
        if (outcome.isGivenUp) {  // neither side has won
            ++givenUp;
            return;
        }
        if (outcome.hasWon) ++firstSideWins;
        for (const std::string& id : outcome.ownTeam) addCard(id, outcome.hasWon);
        // A card that stands on both sides gets two battles and one win from this, which pulls it
        // towards 50 %.
        for (const std::string& id : outcome.enemyTeam) addCard(id, !outcome.hasWon);
    }
    void addFailure() { ++failed; }
    bool hasFailures() const { return failed > 0; }

    void print() const {
        std::set<int> qualities;
        for (const CardBase* card : CGameData::getInstance()->allCardBase) qualities.insert(card->quality);
        for (int quality : qualities) printCards(quality);
        // Keeps the averages at 0 instead of dividing by zero when no battle was completed.
        const int divisor = std::max(1, completed);
        std::printf("%d battles (%d in challenge rooms), %d failed, %d given up after an hour; ",
                    completed + failed, roomBattles, failed, givenUp);
        std::printf("the side that begins won %d; ", firstSideWins);
        std::printf("%.1f turns and %.0f s on average; ", double(turns) / divisor, seconds / divisor);
        std::printf("moves %016llx\n", static_cast<unsigned long long>(touchHash));
    }

private:
    struct CardRecord {
        int battles = 0, wins = 0;
    };

    void addCard(const std::string& id, bool hasWon) {
        // The first access creates a record with zeros, and the next line counts a battle at once.
        // So no stored record has 0 battles, and `printCards` can divide by that number.
        CardRecord& record = cards[id];
        ++record.battles;
        record.wins += hasWon ? 1 : 0;
    }

    // Lists the cards of one quality, those with the highest percentage of wins first.
    void printCards(int quality) const {
        // Several cards can have the same percentage, so this must be a multimap. Equal cards stay
        // in the order of `allCardBase`.
        std::multimap<double, std::string, std::greater<>> lines;  // key: percentage
        for (const CardBase* card : CGameData::getInstance()->allCardBase) {
            const auto found = cards.find(card->id);
            // Cards without a decided battle have no record and are left out.
            if (card->quality != quality || found == cards.end()) continue;
            const CardRecord& record = found->second;
            // For example, 3 wins in 8 battles give 37.5.
            const double percentage = 100.0 * record.wins / record.battles;
            char line[200];
            std::snprintf(line, sizeof line, "  %5.1f %% of %4d  %s (%s)", percentage, record.battles,
                          card->name.c_str(), card->id.c_str());
            lines.emplace(percentage, line);
        }
        if (!lines.empty()) std::printf("Quality %d\n", quality);
        for (const auto& [key, line] : lines) std::printf("%s\n", line.c_str());
    }

    std::map<std::string, CardRecord> cards;  // key: id of the card
    int completed = 0, failed = 0;
    int roomBattles = 0, givenUp = 0;
    int firstSideWins = 0;  // wins of the player, who always has the first turn
    long turns = 0;
    double seconds = 0;
    uint64_t touchHash = 0;  // two runs with the same seed must give the same hash
};

}  // namespace

int playRandomBattles(const Options& options) {
    const std::string tables = options.text("tables");
    const BattleGround ground(tables);  // must outlive all battles
    if (!ground.isReady) return 2;
    const auto firstSeed = options.number<uint64_t>("seed", 1);
    const int battles = options.number("battles", 200);
    Report report;
    for (int i = 0; i < battles; ++i) {
        // Each battle has its own seed, so it can be repeated alone: with `--seed 5`, the third
        // battle has seed 7.
        const uint64_t seed = firstSeed + static_cast<uint64_t>(i);
        const Battle::Outcome outcome = Battle::playRandom(seed);
        if (outcome.fault.empty()) {
            report.add(outcome);
            continue;
        }
        report.addFailure();
        const std::string tablesOption = tables.empty() ? "" : " --tables " + tables;
        std::printf("%s\n  to reproduce: pelmix-soak --battles 1 --seed %llu%s\n", outcome.fault.c_str(),
                    static_cast<unsigned long long>(seed), tablesOption.c_str());
    }
    report.print();
    return report.hasFailures() ? 1 : 0;
}
