#include "Tools/SaveLoadData.h"

#include <vector>

#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillManage.h"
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
void put(const std::string& key, const std::vector<T>& list) {
    put(key + "_Size", static_cast<int>(list.size()));
    for (size_t i = 0; i < list.size(); ++i) put(key + "_" + std::to_string(i), list[i]);
}

template <class T>
void take(const std::string& key, std::vector<T>& list) {
    int size = store().getInt(key + "_Size");
    list.clear();
    for (int i = 0; i < size; ++i) take(key + "_" + std::to_string(i), list.emplace_back());
}

// Every value of every slot, under "skill1_id", "skill1_type" and so on.
template <class Do>
void forEachSkillValue(Do&& act) {
    int number = 0;
    for (Skill* skill : SkillManage::getInstance()->skillArray) {
        std::string slot = "skill" + std::to_string(++number) + "_";
        act(slot + "id", skill->id);
        act(slot + "type", skill->type);
        act(slot + "dothing", skill->dothing);
        act(slot + "logicStage", skill->logicStage);
        act(slot + "selectParameter", skill->selectParameter);
        act(slot + "LogicP", skill->LogicP);
        act(slot + "NumP1", skill->NumP1);
        act(slot + "NumP2", skill->NumP2);
    }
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
    forEachSkillValue([](const std::string& key, const auto& value) { put(key, value); });
}

void SaveLoadData::loadSkillData() {
    forEachSkillValue([](const std::string& key, auto& value) { take(key, value); });
}
