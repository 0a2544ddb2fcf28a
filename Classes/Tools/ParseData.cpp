#include "Tools/ParseData.h"

#include <algorithm>
#include <climits>

#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Skills/SkillData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "Tools/StringTools.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"

namespace {

// Reads "new_skill_ani" or "new_attack_ani": [names of the steps, their start times, total seconds]. An
// unknown step becomes null, so that the others keep the index of their start time.
void readAnimation(Json json, std::vector<SkillEffectData*>& steps, std::vector<float>& times, float& total) {
    for (Json name : json[0].items())
        steps.push_back(CGameData::getInstance()->getTargetSkillEffectData(name.text()));
    times = json[1].places<float>();
    if (times.size() > steps.size()) times.resize(steps.size());
    json[2].to(total);
}

CardBase* readCard(Json json) {
    auto* card = new CardBase;
    json.get("id", card->id);
    json.get("name", card->name);
    json.get("quality", card->quality);
    json.get("myth", card->myth);
    json.get("camp", card->camp);
    json.get("race", card->race);
    json.get("attack_type", card->attack_type);
    json.get("attack_ani", card->attack_ani);
    json.get("description", card->description);
    json.get("type", card->type);
    if (json["new_skill_ani"].isArray()) {
        readAnimation(json["new_skill_ani"], card->skillEffectArray, card->skillEffectTimes,
                      card->skillAniTime);
    }
    if (json["new_attack_ani"].isArray()) {
        readAnimation(json["new_attack_ani"], card->attackEffectArray, card->attackEffectTimes,
                      card->attackAniTime);
    }
    json.get("f_maxmp", card->f_maxmp);
    json.get("picture", card->picture);
    json.get("lv", card->lv);
    json.get("favor", card->favor);
    json.get("poison_defense", card->poison_defense);
    json.get("burn_defense", card->burn_defense);
    json.get("frozen_defense", card->frozen_defense);
    json.get("silence_defense", card->silence_defense);
    json.get("wrap_defense", card->wrap_defense);
    json.get("stun_defense", card->stun_defense);
    // These lists are read by level or favour, so an invalid element must not shift the others.
    card->attack = json["attack"].places<int>();
    card->defense = json["defense"].places<int>();
    card->hp = json["hp"].places<int>();
    card->maxmp = json["maxmp"].places<int>();
    card->skill = json["skill"].places<std::string>();
    json.get("words_1", card->words_1);
    json.get("words_2", card->words_2);
    json.get("dead_sound", card->dead_sound);
    json.get("change_id", card->change_id);
    json.get("join_voice", card->join_voice);
    json.get("lvup_consume_id", card->lvup_consume_id);
    json["smpicture_vector"][0].to(card->smpicture_vector.x);
    json["smpicture_vector"][1].to(card->smpicture_vector.y);
    return card;
}

// The columns of a skill's row. A row may be shorter.
enum SkillColumn {
    FirstTargetRule = 0,
    Type = 10,
    Pick = 11,
    Logic = 12,
    FirstLogicValue = 13,
    FirstAmount = 17,
    SharesTargets = 19,
};

SkillCoreData* readSkillRow(Json json) {
    auto* row = new SkillCoreData;
    const int size = json.size();
    for (int i = FirstTargetRule; i < std::min<int>(size, Type); ++i)
        row->selectParameter.push_back(json[i].number());
    json[Type].to(row->type);
    json[Pick].to(row->dothing);
    json[Logic].to(row->logicStage);
    for (int i = FirstLogicValue; i < std::min<int>(size, FirstAmount); ++i)
        row->LogicP.push_back(json[i].number());
    for (int i = FirstAmount; i < std::min<int>(size, SharesTargets); ++i)
        row->NumP1.push_back(json[i].text());
    row->isShareTarget = json[SharesTargets].number() != 0;
    return row;
}

}  // namespace

ParseData* ParseData::getInstance() {
    static ParseData instance;
    return &instance;
}

// --- Requests

void ParseData::createOther(rapidjson::Document& document,
                            rapidjson::MemoryPoolAllocator<rapidjson::CrtAllocator>& allocator) {
    CGameData* data = CGameData::getInstance();
    document.AddMember("uid", rapidjson::Value(data->myMaster->uid.c_str(), allocator), allocator);
    const long now = std::min<long>(data->getTimeStampStr(), INT_MAX);
    lastTimestamp = std::max(lastTimestamp + 1, now);  // different for every request
    document.AddMember("timestamp", static_cast<int>(lastTimestamp), allocator);
}

std::string ParseData::forLog(std::string text) {
    StringTools::__replace(text, CGameData::getInstance()->myMaster->uid, "...");
    return text;
}

std::string ParseData::changeJsonSTR(rapidjson::Document& document) {
    std::string text = toJsonText(document);
    log("sendData________________%s", forLog(text).c_str());
    return text;
}

void ParseData::createJson(const std::string& key, const std::string& value) {
    rapidjson::Value text(rapidjson::StringRef(value.data(), value.size()));
    writeRequest(key, text);
}

void ParseData::createJson(const std::string& key, int value) {
    rapidjson::Value number(value);
    writeRequest(key, number);
}

void ParseData::writeRequest(const std::string& key, rapidjson::Value& value) {
    rapidjson::Document document(rapidjson::kObjectType);
    createOther(document, document.GetAllocator());
    document.AddMember(rapidjson::StringRef(key.data(), key.size()), value, document.GetAllocator());
    requestText = toJsonText(document);
}

std::string ParseData::getJson(const char* name) {
    return Files::read(name);
}

// --- The card table

void ParseData::parseCardData(const std::string& text) {
    JsonDocument document("card", text);
    parseCardData(document.root());
}

void ParseData::parseCardData(Json table) {
    if (!table.isArray()) return;
    std::vector<CardBase*> cards;
    for (Json row : table.items()) {
        if (row.isObject()) cards.push_back(readCard(row));
    }
    cards.swap(CGameData::getInstance()->allCardBase);
    for (CardBase* old : cards) delete old;  // cards in play have copied their definition
}

// Returns a new object, which the caller owns.
CardBase* ParseData::getTarget(const std::string& id) {
    for (Json row : CGameData::getInstance()->cardConfig.json().items()) {
        if (!id.empty() && row["id"].text() == id) return readCard(row);
    }
    return nullptr;
}

// --- The skill table

// Returns a new object, which the caller owns.
SkillData* ParseData::getSkillData(const std::string& key) {
    if (key.empty()) {
        log("getSkillData id isNull!");
        return nullptr;
    }
    Json json = CGameData::getInstance()->skillConfig.json()[key];
    if (!json.isObject()) return nullptr;
    auto* skill = new SkillData;
    json.get("description", skill->description);
    for (Json row : json["parms"].items()) {
        if (row.isArray()) skill->rows.push_back(readSkillRow(row));
    }
    return skill;
}
