// Reads the player's cards and teams. The login reply contains lists of all of them, later replies only the
// changes.
#include <algorithm>
#include <unordered_map>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"

namespace {

constexpr bool withCityBonus = false;

// Creates a card with the values that are the same for all players. The caller sets the others, such as the
// level.
CardSprite* createOwnCard(const std::string& id) {
    CardSprite* card = CardSprite::create(id, true);
    CardBase record;
    record.id = id;
    const CardData definition(&record);
    card->setCardBase(&definition);
    card->id = id;  // even if the card table does not contain it
    return card;
}

// Applies changes to the player's cards and adds new cards. Members that a change does not contain keep their
// old values.
void changeCards(RequestData* reader, Master* master, Json changes) {
    std::unordered_map<std::string, CardSprite*> known;
    for (CardSprite* card : master->cards) known.try_emplace(card->id, card);
    for (auto [name, json] : changes.members()) {
        const std::string id(name);
        CardSprite*& card = known[id];
        if (!card) {
            card = createOwnCard(id);
            master->cards.pushBack(card);
        }
        reader->pare_cardinfo(card, json);
        card->id = id;
        card->initDatafromLv(withCityBonus);
    }
}

// An exchange sort by ascending keys. Do not replace it with another algorithm: it is not stable, and players
// are used to the resulting order of cards with equal keys.
template <class Key>
void sortCards(RefVector<CardSprite>& cards, Key keyOf) {
    for (auto first = cards.begin(); first != cards.end(); ++first) {
        for (auto other = first + 1; other != cards.end(); ++other) {
            if (keyOf(*first) > keyOf(*other)) std::iter_swap(first, other);
        }
    }
}

// A team is [[card ids], flag]. The flag is the id of a city.
RefPtr<Army> readTeam(Master* master, Json team) {
    constexpr const char* noFlag = "0";
    const RefPtr<Army> army = owned(new Army);
    master->createArmy(team[0].places<std::string>(), army);
    const std::string flag = team[1].text();
    army->name = flag.empty() ? noFlag : flag;
    return army;
}

}  // namespace

// --- Cards

// The login reply contains a list of all cards. Later replies contain an object with the changed and the new
// cards, by id.
void RequestData::readCards(Master* master, Json json, bool isUpdate) {
    const bool hasCards = isUpdate ? json.isObject() : json.isArray();
    if (!hasCards) return;
    if (isUpdate) {
        changeCards(this, master, json);
    } else {
        master->cards.clear();
        for (Json one : json.items()) {
            if (!one.isObject()) continue;
            CardSprite* card = createOwnCard(one["id"].text());
            pare_cardinfo(card, one);
            card->initDatafromLv(withCityBonus);
            master->cards.pushBack(card);
        }
    }
    sortNowCard();
}

void RequestData::pare_cardinfo(CardBase* card, Json json) {
    json.get("id", card->id);
    json.get("exp", card->exp);
    json.get("favor", card->favor);
    json.get("lv", card->lv);
    json.get("num", card->num);
    json.get("is_new", card->is_new);
}

// Sorts the player's cards by their city (`camp`), and the cards of each city by the number in their ids.
void RequestData::sortNowCard() {
    auto& cards = CGameData::getInstance()->myMaster->cards;
    sortCards(cards, [](const CardSprite* card) { return leadingNumber(card->id); });
    sortCards(cards, [](const CardSprite* card) { return card->camp; });
}

// --- Teams

// The login reply contains a list of all teams. Later replies contain an object with the changed teams, by
// index.
void RequestData::readTeams(Master* master, Json json, bool isUpdate) {
    const bool hasTeams = isUpdate ? json.isObject() : json.isArray();
    if (!hasTeams) return;
    std::vector<RefPtr<Army>> teams;
    if (isUpdate) {
        teams = master->teams;
        for (size_t i = 0; i < teams.size(); ++i) {
            if (Json team = json[std::to_string(i)]; team.isArray()) teams[i] = readTeam(master, team);
        }
    } else {
        for (Json team : json.items()) teams.push_back(readTeam(master, team));
    }
    master->setTeams(teams);
}

// For apps that use the game as a library. Creates the cards of all teams again.
void RequestData::refushArmyCard() {
    Master* master = CGameData::getInstance()->myMaster;
    for (Army* team : master->teams) master->createArmy(Master::slotIds(team), team);
    master->fightWithCurrentTeam();
}
