#include "rules/CityWar.h"

#include <algorithm>

#include "rules/Fame.h"
#include "rules/Mails.h"
#include "rules/OpenBattle.h"
#include "rules/Purse.h"
#include "rules/Tasks.h"
#include "rules/Teams.h"
#include "rules/WarOpponents.h"
#include "store/Record.h"

namespace {

// How many attacks the war history contains. Requests name an attack by its index in the list that the player
// sees. To keep these indexes valid, older attacks are deleted only when the player opens the history. Until
// then, it may grow to `maxStored`.
constexpr std::size_t maxShown = 30, maxStored = 200;

void keepNewest(std::vector<WarLog>& log, std::size_t count) {
    if (log.size() > count) log.erase(log.begin(), log.end() - static_cast<std::ptrdiff_t>(count));
}

const Json& rules(const Tables& tables) {
    return tables.server("war");
}

void requireOpen(const Turn& turn) {
    requireLevel(turn, turn.tables.common("open_invade_lv"), "The war");
    require(!turn.player.capital_city.empty(),
            "Conquer a city and make it your capital before you go to war.");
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
    if (war.opponent["expire_time"].int64() > turn.now && !wasDefeatedSinceSearch(turn, war.opponent))
        turn.data.set("opponent", describeOpponent(turn, war.opponent));
}

void startFight(Turn& turn, const char* type, const Json& opponent, int stamina) {
    saveTeam(turn, turn.integer("team_index"), requestedTeam(turn), turn.text("buff_city"));
    Battle battle;
    battle.type = type;
    battle.team = requestedTeam(turn);
    battle.stamina = stamina;
    battle.opponent = opponent;
    beginBattle(turn, std::move(battle));
    turn.data.set("enemy", opponent["enemy"]);
}

// Returns the lower end of a range of cups. The player who was attacked always gets or loses this number.
int fewestCups(const Json& range) {
    return range[0].integer();
}

// Takes gold and cups from the loser, who then has a shield for some time. If somebody else has won against
// the same player during this battle, the shield is already there and nothing is taken.
void plunder(const Turn& turn, Player& victim, WarLog& entry) {
    if (victim.war.shield > turn.now) return;
    const Json& rule = rules(turn.tables);
    const int share = static_cast<int>(victim.coin * rule["coin_share"].number());
    entry.lose_coin = std::min(share, rule["most_coin"].integer());
    victim.coin -= entry.lose_coin;
    victim.war.shield = turn.now + rule["shield_hours"].integer() * Seconds{3600};
    victim.war.cup = std::max(0, victim.war.cup - fewestCups(rule["lost"]));
}

// The defender gets half of the tokens that the attacker would have won.
void rewardDefence(const Turn& turn, Player& defender, WarLog& entry) {
    entry.win_invade_jeton = (tokensFor(turn.tables, turn.player.lv) + 1) / 2;
    defender.invade_jeton += entry.win_invade_jeton;
    defender.war.cup += fewestCups(rules(turn.tables)["won"]);
}

// Changes the player who was attacked and adds the attack to their war history.
void updateDefender(Turn& turn, const Battle& battle, bool hasAttackerWon) {
    auto defender = turn.store.player(battle.opponent["uid"].text());
    if (!defender) return;  // a bot
    WarLog entry;
    entry.status = hasAttackerWon ? WarLog::lost : WarLog::held;
    // Nobody can fight back against revenge. Otherwise, two players could go on forever.
    entry.isAnswered = battle.type == "defense";
    entry.attacker = turn.player.uid;
    entry.name = turn.player.name;
    entry.capital_city = turn.player.capital_city;
    entry.lv = turn.player.lv;
    entry.cup = turn.player.war.cup;
    entry.time = turn.now;
    if (hasAttackerWon) {
        plunder(turn, *defender, entry);
    } else {
        rewardDefence(turn, *defender, entry);
    }
    ++defender->war.fights;
    defender->war.log.push_back(entry);
    keepNewest(defender->war.log, maxStored);
    defender->war.hasNews = true;
    turn.store.save(*defender);
}

void loseCups(Turn& turn, const Battle& battle) {
    War& war = turn.player.war;
    ++war.fights;
    war.cup = std::max(0, war.cup - cupsToLose(turn, battle.opponent));
}

void winCups(Turn& turn, const Battle& battle) {
    const int cups = cupsToWin(turn, battle.opponent);
    ++turn.player.war.fights;
    turn.player.war.cup += cups;
    turn.data.set("cup", cups);  // in this reply, the gain instead of the total
}

void endFight(Turn& turn, const char* type) {
    const Battle battle = takeBattle(turn, type);
    const bool hasWon = isWon(turn, battle);
    Json award = Json::object({{"exp", experienceFor(rules(turn.tables)["exp"], hasWon)}});
    if (hasWon) {
        winCups(turn, battle);
        award.set("invade_jeton", tokensFor(turn.tables, turn.player.lv));
        giveReputation(turn, rules(turn.tables)["reputation"].integer());
        addReputation(turn, turn.data);
        countDeed(turn, "war_won");
    } else {
        loseCups(turn, battle);
    }
    giveAndReport(turn, award);
    countBattle(turn, battle, hasWon);
    updateDefender(turn, battle, hasWon);
    turn.isBattleOver = true;
}

bool allowsRevenge(const WarLog& attack) {
    return attack.status == WarLog::lost && !attack.isAnswered;
}

// Returns when the shield that protects the attacker from revenge ends. 0 if there is no such shield, or if
// the player cannot take revenge anyway.
Seconds attackersShield(const Turn& turn, const WarLog& attack) {
    if (!allowsRevenge(attack)) return 0;
    const auto attacker = turn.store.player(attack.attacker);
    return attacker && attacker->war.shield > turn.now ? attacker->war.shield : 0;
}

}  // namespace

