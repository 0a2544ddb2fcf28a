// The two kinds of fame: reputation in the capital, which raises the city's level and the player's rank
// there, and victories with a hero, which unlock the hero's skills. The player gets a mail about each new
// rank, skill and city.
#include "rules/Fame.h"

#include <algorithm>
#include <set>
#include <utility>

#include "rules/Mails.h"
#include "rules/Purse.h"

namespace {

std::string descriptionOf(const Turn& turn, const std::string& skill) {
    return turn.tables["skill_config"][skill]["description"].text();
}

void sendRankMail(Turn& turn, const std::string& cityId, int rank) {
    const Json& city = turn.tables["city_config"][cityId];
    sendMail(turn, "reputation",
             {{"%people", city["team_name"].text()},
              {"%rank", turn.tables["language_config"]["reputation_name"][rank].text()},
              {"%city", city["name"].text()},
              {"%skill", descriptionOf(turn, city["team_skills"][rank].text())}});
}

// Returns for example "Rowan, Sela and Osric".
std::string listOf(const std::vector<std::string>& names) {
    std::string list;
    for (std::size_t i = 0; i < names.size(); ++i) {
        if (i > 0) list += i + 1 < names.size() ? ", " : " and ";
        list += names[i];
    }
    return list;
}

void sendMailAboutHero(Turn& turn, const std::string& id) {
    const CardInfo& card = *turn.tables.card(id);
    const OwnedCard& hero = turn.player.cards[id];
    const auto& skills = card.skills;
    const auto learned = static_cast<std::size_t>(hero.favor);  // favour 1 unlocks `skills[1]`
    sendMail(turn, "favour",
             {{"%heroes", card.name},
              {"%wins", std::to_string(hero.exp)},
              {"%skill", learned < skills.size() ? descriptionOf(turn, skills[learned]) : ""}});
}

// Sends a mail about the heroes who have learned a skill in the same battle.
void sendSkillMail(Turn& turn, const std::vector<std::string>& heroes) {
    if (heroes.empty()) return;
    if (heroes.size() == 1) return sendMailAboutHero(turn, heroes.front());
    std::vector<std::string> names;
    for (const std::string& hero : heroes) names.push_back(turn.tables.card(hero)->name);
    sendMail(turn, "favours", {{"%heroes", listOf(names)}});
}

// Returns how many values of an ascending list are less than or equal to a number.
int reachedSteps(const Json& steps, int number) {
    return static_cast<int>(
        std::ranges::count_if(steps.items(), [&](const Json& step) { return number >= step.integer(); }));
}

int cityLevelFor(const Turn& turn, int reputation) {
    const Json& rule = turn.tables.server("battle");
    const int reputationPerLevel = std::max(1, rule["reputation_for_city_lv"].integer());
    return std::min(rule["max_city_lv"].integer(), 1 + reputation / reputationPerLevel);
}

// Returns the player's rank in a city. Ranks start at 0, and rank 0 has a step in the table, too.
int rankFor(const Turn& turn, int reputation) {
    return std::max(0, reachedSteps(turn.tables.commonList("city_reputation"), reputation) - 1);
}

// Returns the favour of a hero. Favour 0 has no step in the table.
int favourFor(const Turn& turn, int victories) {
    return reachedSteps(turn.tables.commonList("favor_wins"), victories);
}

// Returns the name of the mail that celebrates the conquest of all cities. It has the number of the last
// city, but does not depend on the order in which the cities were conquered.
std::string mailForAllCities(const Turn& turn) {
    const std::size_t lastCity = turn.tables["city_config"].size() - 1;
    return "city_" + std::to_string(lastCity);
}

}  // namespace

void giveReputation(Turn& turn, int reputation) {
    const auto capital = turn.player.cities.find(turn.player.capital_city);
    if (capital == turn.player.cities.end()) return;
    City& city = capital->second;
    addTo(city.reputation, reputation);
    city.lv = cityLevelFor(turn, city.reputation);
    const int rank = rankFor(turn, city.reputation);
    const bool hasRisen = rank > city.reputation_lv;
    city.reputation_lv = rank;
    if (hasRisen) sendRankMail(turn, capital->first, rank);
}

void countVictory(Turn& turn, const Slots& cards) {
    std::vector<std::string> learned;
    for (const std::string& id : std::set(cards.begin(), cards.end())) {  // two copies of a hero count once
        const auto card = turn.player.cards.find(id);
        if (card == turn.player.cards.end() || !turn.tables.card(id)) continue;
        OwnedCard& owned = card->second;
        ++owned.exp;  // the number of victories with this hero
        const int favour = favourFor(turn, owned.exp);
        if (favour > owned.favor) learned.push_back(id);
        owned.favor = favour;
    }
    sendSkillMail(turn, learned);
}

void sendConquestMail(Turn& turn, const std::string& city) {
    const std::string mail = "city_" + city;
    const bool hasOwnMail = mail != mailForAllCities(turn);
    if (hasOwnMail) sendMail(turn, mail);
    sendMailForAllCities(turn);
}

void sendMailForAllCities(Turn& turn) {
    const bool hasAllCities = std::ranges::all_of(
        turn.tables["city_config"].members(),
        [&](const auto& city) { return turn.player.isConquered(std::string(city.first)); });
    const std::string mail = mailForAllCities(turn);
    const bool wasSent = countOf(turn.player.counts, "mail_" + mail) > 0;
    if (!hasAllCities || wasSent) return;
    turn.player.counts["mail_" + mail] = 1;
    sendMail(turn, mail);
}
