// Reads the player's data. The login reply contains all of it, later replies only the changes.
#include <algorithm>
#include <map>
#include <unordered_map>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "Platform/DataAnalysis.h"
#include "Platform/PlatformTools.h"
#include "SceneManager.h"
#include "Tools/GuestKey.h"
#include "Tools/MultiLanguageTools.h"
#include "Tools/SaveLoadData.h"
#include "engine/base/NotificationCenter.h"

namespace {

constexpr int lastNoviceStep = 7, lastNoviceLevel = 5;

// The tutorials, in the order in which the screens look for theirs.
constexpr const char* guides[] = {"gacha",
                                  "conquer",
                                  "pvp",
                                  "city",
                                  "opencity",
                                  "cards",
                                  "task",
                                  "arena_pve",
                                  "arena_pvp",
                                  "invade",
                                  "charactor",
                                  "challenge",
                                  "team_index_special",
                                  "team_index_normal"};

void readMoneyAndValues(Json json, Master* master) {
    json.get("diamond", master->diamond);
    json.get("coin", master->coin);
    json.get("pk_jeton", master->pkJeton);
    json.get("heroSoul", master->heroSoul);
    json.get("picture", master->picture);
    json.get("subpicture", master->subpicture);
    for (size_t i = 0; i < master->nature.size(); ++i) {
        json.get("nature_" + std::to_string(i), master->nature[i]);
    }
    json.get("nature_remain", master->natureRemain);
    json.get("buy_stamina_cnt", master->buyStaminaCnt);
}

void readNoviceStep(Json json, const Master* master) {
    SceneManager* scenes = SceneManager::getInctanse();
    if (!json.get("newbie_step", scenes->m_newBieStep)) return;
    scenes->m_isNewBie = scenes->m_newBieStep <= lastNoviceStep && master->lv <= lastNoviceLevel;
}

void readClosedFeatures(Json json, Master* master) {
    CGameData* game = CGameData::getInstance();
    if (!json.get("close_flags", master->closeFlags) || game->closedFlagsTaken) return;
    game->closedFlagsAtLogin = master->closeFlags;
    game->closedFlagsTaken = true;
}

// The server grants the reward of a finished daily task at once. The player sees it like a login award.
void readDailyTasks(Json json) {
    CGameData* game = CGameData::getInstance();
    if (!json["info_daily_tasks"].isArray()) return;
    game->getAllDailyTasksData(json["info_daily_tasks"], false);
    if (!json["daily_task_award"].isObject()) return;
    LoginAward& award = game->loginAwards.emplace_back();
    award.title = textOf("key751");
    award.award = game->GetAwardJsonToItemMap(json["daily_task_award"]);
}

void readItems(Json json, AllItems& items) {
    json.get("gachacoin_item", items.gachaCoinItem);
    json.get("gachadiamond_item", items.gachaDiamondItem);
    json.get("arenaticket_item", items.arenaTicketItem);
    json.get("challengerefresh_item", items.challengeRefreshItem);
    json.get("elementrefresh_item", items.elementRefreshItem);
}

void readCities(Json json) {
    for (auto [id, city] : json.members()) {
        CurentCityData* known = CGameData::getInstance()->getTargetIndexCurentCityData(std::string(id));
        if (!known) continue;
        city.get("reputation", known->reputation);
        city.get("reputation_lv", known->reputationLevel);
        city.get("status", known->status);
        city.get("jeton", known->jeton);
        city.get("lv", known->level);
        city.get("cur_conquer", known->curConquer);
        Json floors = city["challenge"];
        if (!floors.isObject()) continue;
        known->challenges.clear();
        for (const char* floor : {"1", "2", "3", "4"}) {
            if (floors.has(floor)) known->challenges[floor].buildSelfByJson(floors[floor], floor);
        }
    }
}

void noteFreeCities() {
    CGameData* game = CGameData::getInstance();
    game->freeCitiesAtLogin.clear();
    for (const CurentCityData* city : game->allCityData) {
        if (game->IsCityConquered(city->cityId)) game->freeCitiesAtLogin.push_back(city->cityId);
    }
}

// `record` contains only the player's data: level, copies and so on. The card table adds everything else.
CardSprite* createOwnCard(CardBase& record) {
    CardSprite* card = CardSprite::create(record.id, true);
    CardData data(&record);
    card->setCardBase(&data);
    card->id = record.id;  // even if the card table does not contain it
    card->setmyselfData(&record);
    card->initDatafromLv(false);
    return card;
}

// Applies changes to the player's cards and adds new cards. Members that a change does not contain keep their
// old values.
void changeCards(RequestData* reader, Master* master, Json changes) {
    std::unordered_map<std::string, CardSprite*> known;
    for (CardSprite* card : master->cards) known.try_emplace(card->id, card);
    for (auto [name, json] : changes.members()) {
        const std::string id(name);
        const auto found = known.find(id);
        CardBase record;
        if (found != known.end()) record.setmyselfData(found->second);
        reader->pare_cardinfo(&record, json);
        record.id = id;
        if (found != known.end()) {
            found->second->setmyselfData(&record);
            found->second->initDatafromLv(false);
        } else {
            CardSprite* card = createOwnCard(record);
            master->cards.pushBack(card);
            known.emplace(id, card);
        }
    }
}

// An exchange sort by ascending keys. Players know the order that it gives to equal cards, so do not replace
// it.
//
// To stop the inner loop early, `left` counts the keys that are not in place yet. The smallest of them
// belongs to place `i`. It is at `i` or after it, so `j` always finds it.
template <class Key>
void sortCards(RefVector<CardSprite>& cards, Key keyOf) {
    std::vector<int> keys;
    std::map<int, size_t> left;
    for (CardSprite* card : cards) ++left[keys.emplace_back(keyOf(card))];
    for (size_t i = 0; i < keys.size(); ++i) {
        const auto least = left.begin();
        const int wanted = least->first;
        if (--least->second == 0) left.erase(least);
        for (size_t j = i + 1; keys[i] > wanted; ++j) {
            if (keys[i] <= keys[j]) continue;
            std::swap(keys[i], keys[j]);
            std::iter_swap(cards.begin() + static_cast<std::ptrdiff_t>(i),
                           cards.begin() + static_cast<std::ptrdiff_t>(j));
        }
    }
}

RefPtr<Army> readTeam(Master* master, Json team) {
    const RefPtr<Army> army = owned(new Army);
    master->createArmy(team[0].places<std::string>(), army);
    const std::string flag = team[1].text();
    army->name = flag.empty() ? "0" : flag;  // no flag
    return army;
}

}  // namespace

