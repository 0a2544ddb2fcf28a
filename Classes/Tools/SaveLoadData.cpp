#include "Tools/SaveLoadData.h"

#include <vector>

#include "CoreFight/Skill.h"
#include "CoreFight/SkillManage.h"
#include "Parse/CGameData.h"
#include "Parse/ConfigTables.h"
#include "engine/io/KeyValueStore.h"

namespace {

KeyValueStore& store() {
    return *KeyValueStore::getInstance();
}

void put(const std::string& key, int value) {
    store().setInt(key, value);
}
void put(const std::string& key, const std::string& value) {
    store().setString(key, value);
}
void take(const std::string& key, int& value) {
    value = store().getInt(key);
}
void take(const std::string& key, std::string& value) {
    value = store().getString(key);
}

template <class T>
void putList(const std::string& key, const std::vector<T>& list) {
    put(key + "_Size", static_cast<int>(list.size()));
    for (size_t i = 0; i < list.size(); ++i) put(key + "_" + std::to_string(i), list[i]);
}

template <class T>
void takeList(const std::string& key, std::vector<T>& list) {
    int size = store().getInt(key + "_Size");
    list.clear();
    for (int i = 0; i < size; ++i) take(key + "_" + std::to_string(i), list.emplace_back());
}

// Every slot under "skill1_", "skill2_" and so on.
template <class Do>
void forEachSlot(Do&& act) {
    int number = 0;
    for (Skill* skill : SkillManage::getInstance()->skillArray)
        act("skill" + std::to_string(++number) + "_", *skill);
}

}  // namespace

SaveLoadData* SaveLoadData::getInstance() {
    static SaveLoadData instance;
    return &instance;
}

void SaveLoadData::saveUIDData(const std::string& uid) {
    put("uuid", uid);
}

std::string SaveLoadData::GetUIDData() {
    return store().getString("uuid");
}

int SaveLoadData::loadConfigVersion() {
    take("last_update_time", CGameData::last_update_time);
    return CGameData::last_update_time;
}

// The version goes last: whoever is stopped before that asks for the same tables again.
void SaveLoadData::UpdateConfigJson() {
    for (const NamedTable& one : configTables()) {
        if (one.table->empty()) {
            *one.table = store().getString(one.cacheKey);
        } else {
            put(one.cacheKey, one.table->str());
        }
    }
    put("last_update_time", CGameData::last_update_time);
}

void SaveLoadData::saveSkillData() {
    forEachSlot([](const std::string& slot, const Skill& skill) {
        put(slot + "id", skill.id);
        put(slot + "type", skill.type);
        put(slot + "dothing", skill.dothing);
        put(slot + "logicStage", skill.logicStage);
        putList(slot + "selectParameter", skill.selectParameter);
        putList(slot + "LogicP", skill.LogicP);
        putList(slot + "NumP1", skill.NumP1);
        putList(slot + "NumP2", skill.NumP2);
    });
}

void SaveLoadData::loadSkillData() {
    forEachSlot([](const std::string& slot, Skill& skill) {
        take(slot + "id", skill.id);
        take(slot + "type", skill.type);
        take(slot + "dothing", skill.dothing);
        take(slot + "logicStage", skill.logicStage);
        takeList(slot + "selectParameter", skill.selectParameter);
        takeList(slot + "LogicP", skill.LogicP);
        takeList(slot + "NumP1", skill.NumP1);
        takeList(slot + "NumP2", skill.NumP2);
    });
}
