// Reads the player's data. The login reply contains all of it, later replies only the changes. Start reading
// at `pare_userinfo`, which calls the other functions. `PlayerCards.cpp` reads the cards and teams.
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

void readUid(Json json, Master* master) {
    const std::string uid = json["uid"].text();
    if (uid.empty()) return;
    master->uid = uid;
    // The saved uid is a guest's only key to their account. Players who log in with another account must not
    // overwrite it.
    const bool isGuest = PlatformTools::getInstance()->openid.empty();
    if (isGuest) SaveLoadData::getInstance()->saveUIDData(uid);
    DataAnalysis::getInstance()->CountPlayerAccout(GuestKey::alias(uid), 0);
}

void readProfile(Json json, Master* master) {
    json.get("name", master->name);
    json.get("picture", master->picture);
    json.get("subpicture", master->subpicture);
    json.get("exp", master->exp);
    json.get("topfull_exp", master->topfullExp);
    json.get("lv", master->lv);
    json.get("vip_lv", master->vipLv);
    for (size_t i = 0; i < master->nature.size(); ++i) {
        json.get("nature_" + std::to_string(i), master->nature[i]);
    }
    json.get("nature_remain", master->natureRemain);
}

// The maximum depends on the level, but the server also sends the stamina whenever the level changes.
void readStamina(Json json, Master* master) {
    CGameData* game = CGameData::getInstance();
    if (json.get("stamina", master->stamina)) {
        master->maxStamina = game->getCurrentUserMaxNum(master->lv, "stamina");
    }
    json.get("next_recover_stamina_time", game->nextRecoverStaminaTime);
    json.get("buy_stamina_cnt", master->buyStaminaCnt);
}

void readMoney(Json json, Master* master) {
    json.get("diamond", master->diamond);
    json.get("coin", master->coin);
    json.get("pk_jeton", master->pkJeton);
    json.get("heroSoul", master->heroSoul);
    const auto& war = CGameData::getInstance()->cityWarInfo;  // null until the player opens the city war
    if (war) json.get("invade_jeton", war->invadeJeton);
}

void readItems(Json json, AllItems& items) {
    json.get("gachacoin_item", items.gachaCoinItem);
    json.get("gachadiamond_item", items.gachaDiamondItem);
    json.get("arenaticket_item", items.arenaTicketItem);
    json.get("challengerefresh_item", items.challengeRefreshItem);
    json.get("elementrefresh_item", items.elementRefreshItem);
}

// --- Tutorials and features

// The step counts the scripted battles that the player has won. The player is a novice until they have won
// all of these battles or are above `lastNoviceLevel`.
void readNoviceStep(Json json, const Master* master) {
    constexpr int lastNoviceLevel = 5;
    SceneManager* scenes = SceneManager::getInctanse();
    if (!json.get("newbie_step", scenes->m_newBieStep)) return;
    scenes->m_isNewBie = scenes->m_newBieStep <= GuiderId::FightEight && master->lv <= lastNoviceLevel;
}

// Reads the features that the player has not unlocked yet. Also keeps the list from the login, so that the
// hub can show which features are new.
void readClosedFeatures(Json json, Master* master) {
    CGameData* game = CGameData::getInstance();
    const bool hasList = json.get("close_flags", master->closeFlags);
    if (!hasList || game->closedFlagsTaken) return;
    game->closedFlagsAtLogin = master->closeFlags;
    game->closedFlagsTaken = true;
}

// --- Tasks and cities

// The server grants the reward of a finished daily task at once, and the game shows it like a login award.
void readDailyTasks(Json json) {
    CGameData* game = CGameData::getInstance();
    if (!json["info_daily_tasks"].isArray()) return;
    game->getAllDailyTasksData(json["info_daily_tasks"], /*daily=*/false);  // fills `remindTaskList`
    if (!json["daily_task_award"].isObject()) return;
    LoginAward& award = game->loginAwards.emplace_back();
    award.title = textOf("key751");
    award.award = game->GetAwardJsonToItemMap(json["daily_task_award"]);
}

void readCapital(Json json) {
    CGameData* game = CGameData::getInstance();
    json.get("capital_city", game->capitalCity);
    const Json award = json["city_award"];
    if (award.isObject() && award.size() > 0) game->capitalAwardPending = true;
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

// Remembers the conquered cities, so that the map can show which one is new.
void noteConqueredCities() {
    CGameData* game = CGameData::getInstance();
    game->freeCitiesAtLogin.clear();
    for (const CurentCityData* city : game->allCityData) {
        if (game->IsCityConquered(city->cityId)) game->freeCitiesAtLogin.push_back(city->cityId);
    }
}

// --- Cards and teams

// The cards that defend the player's capital in the city war.
void readGuards(Json cardIds, Master* master) {
    if (!cardIds.isArray()) return;
    master->cityWarArmy = owned(new Army);
    master->createArmy(cardIds.places<std::string>(), master->cityWarArmy);
}

void collectNewCards(const Master* master) {
    auto& newCards = CGameData::getInstance()->teamCardSprites;  // contains the new cards, despite its name
    newCards.clear();
    for (CardSprite* card : master->cards) {
        if (card->is_new) newCards.pushBack(card);
    }
}

}  // namespace

// `master` is always the player. Members that the reply does not contain keep their old values.
void RequestData::pare_userinfo(Master* master, Json json, bool isUpdate) {
    CGameData* game = CGameData::getInstance();
    readUid(json, master);
    readProfile(json, master);
    readStamina(json, master);     // needs the player's level
    readNoviceStep(json, master);  // needs the level, too

    readMoney(json, master);
    readItems(json["items"], game->allItems);
    parse_chestData(json["timingboxes"]);
    readDailyTasks(json);
    readGachaReward(json["gachaward"]);
    json.get("frist_charge_award", game->firstChargeAward);
    json.get("flags", master->flags);  // the red dots of the hub
    readClosedFeatures(json, master);
    if (!isUpdate || json["guide_flags"].isObject()) pare_guideFlag(json["guide_flags"]);

    readCapital(json);
    readCities(json["cities"]);
    if (!isUpdate) noteConqueredCities();

    readCards(master, json["cards"], isUpdate);
    collectNewCards(master);
    readTeams(master, json["teams"], isUpdate);  // they consist of the player's cards
    if (json.get("cur_team_index", master->curTeamIndex)) master->fightWithCurrentTeam();
    readGuards(json["watch_team"], master);

    post("cmd_updateuserinfo");
}

// Replaces the list of unfinished tutorials, because the server always sends the complete list.
void RequestData::pare_guideFlag(Json json) {
    // If several tutorials explain the same screen, the first one in this list starts.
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
    auto& flags = CGameData::getInstance()->guideFlags;
    flags.clear();
    for (const char* name : guides) {
        if (int value; json.get(name, value)) flags.push_back({name, value});
    }
    post("cmd_newguides");
}