// Members that the reply does not contain keep their old values. The order matters: the maximum stamina and
// the tutorial depend on the level, and teams consist of the cards.
void RequestData::pare_userinfo(Master* master, Json json, bool isUpdate) {
    CGameData* game = CGameData::getInstance();
    // The uid is a guest's only key to their account.
    if (const std::string uid = json["uid"].text(); !uid.empty()) {
        master->uid = uid;
        // Players who log in with an account do not need it, and must not overwrite the guest's.
        if (PlatformTools::getInstance()->openid.empty()) SaveLoadData::getInstance()->saveUIDData(uid);
        DataAnalysis::getInstance()->CountPlayerAccout(GuestKey::alias(uid), 0);
    }
    parse_chestData(json["timingboxes"]);
    json.get("name", master->name);
    json.get("exp", master->exp);
    json.get("lv", master->lv);
    json.get("vip_lv", master->vipLv);
    if (json.get("stamina", master->stamina)) {
        master->maxStamina = game->getCurrentUserMaxNum(master->lv, "stamina");
    }
    json.get("next_recover_stamina_time", game->nextRecoverStaminaTime);
    json.get("capital_city", game->capitalCity);
    readMoneyAndValues(json, master);
    readNoviceStep(json, master);
    if (json["city_award"].isObject() && json["city_award"].size() > 0) game->capitalAwardPending = true;
    json.get("topfull_exp", master->topfullExp);
    if (game->cityWarInfo) json.get("invade_jeton", game->cityWarInfo->invadeJeton);
    readClosedFeatures(json, master);
    readDailyTasks(json);
    json.get("flags", master->flags);
    json.get("frist_charge_award", game->firstChargeAward);
    readGachaReward(json["gachaward"]);
    if (!isUpdate || json["guide_flags"].isObject()) pare_guideFlag(json["guide_flags"]);
    readItems(json["items"], game->allItems);

    readCards(master, json["cards"], isUpdate);
    readCities(json["cities"]);
    if (!isUpdate) noteFreeCities();
    readTeams(master, json["teams"], isUpdate);
    if (json.get("cur_team_index", master->curTeamIndex)) master->fightWithCurrentTeam();
    if (Json guards = json["watch_team"]; guards.isArray()) {
        master->cityWarArmy = owned(new Army);
        master->createArmy(guards.places<std::string>(), master->cityWarArmy);
    }

    game->teamCardSprites.clear();  // the new cards, despite its name
    for (CardSprite* card : master->cards) {
        if (card->is_new) game->teamCardSprites.pushBack(card);
    }
    post("cmd_updateuserinfo");
}

