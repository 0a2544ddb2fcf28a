#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "store/Json.h"
#include "store/Player.h"

// The facts about a card that the rules need.
struct CardInfo {
    std::string id;
    int quality = 0;           // 0 to 4 for cards that players can own, more for enemies and guests
    int camp = 0;              // the number of its city
    std::string upgradeCosts;  // its row in the table of upgrade costs; several cards may share a row
    std::string name;
    std::vector<std::string> skills;  // the first is always available, favour unlocks the others

    bool canBeOwned() const { return quality <= 4; }
};

// The configuration tables of the game. The client gets them at login. Members whose name starts with "_" and
// the table "server" are not sent to the client.
//
// `tools/pack` builds the tables and checks that they are complete, so rules can read prices and rewards
// without checking them again.
class Tables {
public:
    // Throws std::runtime_error if an essential table is missing, or if the folder contains the sources of
    // the tables.
    explicit Tables(const std::filesystem::path& folder);

    const Json& operator[](const std::string& table) const;
    const Json& server(const std::string& name) const { return (*this)["server"][name]; }
    int common(const std::string& name) const { return (*this)["common_config"][name].integer(); }
    const Json& commonList(const std::string& name) const { return (*this)["common_config"][name]; }

    const CardInfo* card(const std::string& id) const;
    // Returns the ids of all cards that players can own and that pass the test, in the order of the table.
    std::vector<std::string> cards(const std::function<bool(const CardInfo&)>& fits) const;

    // Returns the time of the newest table. The client sends it as `since` at the next login.
    Seconds newest() const { return *times.rbegin(); }
    // Returns the texts of all tables that are newer than `since`. If no table has exactly this time, returns
    // all of them: `since` then comes from another server or from a table that has been replaced.
    Json configs(Seconds since) const;

private:
    struct Table {
        Json content;
        std::string clientText;
        Seconds time = 0;
    };

    void load(const std::filesystem::path& file);
    void requireEssentialTables(const std::filesystem::path& folder) const;
    void readCards();

    std::map<std::string, Table> tables;
    std::vector<CardInfo> allCards;
    std::set<Seconds> times;  // of all tables that clients may get
};
