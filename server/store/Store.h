#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "store/Database.h"
#include "store/Json.h"
#include "store/Player.h"

// The stored data of the game: players, replies, paid orders and chat lines, in the file "players.db".
//
// Each request and all its changes are one `Transaction`. If the server is killed, the file contains either
// all of them or none. A player is stored as a JSON document, with a few columns for searching and ranking
// and a checksum that reveals corrupt documents.
class Store {
public:
    explicit Store(const std::filesystem::path& folder);

    using WriteError = Database::WriteError;
    struct Transaction : Database::Transaction {
        explicit Transaction(Store& store) : Database::Transaction(store.database) {}
    };

    // --- Players

    bool hasPlayers();
    // Stores a new player and sets the player's ids. `account` is the name at the login service, or "" for
    // guests. Guests may keep the `uid` that they got from another server.
    void create(Player& player, const std::string& account, const std::string& uid = "");
    // Returns nothing if the player is unknown or the record is corrupt. Logs a corrupt record.
    std::optional<Player> player(const std::string& uid);
    std::string uidOfAccount(const std::string& account);  // "" if there is none
    bool isKnown(const std::string& uid);
    bool isGuest(const std::string& uid);
    static bool isUid(const std::string& text);
    bool isNameTaken(const std::string& name);
    // Returns false and writes nothing if the player has not changed.
    bool save(const Player& player);
    // Deletes up to 500 guests who were last seen before this day and never started to play.
    void forgetGuests(int day);

    // --- Rankings and opponents (Rankings.cpp)

    // True if any player except this one has reached the level.
    bool hasOtherPlayerFrom(int level, const Player& player);
    // Returns the best players of the ladder.
    struct Rank {
        std::string name;
        int lv = 0, grade = 0, stars = 0, points = 0;
    };
    std::vector<Rank> ladderTops(int count);
    int ladderRank(int points);
    // Returns the next higher points on the ladder, or nothing if no player has more.
    std::optional<int> ladderPointsAbove(int points);
    // Returns the players who have at least one star or are above the lowest grade.
    std::vector<std::string> climbers(int lowestGrade);
    // Returns the rank of a player with this many cups in the city war. Players who have never fought do not
    // count.
    int warRank(int cup);
    // Returns the uids and war ranks of all players who get a reward or lose rank at the end of the week, in
    // the order in which they joined.
    std::vector<std::pair<std::string, int>> warRanks();
    // Returns players who can be attacked: they have chosen defenders or fought this week, and have no
    // shield. The most similar players come first, compared by cups and then by level.
    struct WarOpponent {
        std::string uid;
        int lv = 0;
    };
    std::vector<WarOpponent> warOpponents(const Player& player, Seconds now);

    // --- Everything else

    // The replies to a player's last requests. If a request is repeated, it gets the same reply. `request` is
    // its path and signature.
    std::optional<std::string> reply(const std::string& uid, const std::string& request);
    void saveReply(const std::string& uid, const std::string& request, const std::string& reply);

    // Returns false if the order has been stored before.
    bool addOrder(const std::string& order, const std::string& uid, Seconds now);

    struct ChatLine {
        std::string uid;
        Json line;
    };
    void addChatLine(const ChatLine& line);
    // Returns the newest lines, oldest first.
    std::vector<ChatLine> chatLines(int count);

    // A value that the whole server shares, such as the time at which the current week ends. 0 if it is
    // unknown.
    std::int64_t value(const std::string& name);
    void setValue(const std::string& name, std::int64_t value);

    void clear();

private:
    void fillNewColumns();

    Database database;
};
