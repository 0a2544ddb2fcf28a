// The war between the capitals of the players. A player searches for an opponent and attacks their defenders.
// A player who was defeated can take revenge once, which is a second kind of attack. WarOpponents.cpp chooses
// opponents, and WarHistory.cpp shows the attacks on a player.
#include "rules/CityWar.h"

#include <algorithm>

#include "rules/BattleRewards.h"
#include "rules/Fame.h"
#include "rules/Mails.h"
#include "rules/OpenBattle.h"
#include "rules/Purse.h"
#include "rules/Tasks.h"
#include "rules/Teams.h"
#include "rules/WarHistory.h"
#include "rules/WarOpponents.h"
#include "store/Record.h"

namespace {

const Json& rules(const Tables& tables) {
    return tables.server("war");
}

void requireOpen(const Turn& turn) {
    requireLevel(turn, turn.tables.common("open_invade_lv"), "The war");
    require(!turn.player.capital_city.empty(),
            "Conquer a city and make it your capital before you go to war.");
}

// After a search has found an opponent, the player has a few minutes to start the attack.
bool isOfferOpen(const Turn& turn, const Json& opponent) {
    return opponent["expire_time"].int64() > turn.now;
}

void describeWar(Turn& turn) {
    const War& war = turn.player.war;
    const bool hasChosenDefenders = war.watch != Team();
    turn.data.set("has_new_history", war.hasNews)
        .set("cup", war.cup)
        .set("cup_rank", turn.store.warRank(war.cup))
        .set("shield_time", war.shield)
        .set("refresh_coin", searchPrice(turn))
        .set("invade_jeton", turn.player.invade_jeton)
        .set("award_time", turn.store.value("week_ends"))
        .set("watch_team_index", hasChosenDefenders ? war.watch.flag : turn.player.capital_city)
        .set("watch_team", record::write(war.watch.cards));
    if (isOfferOpen(turn, war.opponent) && !wasDefeatedSinceSearch(turn, war.opponent))
        turn.data.set("opponent", describeOpponent(turn, war.opponent));
}

// --- Starting a fight

void startFight(Turn& turn, const char* type, const Json& opponent, int stamina) {
    Battle battle;
    battle.type = type;
    battle.team = requestedTeam(turn);
    saveTeam(turn, turn.integer("team_index"), battle.team, turn.text("buff_city"));
    battle.stamina = stamina;
    battle.opponent = opponent;
    beginBattle(turn, std::move(battle));
    turn.data.set("enemy", opponent["enemy"]);
}

// --- The consequences for the defender

// Returns how many cups the defender wins or loses: always the lower end of the range. The attacker's gain or
// loss depends on the cups of both players.
int cupsOfDefender(const Json& range) {
    return range[0].integer();
}

// Takes gold and cups from a defeated defender, who then has a shield for some time. Takes nothing if the
// defender already has a shield, because somebody else has won during this battle. Returns the lost gold.
int plunder(const Turn& turn, Player& defender) {
    if (defender.war.shield > turn.now) return 0;
    const Json& rule = rules(turn.tables);
    const int share = static_cast<int>(defender.coin * rule["coin_share"].number());
    const int lostGold = std::min(share, rule["most_coin"].integer());
    defender.coin -= lostGold;
    defender.war.shield = turn.now + rule["shield_hours"].integer() * Seconds{3600};
    defender.war.cup = std::max(0, defender.war.cup - cupsOfDefender(rule["lost"]));
    return lostGold;
}

// Gives the defender some cups, and half of the tokens that the attacker would have won. Returns the number
// of tokens.
int rewardDefence(const Turn& turn, Player& defender) {
    const int tokens = (tokensFor(turn.tables, turn.player.lv) + 1) / 2;
    defender.invade_jeton += tokens;
    defender.war.cup += cupsOfDefender(rules(turn.tables)["won"]);
    return tokens;
}

// Updates the defender's record, including the history of attacks. Called after the attacker's own cups and
// level have changed, because the history shows both.
void updateDefender(Turn& turn, const Battle& battle, bool hasAttackerWon) {
    auto defender = turn.store.player(battle.opponent["uid"].text());
    if (!defender) return;  // a bot, or a player who has been deleted during the battle
    const Player& attacker = turn.player;
    WarLog attack{.status = hasAttackerWon ? WarLog::lost : WarLog::held,
                  .attacker = attacker.uid,
                  .name = attacker.name,
                  .capital_city = attacker.capital_city,
                  .lv = attacker.lv,
                  .cup = attacker.war.cup,
                  .time = turn.now};
    // The victim of a revenge cannot take revenge in turn. Otherwise, two players could go on forever.
    attack.isAnswered = battle.type == Battle::revenge;
    if (hasAttackerWon) {
        attack.lose_coin = plunder(turn, *defender);
    } else {
        attack.win_invade_jeton = rewardDefence(turn, *defender);
    }
    ++defender->war.fights;
    addToHistory(*defender, std::move(attack));
    turn.store.save(*defender);
}

// --- Ending a fight

void winFight(Turn& turn, const Battle& battle) {
    const int cups = cupsToWin(turn, battle.opponent);
    turn.player.war.cup += cups;
    turn.data.set("cup", cups);  // in this reply, the gain instead of the total
    giveReputation(turn, rules(turn.tables)["reputation"].integer());
    describeReputation(turn, turn.data);
    countDeed(turn, "war_won");
}

void loseCups(Turn& turn, const Battle& battle) {
    int& cups = turn.player.war.cup;
    cups = std::max(0, cups - cupsToLose(turn, battle.opponent));
}

void endFight(Turn& turn, const char* type) {
    const Battle battle = takeBattle(turn, type);
    const bool hasWon = isWon(turn, battle);
    Json award = Json::object({{"exp", experienceFor(rules(turn.tables)["exp"], hasWon)}});
    ++turn.player.war.fights;
    if (hasWon) {
        winFight(turn, battle);
        award.set("invade_jeton", tokensFor(turn.tables, turn.player.lv));
    } else {
        loseCups(turn, battle);
    }
    giveAndReport(turn, award);
    countBattle(turn, battle, hasWon);
    updateDefender(turn, battle, hasWon);  // stores the attacker's new cups and level
    turn.isBattleOver = true;
}

}  // namespace

