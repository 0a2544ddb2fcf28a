#pragma once

#include <string>

// Saves data for the next start of the game: the last player, and the configuration tables with their
// version. Developers can also save the skill slots.
class SaveLoadData {
public:
    static SaveLoadData* getInstance();

    // The uid is a guest's only key to their account, so it is saved in two places.
    void saveUIDData(const std::string& uid);
    std::string GetUIDData();
    bool reserveUID();  // returns false if there is no space for a uid

    int loadConfigVersion();  // 0 if a table is missing
    // Saves the tables from a login reply, and loads those that the reply did not contain.
    void UpdateConfigJson();

    void saveSkillData();
    void loadSkillData();
};
