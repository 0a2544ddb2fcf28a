// Reads the card table and the skill table.
#include <algorithm>
#include <utility>
#include <vector>

#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Skills/SkillData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Tools/ParseData.h"
#include "engine/base/Log.h"

// --- The card table

namespace {

// Reads "new_skill_ani" or "new_attack_ani": [names of the steps, their start times, total seconds]. An
// unknown step becomes null, so that the others keep the index of their start time. A missing start time
// counts as 0.
void readAnimation(Json json, std::vector<SkillEffectData*>& steps, std::vector<float>& times, float& total) {
    if (!json.isArray()) return;
    for (Json name : json[0].items())
        steps.push_back(CGameData::getInstance()->getTargetSkillEffectData(name.text()));
    times = json[1].places<float>();
    if (times.size() > steps.size()) times.resize(steps.size());
    json[2].to(total);
}

// Returns a new object, which the caller owns.
CardBase* readCard(Json json) {
    auto* card = new CardBase;
    json.get("id", card->id);
    json.get("name", card->name);
    json.get("description", card->description);
    json.get("words_1", card->words_1);
    json.get("words_2", card->words_2);
    json.get("quality", card->quality);
    json.get("camp", card->camp);
    json.get("race", card->race);
    json.get("type", card->type);
    json.get("myth", card->myth);
    json.get("change_id", card->change_id);
    json.get("lvup_consume_id", card->lvup_consume_id);

    // Pictures, animations and sounds
    json.get("picture", card->picture);
    json["smpicture_vector"][0].to(card->smpicture_vector.x);
    json["smpicture_vector"][1].to(card->smpicture_vector.y);
    json.get("attack_type", card->attack_type);
    json.get("attack_ani", card->attack_ani);
    readAnimation(json["new_attack_ani"], card->attackEffectArray, card->attackEffectTimes,
                  card->attackAniTime);
    readAnimation(json["new_skill_ani"], card->skillEffectArray, card->skillEffectTimes, card->skillAniTime);
    json.get("dead_sound", card->dead_sound);
    json.get("join_voice", card->join_voice);

    // Values in a battle. The lists are indexed by level or favour, so an invalid element must not shift the
    // others.
    json.get("lv", card->lv);
    json.get("favor", card->favor);
    json.get("f_maxmp", card->f_maxmp);
    card->attack = json["attack"].places<int>();
    card->defense = json["defense"].places<int>();
    card->hp = json["hp"].places<int>();
    card->maxmp = json["maxmp"].places<int>();
    card->skill = json["skill"].places<std::string>();
    json.get("poison_defense", card->poison_defense);
    json.get("burn_defense", card->burn_defense);
    json.get("frozen_defense", card->frozen_defense);
    json.get("silence_defense", card->silence_defense);
    json.get("wrap_defense", card->wrap_defense);
    json.get("stun_defense", card->stun_defense);
    return card;
}

}  // namespace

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
    const auto oldCards = std::exchange(CGameData::getInstance()->allCardBase, cards);
    for (CardBase* card : oldCards) delete card;  // cards in play have their own copy of the definition
}

// Reads the definition of one card from the table. Returns a new object, which the caller owns.
CardBase* ParseData::getTarget(const std::string& id) {
    if (id.empty()) return nullptr;
    for (Json row : CGameData::getInstance()->cardConfig.json().items()) {
        if (row["id"].text() == id) return readCard(row);
    }
    return nullptr;
}

// --- The skill table

namespace {

// The columns of a row in the skill table. A name in the plural stands for several columns: this one and all
// columns up to the next name. The last columns of a row may be missing.
enum SkillColumn {
    TargetRules = 0,   // how the targets are chosen
    Type = 10,         // a `RowKind`
    Pick = 11,         // 1 if the player has to pick a target
    Logic = 12,        // what the row does
    LogicValues = 13,  // numbers whose meaning depends on `Logic`
    Amounts = 17,      // strings, because they can be formulas such as "40m"
    SharesTargets = 19,
};

// Returns the columns from `first` to the one before `end`, or fewer if the row is shorter.
template <class T>
std::vector<T> columns(Json row, SkillColumn first, SkillColumn end) {
    std::vector<T> values;
    for (int i = first; i < std::min<int>(row.size(), end); ++i) row[i].to(values.emplace_back());
    return values;
}

SkillCoreData* readSkillRow(Json json) {
    auto* row = new SkillCoreData;
    row->selectParameter = columns<int>(json, TargetRules, Type);
    json[Type].to(row->type);
    json[Pick].to(row->dothing);
    json[Logic].to(row->logicStage);
    row->LogicP = columns<int>(json, LogicValues, Amounts);
    row->NumP1 = columns<std::string>(json, Amounts, SharesTargets);
    row->isShareTarget = json[SharesTargets].number() != 0;
    return row;
}

}  // namespace

// Reads one skill from the table. Returns a new object, which the caller owns.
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