void showWar(Turn& turn) {
    requireOpen(turn);
    loseOpenBattle(turn);
    describeWar(turn);
}

void findOpponent(Turn& turn) {
    requireOpen(turn);
    payGold(turn, searchPrice(turn));
    turn.player.war.opponent = findWarOpponent(turn);
    describeWar(turn);
}

void showWarHistory(Turn& turn) {
    War& war = turn.player.war;
    war.hasNews = false;
    keepNewest(war.log, maxShown);
    Json history = Json::list();
    for (const WarLog& entry : war.log) {
        Json line = Json::object({{"status", entry.status},
                                  {"lv", entry.lv},
                                  {"cup", entry.cup},
                                  {"time", entry.time},
                                  {"capital_city", entry.capital_city},
                                  {"name", entry.name}});
        if (entry.lose_coin > 0) line.set("lose_coin", entry.lose_coin);
        if (entry.win_invade_jeton > 0) line.set("win_invade_jeton", entry.win_invade_jeton);
        if (entry.status == WarLog::lost && entry.isAnswered) line.set("answered", true);
        if (const Seconds end = attackersShield(turn, entry); end > 0) line.set("shield_time", end);
        history.add(std::move(line));
    }
    turn.data.set("history", std::move(history));
}

void setWatchTeam(Turn& turn) {
    const Slots cards = requestedTeam(turn);
    requireOwned(turn, cards);
    turn.player.war.watch = {cards, flagFrom(turn, turn.text("team_index"))};
}

void startInvasion(Turn& turn) {
    requireOpen(turn);
    const Json opponent = turn.player.war.opponent;
    require(opponent["expire_time"].int64() > turn.now, "Your opponent has left. Search for another.");
    require(!wasDefeatedSinceSearch(turn, opponent), "This city is protected. Search for another.");
    startFight(turn, "invade", opponent, turn.tables.common("invade_fight_stamina"));
    turn.player.war.opponent = {};
    const std::string& uid = opponent["uid"].text();  // "" for a bot
    if (!uid.empty()) turn.player.war.attackedToday.push_back(uid);
}

void startRevenge(Turn& turn) {
    requireOpen(turn);
    auto& log = turn.player.war.log;
    const int index = turn.integer("history_index");
    require(index >= 0 && index < static_cast<int>(log.size()), "There is no such attack.");
    WarLog& entry = log[static_cast<std::size_t>(index)];
    require(allowsRevenge(entry), "This attack needs no answer.");
    const auto attacker = turn.store.player(entry.attacker);
    require(attacker.has_value(), "The attacker has left the coast.");
    require(attacker->war.shield <= turn.now, "This city is protected for now. Fight back later.");
    startFight(turn, "defense", opponentFrom(*attacker), turn.tables.common("invade_defense_stamina"));
    entry.isAnswered = true;
}

void endInvasion(Turn& turn) {
    endFight(turn, "invade");
}

void endRevenge(Turn& turn) {
    endFight(turn, "defense");
}

void loseWarFight(Turn& turn, const Battle& battle) {
    loseCups(turn, battle);
    updateDefender(turn, battle, false);
}

void endWar(Turn& turn, int rank) {
    War& war = turn.player.war;
    const Json& rule = rules(turn.tables);
    if (war.fights > 0) {
        const auto& awards = rule["rank_awards"].items();
        const auto award = std::ranges::find_if(awards, [&](const Json& entry) {
            const int lowestRank = entry["rank"].integer();  // 0 for all other players
            return lowestRank == 0 || rank <= lowestRank;
        });
        if (award != awards.end()) sendMail(turn, "war", {{"%d", std::to_string(rank)}}, (*award)["award"]);
    }
    war.cup = (war.cup + rule["cup"].integer()) / 2;
    war.fights = 0;
}
