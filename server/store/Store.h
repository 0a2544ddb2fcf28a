#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <unordered_map>
#include <vector>

#include "store/Json.h"
#include "store/Player.h"

struct sqlite3;
struct sqlite3_stmt;

// Keeps the players, paid orders and chat lines in one SQLite file.
//
// A request and everything that it changes is one `Transaction`: after a killed process the file holds either
// all of it or nothing. Beside each player's document stand a few columns that others are searched and ranked
// by, and a checksum: a damaged document is never taken for a poor player's. Whoever changes one by hand need
// not care for it.
class Store {
public:
    // Throws std::runtime_error when the file cannot be opened.
    explicit Store(const std::filesystem::path& folder);
    ~Store();
    Store(const Store&) = delete;
    Store& operator=(const Store&) = delete;

    // Thrown for want of room, or of the right to write.
    struct Unwritten : std::runtime_error {
        using std::runtime_error::runtime_error;
    };

    // The folder held no players before.
    bool isFresh() const { return isNew; }

    // Undone when it is left without `commit`.
    class Transaction {
    public:
        explicit Transaction(Store& store);
        ~Transaction();
        Transaction(const Transaction&) = delete;
        Transaction& operator=(const Transaction&) = delete;
        void commit();

    private:
        Store& store;
        bool isOpen = true;
    };

    struct Rank {
        std::string name;
        int lv = 0, grade = 0, stars = 0, points = 0;
    };

    // A new player gets his ids here. `account` is the channel's name for him, empty for a guest, who may
    // bring the uid that he had elsewhere.
    void create(Player& player, const std::string& account, const std::string& uid = "");
    // Nothing for an unknown one, nor for one whose record is damaged: the log names him then.
    std::optional<Player> player(const std::string& uid);
    std::string uidOfAccount(const std::string& account);  // "" when there is none
    bool isKnown(const std::string& uid);
    bool isGuest(const std::string& uid);
    static bool isUid(const std::string& text);
    // False when he is stored like this already: nothing is written then.
    bool save(const Player& player);
    // Some of those who were here last before this day and have nothing to lose.
    void forgetGuests(int day);
    void clear();

    // The replies to a player's last requests, for the case that one is sent again. A request is known by its
    // path and signature.
    std::optional<std::string> reply(const std::string& uid, const std::string& request);
    void saveReply(const std::string& uid, const std::string& request, const std::string& reply);

    // Somebody besides this player has come up to this level.
    bool hasOther(const Player& player, int level);
    bool isNameTaken(const std::string& name);
    // The best of the ladder, and where a player with so many points stands among all.
    std::vector<Rank> ladderTops(int count);
    int ladderRank(int points);
    // Points of the next better player; nothing for the first.
    std::optional<int> ladderPointsAbove(int points);
    // Everybody who has risen on the ladder.
    std::vector<std::string> climbers(int lowestGrade);
    // The place in the war. Whoever has never fought keeps nobody down.
    int warRank(int cup);
    // Those whom the end of a week changes, with their places in the war, in the order in which they are
    // stored.
    std::vector<std::pair<std::string, int>> warRanks();
    // Whom a player could attack, each with his level: those who have named defenders or fought this
    // week and have no shield, the nearest in cups first, and among equals the nearest in level.
    std::vector<std::pair<std::string, int>> warOpponents(const Player& player, Seconds now);

    // False when the order was there already.
    bool addOrder(const std::string& order, const std::string& uid, Seconds now);

    struct ChatLine {
        std::string uid;
        Json line;
    };
    void addChatLine(const ChatLine& line);
    // The newest lines, oldest first.
    std::vector<ChatLine> chatLines(int count);

    // A single value that belongs to nobody, such as the end of the running week.
    std::int64_t value(const std::string& name);
    void setValue(const std::string& name, std::int64_t value);

private:
    class Mover;
    class Statement;
    void run(const char* sql);
    void layOut();
    bool has(const char* column);

    sqlite3* file = nullptr;
    bool isNew = false;
    std::unordered_map<const char*, sqlite3_stmt*> statements;  // by their text, a literal
    std::unique_ptr<Mover> mover;
};
