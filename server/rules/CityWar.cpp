#include "rules/CityWar.h"

#include <algorithm>

#include "rules/Battles.h"
#include "rules/Mails.h"
#include "rules/Purse.h"
#include "rules/Tasks.h"
#include "rules/Teams.h"
#include "store/Record.h"

namespace {

constexpr std::size_t shownLog = 30;

const Json& rules(const Tables& tables) {
    return tables.server("war");
}

// [base, more for each player level]
int byLevel(const Json& pair, int level) {
    return pair[0].integer() + pair[1].integer() * level;
}

// Between [least, most]: the middle against an equal, more when the opponent has more cups.
int cupsBetween(const Json& range, int lead) {
    const int middle = (range[0].integer() + range[1].integer()) / 2;
    return std::clamp(middle + lead / 10, range[0].integer(), range[1].integer());
}

int tokensFor(const Tables& tables, int level) {
    return byLevel(rules(tables)["jeton"], level);
}

// What a victory does for the player's name in his capital, as the client reads it.
void tellFame(const Turn& turn, Json& award) {
    const std::string& capital = turn.player.capital_city;
    if (!capital.empty()) award.set(capital + "_city_reputation", rules(turn.tables)["reputation"]);
}

void requireOpen(const Turn& turn) {
    require(turn.player.lv >= turn.tables.common("open_invade_lv"), "The war opens at a higher level.");
}

// What the server remembers of somebody who can be fought: the client's description under "enemy", and "uid",
// which never leaves the server.
Json rememberPlayer(const Player& other) {
    const Team& team = other.war.watch.cards != Slots{} ? other.war.watch : firstTeam(other);
    return Json::object({{"uid", other.uid},
                         {"name", other.name},
                         {"capital_city", other.capital_city},
                         {"lv", other.lv},
                         {"cup", other.war.cup},
                         {"enemy", describeTeam(other, team)}});
}

Json rememberBot(Turn& turn) {
    const int cup = std::max(0, turn.player.war.cup + turn.dice.between(-10, 10));
    return Json::object({{"uid", ""},
                         {"name", botName(turn)},
                         {"capital_city", "0"},
                         {"lv", turn.player.lv},
                         {"cup", cup},
                         {"enemy", makeBot(turn, 0)}});
}

Json chooseOpponent(Turn& turn) {
    const auto& attacked = turn.player.war.attackedToday;
    for (const std::string& uid : turn.store.warOpponents(turn.player.uid, turn.player.war.cup, turn.now)) {
        if (std::ranges::count(attacked, uid) > 0) continue;
        if (const auto other = turn.store.player(uid)) return rememberPlayer(*other);
    }
    return rememberBot(turn);
}

int cupsToWin(const Turn& turn, const Json& opponent) {
    return cupsBetween(rules(turn.tables)["won"], opponent["cup"].integer() - turn.player.war.cup);
}

int cupsToLose(const Turn& turn, const Json& opponent) {
    return cupsBetween(rules(turn.tables)["lost"], turn.player.war.cup - opponent["cup"].integer());
}

Json describeOpponent(const Turn& turn, const Json& opponent) {
    Json won = Json::object(
        {{"cup", cupsToWin(turn, opponent)}, {"invade_jeton", tokensFor(turn.tables, turn.player.lv)}});
    tellFame(turn, won);
    return Json::object({{"name", opponent["name"]},
                         {"capital_city", opponent["capital_city"]},
                         {"lv", opponent["lv"]},
                         {"expire_time", opponent["expire_time"]},
                         {"win_award", won},
                         {"lose_award", Json::object({{"cup", cupsToLose(turn, opponent)}})}});
}

void describeWar(Turn& turn) {
    const War& war = turn.player.war;
    turn.data.set("has_new_history", war.hasNews)
        .set("cup", war.cup)
        .set("cup_rank", turn.store.warRank(war.cup))
        .set("shield_time", war.shield)
        .set("refresh_coin", byLevel(rules(turn.tables)["search_coin"], turn.player.lv))
        .set("invade_jeton", turn.player.invade_jeton)
        .set("award_time", turn.store.value("week_ends"))
        .set("watch_team_index", war.watch.flag)
        .set("watch_team", record::write(war.watch.cards));
    if (war.opponent["expire_time"].whole() > turn.now)
        turn.data.set("opponent", describeOpponent(turn, war.opponent));
}

void startFight(Turn& turn, const char* type, const Json& opponent, const char* stamina) {
    saveTeam(turn, turn.integer("team_index"), requestedTeam(turn), turn.text("buff_city"));
    Battle battle;
    battle.type = type;
    battle.team = requestedTeam(turn);
    battle.stamina = turn.tables.common(stamina);
    battle.opponent = opponent;
    spendStamina(turn, battle.stamina);
    turn.player.battle = battle;
    turn.data.set("enemy", opponent["enemy"]);
}

// The other side learns of it from his log.
void tellDefender(Turn& turn, const Json& opponent, bool isWon) {
    auto defender = turn.store.player(opponent["uid"].text());
    if (!defender) return;
    const Json& rule = rules(turn.tables);
    War& war = defender->war;
    WarLog entry;
    entry.status = isWon ? WarLog::lost : WarLog::held;
    entry.attacker = turn.player.uid;
    entry.name = turn.player.name;
    entry.capital_city = turn.player.capital_city;
    entry.lv = turn.player.lv;
    entry.cup = turn.player.war.cup;
    entry.time = turn.now;
    if (isWon) {
        const int share = static_cast<int>(defender->coin * rule["coin_share"].number());
        entry.lose_coin = std::min(share, rule["most_coin"].integer());
        defender->coin -= entry.lose_coin;
        war.shield = turn.now + rule["shield_hours"].integer() * Seconds{3600};
        war.cup = std::max(0, war.cup - rule["lost"][0].integer());
    } else {
        // Half of what the attacker would have won.
        entry.win_invade_jeton = (tokensFor(turn.tables, turn.player.lv) + 1) / 2;
        defender->invade_jeton += entry.win_invade_jeton;
        war.cup += rule["won"][0].integer();
    }
    war.log.push_back(entry);
    war.hasNews = true;
    turn.store.save(*defender);
}

void endFight(Turn& turn, const char* type) {
    const Battle battle = takeBattle(turn, type);
    const Json& opponent = battle.opponent;
    const bool isWon = turn.truth("win");
    War& war = turn.player.war;
    Json award = Json::object({{"exp", experienceFor(rules(turn.tables)["exp"], isWon)}});
    ++war.fights;
    if (isWon) {
        const int cups = cupsToWin(turn, opponent);
        award.set("invade_jeton", tokensFor(turn.tables, turn.player.lv));
        war.cup += cups;
        turn.data.set("cup", cups);
        giveReputation(turn, rules(turn.tables)["reputation"].integer());
        tellFame(turn, turn.data);
        countDeed(turn, "war_won");
    } else {
        war.cup = std::max(0, war.cup - cupsToLose(turn, opponent));
    }
    give(turn, award);
    turn.data.merge(award);
    countBattle(turn, battle, isWon);
    tellDefender(turn, opponent, isWon);
    turn.isBattleOver = true;
}

}  // namespace

