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

// Sends a mail about new skills. Heroes who learned a skill in the same battle share one mail.
void sendSkillMail(Turn& turn, const std::vector<std::string>& heroes) {
    if (heroes.empty()) return;
    std::vector<std::string> names;
    for (const std::string& hero : heroes) names.push_back(turn.tables.card(hero)->name);
    const OwnedCard& first = turn.player.cards[heroes.front()];
    const auto& skills = turn.tables.card(heroes.front())->skills;
    const auto learned = static_cast<std::size_t>(first.favor);
    sendMail(turn, heroes.size() == 1 ? "favour" : "favours",
             {{"%heroes", listOf(names)},
              {"%wins", std::to_string(first.exp)},
              {"%skill", learned < skills.size() ? descriptionOf(turn, skills[learned]) : ""}});
}

int favourFor(const Turn& turn, int victories) {
    const auto& steps = turn.tables.commonList("favor_wins").items();
    return static_cast<int>(
        std::ranges::count_if(steps, [&](const Json& wins) { return victories >= wins.integer(); }));
}

std::string lastCity(const Turn& turn) {
    return std::to_string(turn.tables["city_config"].size() - 1);
}

}  // namespace

void giveReputation(Turn& turn, int reputation) {
    const auto capital = turn.player.cities.find(turn.player.capital_city);
    if (capital == turn.player.cities.end()) return;
    City& city = capital->second;
    addTo(city.reputation, reputation);
    const Json& rule = turn.tables.server("battle");
    const int forLevel = std::max(1, rule["reputation_for_city_lv"].integer());
    city.lv = std::min(rule["max_city_lv"].integer(), 1 + city.reputation / forLevel);
    int rank = 0;
    const Json::List& steps = turn.tables.commonList("city_reputation").items();
    for (std::size_t i = 0; i < steps.size(); ++i) {
        if (city.reputation >= steps[i].integer()) rank = static_cast<int>(i);
    }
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
        ++owned.exp;
        const int favour = favourFor(turn, owned.exp);
        if (favour > owned.favor) learned.push_back(id);
        owned.favor = favour;
    }
    sendSkillMail(turn, learned);
}

void sendConquestMail(Turn& turn, const std::string& city) {
    if (city != lastCity(turn)) sendMail(turn, "city_" + city);
    sendLastCityMail(turn);
}

void sendLastCityMail(Turn& turn) {
    const bool hasAllCities = std::ranges::all_of(
        turn.tables["city_config"].members(),
        [&](const auto& city) { return turn.player.isConquered(std::string(city.first)); });
    const std::string mail = "city_" + lastCity(turn);
    if (!hasAllCities || countOf(turn.player.counts, "mail_" + mail) > 0) return;
    turn.player.counts["mail_" + mail] = 1;
    sendMail(turn, mail);
}
