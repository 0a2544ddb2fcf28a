// Converts some of the server's tables to records while the game loads, in the order of the steps in
// `LoginRequests.cpp`. The other tables are read when they are needed.
#include <algorithm>

#include "CoreFight/Skills/SkillData.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"

// Only logs an error if the table is invalid. Its values are looked up when they are needed.
void RequestData::parse_UserLvData(const std::string& text) {
    const JsonDocument table("userlv json", text);
}

// The server sends the days in order.
void RequestData::parse_signJson(const std::string& text) {
    JsonDocument table("sign json", text);
    if (!table.root().isObject()) return;
    CGameData* game = CGameData::getInstance();
    game->signList.clear();
    for (auto [day, json] : table.root().members()) {
        game->signList.push_back({std::string(day), game->GetAwardJsonToItemMap(json["award"])});
    }
}

// Cards point to their animation steps, so existing step objects are kept and only their contents change.
void RequestData::parse_aniData(const std::string& text) {
    JsonDocument table("ani json", text);
    CGameData* game = CGameData::getInstance();
    for (auto [id, json] : table.root().members()) {
        SkillEffectData*& step = game->skillEffectMap[std::string(id)];
        if (!step) step = new SkillEffectData;
        *step = {};
        step->effectId = id;
        json.get("name", step->name);
        json.get("targetID", step->targetID);
        json.get("type", step->type);
        json.get("startP", step->startP);
        json.get("endP", step->endP);
        json.get("fatherNode", step->fatherNode);
        json.get("time", step->time);
    }
    // The table is large and no longer needed. Clear it last, because `text` may refer to it.
    if (table.isValid()) game->aniConfig.clear();
}

// --- Cities

namespace {

CurentCityData* readCity(std::string_view id, Json json) {
    auto* city = autoreleased(new CurentCityData);
    city->cityId = id;
    json.get("need_ulv", city->needUserLevel);
    json.get("name", city->name);
    json.get("team_name", city->teamName);
    json.get("city_msg", city->cityMessages);
    json.get("allies", city->allies);
    json.get("team_skills", city->teamSkills);
    json.get("ani_addeffect_array", city->sceneEffects);
    json.get("type", city->types);
    for (Json building : json["build"].items()) city->buildings.push_back(building[0].text());
    return city;
}

}  // namespace

void RequestData::parse_cityData(const std::string& text) {
    JsonDocument table("city json", text);
    if (!table.root().isObject()) return;
    std::vector<CurentCityData*> cities;
    for (auto [id, json] : table.root().members()) cities.push_back(readCity(id, json));
    CGameData* game = CGameData::getInstance();
    game->allCityData.clear();
    for (CurentCityData* city : game->SortCity(cities)) game->allCityData.pushBack(city);
}

// --- Prices, costs and limits

namespace {

struct CommonValue {
    const char* name;
    int CGameData::* member;
};

const CommonValue commonValues[] = {
    {"gacha_coin", &CGameData::gachaCoin},
    {"gacha_diamond", &CGameData::gachaDiamond},
    {"open_arena_coin", &CGameData::openArenaCoin},
    {"open_arena_lv", &CGameData::openArenaLv},
    {"pvp_max_round", &CGameData::pvpMaxRound},
    {"arena_card_favor", &CGameData::arenaCardFavor},
    {"arena_card_lv", &CGameData::arenaCardLv},
    {"arena_fight_stamina", &CGameData::arenaFightStamina},
    {"pvp_stamina", &CGameData::pvpStamina},
    {"invade_fight_stamina", &CGameData::invadeFightStamina},
    {"invade_defense_stamina", &CGameData::invadeDefenseStamina},
    {"open_pvp_lv", &CGameData::openPvpLv},
    {"open_invade_lv", &CGameData::openInvadeLv},
    {"open_task_lv", &CGameData::openTaskLv},
    {"open_charactor_lv", &CGameData::openCharactorLv},
    {"max_card_lv", &CGameData::maxCardLv},
    {"max_user_lv", &CGameData::maxUserLv},
    {"stamina_recover_gap_min", &CGameData::staminaRecoverGapMin},
    {"buy_stamina_return_stamina", &CGameData::buyStaminaReturnStamina},
    {"city_num", &CGameData::cityNum},
    {"pvp_bot_wait_seconds", &CGameData::pvpBotWaitSeconds},
    {"open_timingbox_diamond_coe", &CGameData::openTimingboxDiamondCoe},
    {"unlock_ladder_box_diamond", &CGameData::unlockLadderBoxDiamond},
    {"unlock_exladderbox_need_grade", &CGameData::unlockExladderboxNeedGrade},
    {"refresh_challenge_floor_diamond", &CGameData::refreshChallengeFloorDiamond},
    {"unlock_challenge_floor_diamond", &CGameData::unlockChallengeFloorDiamond},
    {"unlock_challenge_floor_coin", &CGameData::unlockChallengeFloorCoin},
    {"refresh_challenge_room_diamond", &CGameData::refreshChallengeRoomDiamond},
    {"challenge_award_cnt", &CGameData::challengeAwardCnt},
    {"refresh_challenge_award_cnt_hour", &CGameData::refreshChallengeAwardCntHour},
    {"guide_mod", &CGameData::guideMod},
};

}  // namespace

