#pragma once

#include <string>

// What the game state keeps over a restart: the last player, the configuration tables with their version,
// and a snapshot of the skill slots for developers.
class SaveLoadData {
public:
    static SaveLoadData* getInstance();

    // The uid is a guest's only key, so it stands in two places.
    void saveUIDData(const std::string& uid);
    std::string GetUIDData();
    bool canKeepUID();  // and from then on there is room for it

    int loadConfigVersion();  // 0 while a table is missing
    // Stores the tables that a login reply brought and takes those that it left out from the store.
    void UpdateConfigJson();

    void saveSkillData();
    void loadSkillData();
};
