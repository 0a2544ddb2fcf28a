// Creates players with the cards, teams and money that everybody starts with.
#include "rules/NewPlayer.h"

#include "rules/Chests.h"
#include "rules/Cities.h"
#include "rules/Stamina.h"
#include "store/Record.h"

// Fills a fresh Player from the "new_player" table, takes the war cups and ladder grade from their
// own tables, and lets the chest and city rules set up their parts. It works on a local object and
// returns it, so storing the player is up to the caller.
Player newPlayer(const Tables& tables, Seconds now) {
    const Json& start = tables.server("new_player");
    Player player;
    player.coin = start["coin"].integer();
    player.diamond = start["diamond"].integer();
    player.heroSoul = start["heroSoul"].integer();
    // Stamina starts full for the level that a fresh Player has.
    player.stamina = maximumStamina(tables, player.lv);
    player.next_recover_stamina_time = now;
    player.war.cup = tables.server("war")["cup"].integer();
    player.ladder.grade = tables.server("ladder")["grades"].integer();
    // Sets the count directly, because `giveCard` would mark the cards as new. A card listed twice
    // still gives one copy.
    for (const std::string& card : start["cards"].texts()) player.cards[card].num = 1;
    // Each team is a pair: its cards, then its flag.
    for (const Json& team : start["teams"].items()) {
        Team& added = player.teams.emplace_back();
        record::read(team[0], added.cards);
        added.flag = team[1].text();
    }
    player.chests = newChests(tables, now);
    beginConquest(player, tables, "0");
    return player;
}
