#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "store/Json.h"
#include "store/Player.h"

// What the rules need to know of a card.
struct CardInfo {
    std::string id;
    int quality = 0;      // 0 to 4 can be owned, more are enemies and guests
    int camp = 0;         // its city
    std::string upgrade;  // its row of the upgrade costs
    std::string name;
    std::vector<std::string> skills;  // the first is cast, the others are learned

    bool canBeOwned() const { return quality <= 4; }
};

// The tables of the game. The client gets them at login, without the members that begin with "_": those, and
// the whole table "server", are for the server alone.
class Tables {
public:
    // Throws std::runtime_error when the folder lacks a table without which nobody can play, or holds what
    // the tables are made from.
    explicit Tables(const std::filesystem::path& folder);

    const Json& operator[](const std::string& table) const;
    // A member of the table "server".
    const Json& server(const std::string& name) const { return (*this)["server"][name]; }
    int common(const std::string& name) const { return (*this)["common_config"][name].integer(); }
    const Json& commonList(const std::string& name) const { return (*this)["common_config"][name]; }

    const CardInfo* card(const std::string& id) const;
    // Ids of all cards to own that pass the test, in the order of the table.
    std::vector<std::string> cards(const std::function<bool(const CardInfo&)>& fits) const;

    // The time of the newest table, which the client names at his next login as `since`, and the texts of the
    // tables that he lacks.
    Seconds newest() const { return *times.rbegin(); }
    Json configs(Seconds since) const;

private:
    struct Table {
        Json content;
        std::string clientText;
        Seconds time = 0;
    };

    void load(const std::filesystem::path& file);

    std::map<std::string, Table> tables;
    std::vector<CardInfo> allCards;
    std::set<Seconds> times;  // of all tables but "server"
};
