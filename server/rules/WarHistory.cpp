// The history of the attacks on a player. Requests name an attack by its index in the list on the player's
// screen. To keep these indexes valid, old attacks are normally deleted only when the player opens the
// history.
#include "rules/WarHistory.h"

namespace {

constexpr std::size_t maxShown = 30;    // in the list on the screen
constexpr std::size_t maxStored = 200;  // until the player opens the list

void keepNewest(std::vector<WarLog>& log, std::size_t count) {
    if (log.size() > count) log.erase(log.begin(), log.end() - static_cast<std::ptrdiff_t>(count));
}

// Returns when the shield that protects the attacker from revenge runs out, or 0 if there is none.
Seconds endOfShield(const Turn& turn, const WarLog& attack) {
    const auto attacker = turn.store.player(attack.attacker);
    return attacker && attacker->war.shield > turn.now ? attacker->war.shield : 0;
}

Json describe(const Turn& turn, const WarLog& attack) {
    Json line = Json::object({{"status", attack.status},
                              {"lv", attack.lv},
                              {"cup", attack.cup},
                              {"time", attack.time},
                              {"capital_city", attack.capital_city},
                              {"name", attack.name}});
    if (attack.lose_coin > 0) line.set("lose_coin", attack.lose_coin);
    if (attack.win_invade_jeton > 0) line.set("win_invade_jeton", attack.win_invade_jeton);
    if (attack.status == WarLog::lost && attack.isAnswered) line.set("answered", true);
    const Seconds shieldEnd = allowsRevenge(attack) ? endOfShield(turn, attack) : 0;
    if (shieldEnd > 0) line.set("shield_time", shieldEnd);
    return line;
}

}  // namespace

void addToHistory(Player& defender, WarLog attack) {
    defender.war.log.push_back(std::move(attack));
    keepNewest(defender.war.log, maxStored);
    defender.war.hasNews = true;
}

WarLog& requestedAttack(Turn& turn) {
    auto& log = turn.player.war.log;
    const int index = turn.integer("history_index");
    require(index >= 0 && index < static_cast<int>(log.size()), "There is no such attack.");
    return log[static_cast<std::size_t>(index)];
}

bool allowsRevenge(const WarLog& attack) {
    return attack.status == WarLog::lost && !attack.isAnswered;
}

void showWarHistory(Turn& turn) {
    War& war = turn.player.war;
    war.hasNews = false;
    keepNewest(war.log, maxShown);
    Json history = Json::list();
    for (const WarLog& attack : war.log) history.add(describe(turn, attack));
    turn.data.set("history", std::move(history));
}
