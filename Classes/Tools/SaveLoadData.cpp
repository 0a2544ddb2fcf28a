// Saves three kinds of data for the next start of the game: a guest's uid, the server's configuration tables,
// and the skill slots that developers use for tests.
#include "Tools/SaveLoadData.h"

#include <algorithm>
#include <vector>

#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"
#include "Parse/ConfigTables.h"
#include "Tools/GuestKey.h"
#include "engine/io/KeyValueStore.h"

namespace {

KeyValueStore& store() {
    return *KeyValueStore::getInstance();
}

}  // namespace

SaveLoadData* SaveLoadData::getInstance() {
    static SaveLoadData instance;
    return &instance;
}

// --- The uid
//
// A guest who loses their uid loses their account, so the uid is stored in a file of its own (`GuestKey`). If
// that file is damaged, the copy in the key-value store is used.
void SaveLoadData::saveUIDData(const std::string& uid) {
    if (GuestKey::read() != uid) GuestKey::keep(uid);
    if (store().getString("uuid") != uid) store().setString("uuid", uid);
}

std::string SaveLoadData::GetUIDData() {
    const std::string uid = GuestKey::read();
    return uid.empty() ? store().getString("uuid") : uid;
}

// Checks, before an account is created, whether its uid can be saved. Writing an empty uid reserves the
// space.
bool SaveLoadData::reserveUID() {
    const bool isSaved = !GetUIDData().empty();
    return isSaved || GuestKey::keep("");
}

// --- The configuration tables

// Loads the version of the saved tables into `last_update_time`, and returns it. If a table is missing, the
// version is 0, so that the server sends all of them.
int SaveLoadData::loadConfigVersion() {
    const bool isWhole = std::ranges::none_of(
        configTables(), [](const NamedTable& one) { return store().getString(one.cacheKey).empty(); });
    CGameData::last_update_time = isWhole ? store().getInt("last_update_time") : 0;
    return CGameData::last_update_time;
}

// Saves the tables that are in memory, and loads the others from the store.
//
// The version is saved last, and only if all tables have been saved. If the game is closed before that or the
// disk is full, the next login requests the same tables again.
void SaveLoadData::UpdateConfigJson() {
    bool areSaved = true;
    for (const NamedTable& one : configTables()) {
        const bool isInMemory = !one.table->empty();
        if (isInMemory) {
            areSaved &= store().setString(one.cacheKey, one.table->str());
        } else {
            *one.table = store().getString(one.cacheKey);
        }
    }
    if (areSaved) store().setInt("last_update_time", CGameData::last_update_time);
}

// --- The skill slots

namespace {

// Every value has its own key in the store.
void put(const std::string& key, int value) {
    store().setInt(key, value);
}
void put(const std::string& key, const std::string& value) {
    store().setString(key, value);
}
void read(const std::string& key, int& value) {
    value = store().getInt(key);
}
void read(const std::string& key, std::string& value) {
    value = store().getString(key);
}

template <class T>
void put(const std::string& key, const std::vector<T>& list) {
    put(key + "_Size", static_cast<int>(list.size()));
    for (size_t i = 0; i < list.size(); ++i) put(key + "_" + std::to_string(i), list[i]);
}

template <class T>
void read(const std::string& key, std::vector<T>& list) {
    int size = store().getInt(key + "_Size");
    list.clear();
    for (int i = 0; i < size; ++i) read(key + "_" + std::to_string(i), list.emplace_back());
}

// Calls `act` with every value of every skill slot and its key: "skill1_id", "skill1_type" and so on.
template <class Do>
void forEachSkillValue(Do&& act) {
    int number = 0;
    for (Skill* skill : SkillManage::getInstance()->skillArray) {
        ++number;
        const std::string slot = "skill" + std::to_string(number) + "_";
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

void SaveLoadData::saveSkillData() {
    forEachSkillValue([](const std::string& key, const auto& value) { put(key, value); });
}

// If nothing has been saved, all values become 0 or "".
void SaveLoadData::loadSkillData() {
    forEachSkillValue([](const std::string& key, auto& value) { read(key, value); });
}