void showWar(Turn& turn) {
    requireOpen(turn);
    describeWar(turn);
}

void findOpponent(Turn& turn) {
    requireOpen(turn);
    payGold(turn, byLevel(rules(turn.tables)["search_coin"], turn.player.lv));
    Json opponent = chooseOpponent(turn);
    opponent.set("expire_time", turn.now + rules(turn.tables)["opponent_minutes"].integer() * Seconds{60});
    turn.player.war.opponent = std::move(opponent);
    describeWar(turn);
}

void showWarHistory(Turn& turn) {
    War& war = turn.player.war;
    war.hasNews = false;
    // Only here, so that an entry keeps the place at which it was shown. What was paid back is settled.
    std::erase_if(war.log, [](const WarLog& entry) { return entry.isAnswered; });
    if (war.log.size() > shownLog) war.log.erase(war.log.begin(), war.log.end() - shownLog);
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
    require(opponent["expire_time"].whole() > turn.now, "Your opponent has left. Search for another.");
    startFight(turn, "invade", opponent, "invade_fight_stamina");
    turn.player.war.opponent = {};
    if (!opponent["uid"].text().empty()) turn.player.war.attackedToday.push_back(opponent["uid"].text());
}

void startDefense(Turn& turn) {
    requireOpen(turn);
    auto& log = turn.player.war.log;
    const int index = turn.integer("history_index");
    require(index >= 0 && index < static_cast<int>(log.size()), "There is no such attack.");
    WarLog& entry = log[static_cast<std::size_t>(index)];
    require(entry.status == WarLog::lost && !entry.isAnswered, "This attack needs no answer.");
    const auto attacker = turn.store.player(entry.attacker);
    require(attacker.has_value(), "The attacker has left the coast.");
    startFight(turn, "defense", rememberPlayer(*attacker), "invade_defense_stamina");
    entry.isAnswered = true;
}

void endInvasion(Turn& turn) {
    endFight(turn, "invade");
}

void endDefense(Turn& turn) {
    endFight(turn, "defense");
}

void endWar(Turn& turn, int rank) {
    War& war = turn.player.war;
    const Json& rule = rules(turn.tables);
    if (war.fights > 0) {
        const auto& awards = rule["rank_awards"].items();
        const auto own = std::ranges::find_if(awards, [&](const Json& award) {
            return award["rank"].integer() == 0 || rank <= award["rank"].integer();
        });
        if (own != awards.end()) sendMail(turn, "war", rank, (*own)["award"]);
        war.hasNews = true;
    }
    war.cup = (war.cup + rule["cup"].integer()) / 2;
    war.fights = 0;
}