void showWar(Turn& turn) {
    requireOpen(turn);
    loseOpenBattle(turn);
    describeWar(turn);
}

void setWatchTeam(Turn& turn) {
    const Slots cards = requestedTeam(turn);
    requireUsableTeam(turn, cards);
    // In this request, "team_index" is the city whose flag the team carries, and not the index of a saved
    // team.
    turn.player.war.watch = {cards, flagFrom(turn, turn.text("team_index"))};
}

void findOpponent(Turn& turn) {
    requireOpen(turn);
    payGold(turn, searchPrice(turn));
    turn.player.war.opponent = findWarOpponent(turn);
    describeWar(turn);
}

void startInvasion(Turn& turn) {
    requireOpen(turn);
    War& war = turn.player.war;
    require(isOfferOpen(turn, war.opponent), "Your opponent has left. Search for another.");
    require(!wasDefeatedSinceSearch(turn, war.opponent), "This city is protected. Search for another.");
    startFight(turn, Battle::invasion, war.opponent, turn.tables.common("invade_fight_stamina"));
    if (!isBot(war.opponent)) war.attackedToday.push_back(war.opponent["uid"].text());
    war.opponent = {};
}

void startRevenge(Turn& turn) {
    requireOpen(turn);
    WarLog& attack = requestedAttack(turn);
    require(allowsRevenge(attack), "This attack needs no answer.");
    const auto attacker = turn.store.player(attack.attacker);
    require(attacker.has_value(), "The attacker has left the coast.");
    require(attacker->war.shield <= turn.now, "This city is protected for now. Fight back later.");
    attack.isAnswered = true;  // discarded, like all changes, if `startFight` refuses the team
    startFight(turn, Battle::revenge, opponentFrom(*attacker), turn.tables.common("invade_defense_stamina"));
}

void endInvasion(Turn& turn) {
    endFight(turn, Battle::invasion);
}

void endRevenge(Turn& turn) {
    endFight(turn, Battle::revenge);
}

// Called if the player has left a fight. It brings no experience and no progress in tasks.
void loseWarFight(Turn& turn, const Battle& battle) {
    ++turn.player.war.fights;
    loseCups(turn, battle);
    updateDefender(turn, battle, false);
}

void endWar(Turn& turn, int rank) {
    War& war = turn.player.war;
    const Json& rule = rules(turn.tables);
    if (war.fights > 0) {  // attacks on this player count, too
        const auto& awards = rule["rank_awards"].items();
        // The awards are sorted by rank. The last one has the rank 0 and is for all other players.
        const auto award = std::ranges::find_if(awards, [&](const Json& entry) {
            const int lowestRank = entry["rank"].integer();
            return lowestRank == 0 || rank <= lowestRank;
        });
        if (award != awards.end()) sendMail(turn, "war", {{"%d", std::to_string(rank)}}, (*award)["award"]);
    }
    // Players start the next week halfway between their own cups and the cups of a new player.
    war.cup = (war.cup + rule["cup"].integer()) / 2;
    war.fights = 0;
}
