// Look-ups in the tables that the server has sent. Functions that return a list also store it in the game
// state, for example in `talkDialogues`, for apps that use the game as a library.
//
// During the built-in test battle (`isTestFight`), which needs no server, there is no table of the player's
// levels.
#include <algorithm>

#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "engine/base/Random.h"

namespace {

// Returns the row of one of the player's levels. The level can be any number, because it comes from the
// server.
Json levelRow(const CGameData& game, int64_t level) {
    return game.isTestFight ? Json() : game.userlvConfig.json()[std::to_string(level)];
}

}  // namespace

// --- Stories

RefVector<TalkDialogue> CGameData::readTalk(Json rows) {
    RefVector<TalkDialogue> lines;
    for (Json row : rows.items()) {
        if (!row.isArray()) continue;
        const RefPtr<TalkDialogue> line = owned(new TalkDialogue);
        row[0].to(line->side);
        row[1].to(line->cardId);
        row[2].to(line->text);
        lines.pushBack(line);
    }
    talkDialogues = lines;
    return lines;
}

RefVector<TalkDialogue> CGameData::getTalkStringFromData(const std::string& cityId, int stage, bool before) {
    return readTalk(conversationConfig.json()[cityId][std::to_string(stage)][before ? "before" : "after"]);
}

RefVector<TalkDialogue> CGameData::getTZTalkStringFromData(const std::string& city, const std::string& floor,
                                                           const std::string& room, int which) {
    enum { BeforeFight, DuringFight };  // all other values mean "after the fight"
    const char* moment = "after";
    if (which == BeforeFight) moment = "before";
    if (which == DuringFight) moment = "in";
    return readTalk(challationConfig.json()[city][floor][room][moment]);
}

// --- Conquest

// The compiler sets `caller` to the name of the calling function, which is logged if the table is invalid.
Json CGameData::conquerStage(const std::string& cityId, int stage, const char* caller) {
    return conquerConfig.json(__FILE__, caller)[cityId][std::to_string(stage)];
}

std::string CGameData::getConquerTeachTip(const std::string& cityId, int stage) {
    return conquerStage(cityId, stage)["newbietip"].text();
}

std::string CGameData::getConquerMission(const std::string& cityId, int stage) {
    return conquerStage(cityId, stage)["mission_msg"].text();
}

std::string CGameData::getConquerEneryPic(const std::string& cityId, int stage) {
    return conquerStage(cityId, stage)["enemy_picture"].text();
}

std::string CGameData::getCurrentConquerName(const std::string& cityId, int stage) {
    return conquerStage(cityId, stage)["name"].text();
}

int CGameData::getCurrentConquerAILevel(const std::string& cityId, int stage) {
    return conquerStage(cityId, stage)["ai_level"].number(AiType::LovesAttackGems);
}

int CGameData::getCurrentConquerStamina(const std::string& cityId, int stage) {
    return conquerStage(cityId, stage)["stamina"].number();
}

// Returns the number of stages in a city. In the table, city "0" also contains the scripted battles of the
// tutorial, which are not counted.
int CGameData::getCurrentCityConquerNUm(const std::string& cityId) {
    const int scriptedBattles = cityId == "0" ? GuiderId::FightEight + 1 : 0;
    return std::max(0, conquerConfig.json()[cityId].size() - scriptedBattles);
}

// Returns the stages that have a box with an award.
std::vector<int> CGameData::getCurrentConquerBoxAward(const std::string& cityId) {
    std::vector<int> stages;
    for (auto [number, stage] : conquerConfig.json()[cityId].members()) {
        if (stage.has("box_award")) stages.push_back(leadingNumber(std::string(number)));
    }
    boxAwardStages = stages;
    return stages;
}

// Compares the stages as numbers, like `getCurrentConquerBoxAward`, so "05" is stage 5, too.
std::vector<itemMap> CGameData::getCurrentConquerBoxAwardList(const std::string& cityId, int stage) {
    Json award;
    for (auto [number, found] : conquerConfig.json()[cityId].members()) {
        if (leadingNumber(std::string(number)) != stage) continue;
        award = found["box_award"];
        break;
    }
    return GetAwardJsonToItemMap(award);
}

// --- Texts

// An entry of the table is a text, a list of texts, or an object with several lists. `sub` selects one of
// these lists.
std::string CGameData::getLanguageFromConfig(const std::string& key, int index, const std::string& sub) {
    Json entry = languageConfig.json()[key];
    if (entry.isText()) return entry.text();
    if (entry.isArray()) return entry[index].text();
    return sub.empty() ? "" : entry[sub][index].text();
}

std::string CGameData::getLanguageFromConfigRandom(const std::string& key) {
    Json entry = languageConfig.json()[key];
    if (!entry.isArray() || entry.size() == 0) return "";
    return entry[static_cast<int>(Random::arc4random() % static_cast<uint32_t>(entry.size()))].text();
}

std::string CGameData::getItemFromConfig(const std::string& itemId, bool desc) {
    return itemConfig.json()[itemId][desc ? "desc" : "name"].text();
}

// Returns the description of a skill, or "" in the test battle.
std::string CGameData::getSkillTextFromConfig(const std::string& skillId) {
    return isTestFight ? "" : skillConfig.json()[skillId]["description"].text();
}

// --- The shop for city tokens

std::vector<ReputationShopConfig> CGameData::GetReputationShopItemMap(const std::string& cityId) {
    std::vector<ReputationShopConfig> shop;
    for (auto [key, goods] : reputationshopConfig.json()[cityId].members()) {
        ReputationShopConfig& entry = shop.emplace_back();
        entry.key = key;
        goods.get("cost_city_jeton", entry.price);
        entry.award = GetAwardJsonToItemMap(goods["award"]);
    }
    std::ranges::stable_sort(shop, {},
                             [](const ReputationShopConfig& goods) { return leadingNumber(goods.key); });
    reputationShopGoods = shop;
    return shop;
}

// --- The player's levels

// Returns the experience that the player needs to get from this level to the next one.
int CGameData::getCurrentUserMaxExp(int level) {
    const int64_t nextLevel = int64_t{level} + 1;  // an invalid `level` may be the largest `int`
    return levelRow(*this, nextLevel)["exp"].number();
}

// Returns a maximum that depends on the player's level, for example the maximum "stamina".
int CGameData::getCurrentUserMaxNum(int level, const std::string& name) {
    return levelRow(*this, level)[name].number();
}
