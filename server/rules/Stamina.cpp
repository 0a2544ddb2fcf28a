// Stamina, the price of battles. One point recovers every few minutes until the player has the maximum.
#include "rules/Stamina.h"

#include <algorithm>

#include "rules/Purse.h"

namespace {

// Returns how long it takes to recover one point of stamina.
Seconds recoveryTime(const Tables& tables) {
    const int minutes = std::max(1, tables.common("stamina_recover_gap_min"));
    return minutes * Seconds{60};
}

}  // namespace

int maximumStamina(const Tables& tables, int level) {
    return tables["userlv_config"][std::to_string(level)]["stamina"].integer();
}

void recoverStamina(Player& player, const Tables& tables, Seconds now) {
    const int missing = maximumStamina(tables, player.lv) - player.stamina;
    if (missing <= 0) return;
    const Seconds perPoint = recoveryTime(tables);
    // The stored time is too far in the future if it was set while the clock was ahead.
    player.next_recover_stamina_time = std::min(player.next_recover_stamina_time, now + perPoint);
    if (now < player.next_recover_stamina_time) return;
    const Seconds regained = (now - player.next_recover_stamina_time) / perPoint + 1;
    player.stamina += static_cast<int>(std::min<Seconds>(missing, regained));
    // If the player's stamina is full now, this time has no effect, because `spendStamina` sets a new one.
    player.next_recover_stamina_time += regained * perPoint;
}

// The player's stamina is up to date, because `recoverStamina` runs before each request.
void spendStamina(Turn& turn, int points) {
    Player& player = turn.player;
    const int maximum = maximumStamina(turn.tables, player.lv);
    const bool wasFull = player.stamina >= maximum;
    pay(player.stamina, points, "stamina");
    const bool startsRecovery = wasFull && player.stamina < maximum;
    if (startsRecovery) player.next_recover_stamina_time = turn.now + recoveryTime(turn.tables);
}

void giveStamina(Turn& turn, int points) {
    addTo(turn.player.stamina, points);
}

void buyStamina(Turn& turn) {
    const Json& prices = turn.tables.commonList("buy_stamina_cost_diamond");
    int& bought = turn.player.buy_stamina_cnt;
    require(bought < static_cast<int>(prices.size()), "No more stamina for sale today. More tomorrow!");
    payDiamonds(turn, prices[bought].integer());
    ++bought;
    giveStamina(turn, turn.tables.common("buy_stamina_return_stamina"));
}
