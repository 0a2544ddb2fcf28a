// Look-ups in the tables that the server has sent. Lists are also kept in members of the game state, such as
// `talkDialogues`, for apps that use the game as a library.
//
// The test battle has no server. It brings its own cards, skills and texts, but no table of the player's
// levels.
#include <algorithm>

#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "engine/base/Random.h"

// --- Stories

RefVector<TalkDialogue> CGameData::readTalk(Json rows) {
    talkDialogues.clear();
    for (Json row : rows.items()) {
        if (!row.isArray()) continue;
        const RefPtr<TalkDialogue> line = owned(new TalkDialogue);
        row[0].to(line->side);
        row[1].to(line->cardId);
        row[2].to(line->text);
        talkDialogues.pushBack(line);
    }
    return talkDialogues;
}

RefVector<TalkDialogue> CGameData::getTalkStringFromData(const std::string& cityId, int stage, bool before) {
    return readTalk(conversationConfig.json()[cityId][std::to_string(stage)][before ? "before" : "after"]);
}

RefVector<TalkDialogue> CGameData::getTZTalkStringFromData(const std::string& city, const std::string& floor,
                                                           const std::string& room, int which) {
    const char* part = which == 0 ? "before" : which == 1 ? "in" : "after";
    return readTalk(challationConfig.json()[city][floor][room][part]);
}

// --- Conquest

// If the table is invalid, the log contains `asking`, the name of the calling function.
Json CGameData::conquerStage(const std::string& cityId, int stage, const char* asking) {
    return conquerConfig.json(__FILE__, asking)[cityId][std::to_string(stage)];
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
    return conquerStage(cityId, stage)["ai_level"].number(3);
}

int CGameData::getCurrentConquerStamina(const std::string& cityId, int stage) {
    return conquerStage(cityId, stage)["stamina"].number();
}

// City "0" also contains the eight scripted battles, which do not count.
int CGameData::getCurrentCityConquerNUm(const std::string& cityId) {
    return conquerConfig.json()[cityId].size() - (cityId == "0" ? 8 : 0);
}

std::vector<int> CGameData::getCurrentConquerBoxAward(const std::string& cityId) {
    boxAwardStages.clear();
    for (auto [number, stage] : conquerConfig.json()[cityId].members()) {
        if (stage.has("box_award")) boxAwardStages.push_back(leadingNumber(std::string(number)));
    }
    return boxAwardStages;
}

// Compares numbers, as `getCurrentConquerBoxAward` does, so "05" is stage 5, too.
std::vector<itemMap> CGameData::getCurrentConquerBoxAwardList(const std::string& cityId, int stage) {
    for (auto [number, found] : conquerConfig.json()[cityId].members()) {
        if (leadingNumber(std::string(number)) == stage) return GetAwardJsonToItemMap(found["box_award"]);
    }
    return GetAwardJsonToItemMap({});
}

// --- Texts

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

std::string CGameData::getSkillTextFromConfig(const std::string& skillId) {
    return isTestFight ? "" : skillConfig.json()[skillId]["description"].text();
}

// --- Shops and levels

std::vector<ReputationShopConfig> CGameData::GetReputationShopItemMap(const std::string& cityId) {
    reputationShopGoods.clear();
    for (auto [key, goods] : reputationshopConfig.json()[cityId].members()) {
        ReputationShopConfig& entry = reputationShopGoods.emplace_back();
        entry.key = key;
        goods.get("cost_city_jeton", entry.price);
        entry.award = GetAwardJsonToItemMap(goods["award"]);
    }
    std::stable_sort(reputationShopGoods.begin(), reputationShopGoods.end(),
                     [](auto& a, auto& b) { return leadingNumber(a.key) < leadingNumber(b.key); });
    return reputationShopGoods;
}

int CGameData::getCurrentUserMaxExp(int level) {
    const long nextLevel = level + 1L;  // `level` is from the server, so it may be the largest `int`
    return isTestFight ? 0 : userlvConfig.json()[std::to_string(nextLevel)]["exp"].number();
}

int CGameData::getCurrentUserMaxNum(int level, const std::string& name) {
    return isTestFight ? 0 : userlvConfig.json()[std::to_string(level)][name].number();
}