void RequestData::pare_cardinfo(CardBase* card, Json json) {
    json.get("id", card->id);
    json.get("exp", card->exp);
    json.get("favor", card->favor);
    json.get("lv", card->lv);
    json.get("num", card->num);
    json.get("is_new", card->is_new);
}

// The login reply contains a list of all cards. Later replies contain an object with the changed and the new
// cards, by id.
void RequestData::readCards(Master* master, Json json, bool isUpdate) {
    if (isUpdate && json.isObject()) {
        changeCards(this, master, json);
    } else if (!isUpdate && json.isArray()) {
        master->cards.clear();
        for (Json one : json.items()) {
            if (!one.isObject()) continue;
            CardBase record;
            pare_cardinfo(&record, one);
            master->cards.pushBack(createOwnCard(record));
        }
    } else {
        return;
    }
    sortNowCard();
}

// Sorts the player's cards by camp, and the cards of a camp by the number in their ids.
void RequestData::sortNowCard() {
    auto& cards = CGameData::getInstance()->myMaster->cards;
    sortCards(cards, [](CardSprite* card) { return leadingNumber(card->id); });
    sortCards(cards, [](CardSprite* card) { return card->camp; });
}

// The login reply contains a list of all teams. Later replies contain an object with the changed teams, by
// index.
void RequestData::readTeams(Master* master, Json json, bool isUpdate) {
    std::vector<RefPtr<Army>> teams;
    if (isUpdate && json.isObject()) {
        teams = master->teams;
        for (size_t i = 0; i < teams.size(); ++i) {
            if (Json team = json[std::to_string(i)]; team.isArray()) teams[i] = readTeam(master, team);
        }
    } else if (!isUpdate && json.isArray()) {
        for (Json team : json.items()) teams.push_back(readTeam(master, team));
    } else {
        return;
    }
    master->setTeams(teams);
}

void RequestData::refushArmyCard() {
    Master* master = CGameData::getInstance()->myMaster;
    for (Army* team : master->teams) master->createArmy(Master::slotIds(team), team);
    master->fightWithCurrentTeam();
}

void RequestData::pare_guideFlag(Json json) {
    auto& flags = CGameData::getInstance()->guideFlags;
    flags.clear();
    for (const char* name : guides) {
        if (int value; json.get(name, value)) flags.push_back({name, value});
    }
    post("cmd_newguides");
}