void RequestData::parse_commonData(const std::string& text) {
    JsonDocument table("common json", text);
    Json json = table.root();
    if (!json.isObject()) return;
    CGameData* game = CGameData::getInstance();
    game->openCityCostCoin = json["open_city_cost_coin"].places<int>();
    game->cityReputation = json["city_reputation"].places<int>();
    game->getTeamLv = json["get_team_lv"].places<int>();
    game->favourWins = json["favor_wins"].places<int>();
    game->buyStaminaCostDiamond = json["buy_stamina_cost_diamond"].places<int>();
    for (const CommonValue& value : commonValues) json.get(value.name, game->*value.member);
    json.get("pvp_cityjeton_drop_rate", game->pvpCityjetonDropRate);  // a fraction, unlike the others
}

// --- The upgrades of cards

namespace {

constexpr int cardQualities = 5;

// Returns one price for each upgrade, up to the highest level. That level is in the common table, which must
// be read first.
std::vector<int> pricesByLevel(Json list) {
    const int highestLevel = std::max(1, CGameData::getInstance()->maxCardLv);
    const auto upgrades = static_cast<size_t>(highestLevel - 1);
    auto prices = list.places<int>();
    if (prices.size() > upgrades) prices.resize(upgrades);
    return prices;
}

std::vector<int> valuesByQuality(Json json) {
    std::vector<int> values;
    for (int quality = 0; quality < cardQualities; ++quality)
        values.push_back(json[std::to_string(quality)].number());
    return values;
}

}  // namespace

void RequestData::parse_cardupData(const std::string& text) {
    JsonDocument table("cardup json", text);
    Json json = table.root();
    if (!json.isObject()) return;
    CGameData* game = CGameData::getInstance();
    game->cardUpCosts.clear();
    // The ids count from 1 without gaps. Cards refer to them with `lvup_consume_id`.
    const Json costs = json["lvup_consume"];
    for (int id = 1; id <= costs.size(); ++id) {
        const Json cost = costs[std::to_string(id)];
        game->cardUpCosts.push_back({pricesByLevel(cost["heroSoul"]), pricesByLevel(cost["cardnum"])});
    }
    game->dismissProductHeroSoul = valuesByQuality(json["dismiss_product_heroSoul"]);
    game->summonCoe = valuesByQuality(json["summon_coe"]);
}

// --- The shop of the city war

void RequestData::parse_cityWarShopData(const std::string& text) {
    JsonDocument table("invadeshopJson json", text);
    if (!table.root().isObject()) return;
    CGameData* game = CGameData::getInstance();
    game->invadeShopGoods.clear();
    for (auto [id, goods] : table.root().members()) {
        game->invadeShopGoods.push_back({goods["cost_invade_jeton"].number(), std::string(id),
                                         game->GetAwardJsonToItemMap(goods["award"])});
    }
    std::ranges::stable_sort(game->invadeShopGoods, {},
                             [](const InvadeShopConfig& goods) { return leadingNumber(goods.id); });
}
