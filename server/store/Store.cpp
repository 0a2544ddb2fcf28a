// The stored players, their last replies, and a few smaller tables. Rankings.cpp contains the functions of
// the store for the ladder and the city war, and Schema.cpp explains the columns.
#include "store/Store.h"

#include <openssl/rand.h>
#include <zlib.h>

#include <stdexcept>

#include "store/Log.h"
#include "store/Schema.h"

using Statement = Database::Statement;

namespace {

// How many replies are stored for each player. A client on a slow connection may repeat a request after it
// has already sent several others.
constexpr int keptReplies = 16;
constexpr int keptChatLines = 200;

constexpr std::string_view uidLetters = "abcdefghijklmnopqrstuvwxyz012345";
constexpr std::size_t uidLength = 16;

std::string randomUid() {
    unsigned char bytes[uidLength];
    if (RAND_bytes(bytes, sizeof bytes) != 1) throw std::runtime_error("Cannot create random numbers.");
    std::string uid;
    for (const unsigned char byte : bytes) uid += uidLetters[byte % uidLetters.size()];
    return uid;
}

std::int64_t checksumOf(const std::string& text) {
    return static_cast<std::int64_t>(crc32_z(0, reinterpret_cast<const Bytef*>(text.data()), text.size()));
}

std::string publicIdOf(std::int64_t number) {
    return "L" + std::to_string(number);
}

// True if the player gets a reward or loses rank at the end of the week.
bool changesAtWeekEnd(const Player& player) {
    static const Player fresh;
    return player.ladder.duels > 0 || player.war.fights > 0 || player.ladder.grade != fresh.ladder.grade ||
           player.war.cup != fresh.war.cup;
}

bool hasNeverPlayed(const Player& player) {
    return player.name.empty() && player.exp == 0 && player.battle.type.empty() && player.counts.empty() &&
           player.boughtEver.empty();
}

}  // namespace

Store::Store(const std::filesystem::path& folder) : database(folder / "players.db") {
    Transaction transaction(*this);
    if (updateSchema(database) == DatabaseFormat::first) fillNewColumns();
    transaction.commit();
}

// Fills the new columns by saving all players. `save` skips none of them, because the old format had no
// checksums.
void Store::fillNewColumns() {
    std::vector<std::string> uids;
    for (Statement row(database, "SELECT uid FROM players"); row.step();) uids.push_back(row.text(0));
    for (const std::string& uid : uids) {
        if (const auto known = player(uid)) save(*known);
    }
}

// --- Players

bool Store::hasPlayers() {
    return Statement(database, "SELECT 1 FROM players").step();
}

// The callers use a transaction, so the database never contains a player without a document.
void Store::create(Player& player, const std::string& account, const std::string& uid) {
    player.uid = uid.empty() ? randomUid() : uid;
    Statement(database, "INSERT INTO players (uid, account) VALUES (?, ?)")
        .with(player.uid)
        .with(account)
        .step();
    player.publicId = publicIdOf(database.lastId());
    save(player);
}

std::optional<Player> Store::player(const std::string& uid) {
    Statement found(database, "SELECT state, sum, number, name FROM players WHERE uid = ?");
    if (uid.empty() || !found.with(uid).step()) return std::nullopt;
    const std::string state = found.text(0), name = found.text(3);
    const std::int64_t checksum = found.number(1), number = found.number(2);
    const bool hasChecksum = checksum != 0;  // missing in the first format and in hand-edited records
    if (!hasChecksum || checksum == checksumOf(state)) {
        Player player = toPlayer(Json::parse(state));
        if (player.uid == uid) return player;  // a document that cannot be read has no uid
    }
    writeLog("The record of player " + publicIdOf(number) + ", \"" + name + "\", is corrupt.");
    return std::nullopt;
}

std::string Store::uidOfAccount(const std::string& account) {
    Statement found(database, "SELECT uid FROM players WHERE account = ?");
    return !account.empty() && found.with(account).step() ? found.text(0) : "";
}

bool Store::isKnown(const std::string& uid) {
    return Statement(database, "SELECT 1 FROM players WHERE uid = ?").with(uid).step();
}

bool Store::isUid(const std::string& text) {
    return text.size() == uidLength && text.find_first_not_of(uidLetters) == std::string::npos;
}

bool Store::isNameTaken(const std::string& name) {
    return Statement(database, "SELECT 1 FROM players WHERE name = ?").with(name).step();
}

// Only accounts of a login service contain a line break (see wire/Accounts.cpp). A guest's account should be
// empty, but guests can log in even if it is corrupt.
bool Store::isGuest(const std::string& uid) {
    return Statement(database, "SELECT 1 FROM players WHERE uid = ? AND instr(account, char(10)) = 0")
        .with(uid)
        .step();
}

// Writes the player's document and the columns that repeat its members. If the document has not changed, the
// columns are up to date, too, so nothing is written.
bool Store::save(const Player& player) {
    // These variables have the names of their columns.
    const int points = player.ladder.isRanked() ? player.ladder.points : -1;
    // Players who attack can be attacked, too. If they have not chosen any defenders, their first team
    // defends.
    const bool defends = player.war.watch.cards != Slots{} || player.war.fights > 0;
    const bool moves = changesAtWeekEnd(player);
    const int stray = hasNeverPlayed(player) ? player.today : 0;
    const std::string state = toText(player);
    const std::int64_t sum = checksumOf(state);
    Statement(database,
              "UPDATE players SET name = ?, lv = ?, grade = ?, stars = ?, points = ?, cup = ?, shield = ?, "
              "defends = ?, sum = ?, moves = ?, stray = ?, state = ? "
              "WHERE uid = ? AND (sum != ? OR state != ?)")
        .with(player.name)
        .with(player.lv)
        .with(player.ladder.grade)
        .with(player.ladder.stars)
        .with(points)
        .with(player.war.cup)
        .with(player.war.shield)
        .with(defends)
        .with(sum)
        .with(moves)
        .with(stray)
        .with(state)
        .with(player.uid)
        .with(sum)
        .with(state)
        .step();
    return database.hasChangedARow();
}

// Deletes only some of the guests at a time, so that requests do not have to wait. The service calls this
// several times a second. A trigger also deletes the guests' replies (see Schema.cpp).
void Store::forgetGuests(int day) {
    Statement(database,
              "DELETE FROM players WHERE number IN "
              "(SELECT number FROM players WHERE stray > 0 AND stray < ? AND account = '' LIMIT 500)")
        .with(day)
        .step();
}

// --- Replies, orders, chat lines and shared values

std::optional<std::string> Store::reply(const std::string& uid, const std::string& request) {
    Statement row(database, "SELECT text FROM replies WHERE uid = ? AND request = ?");
    if (!row.with(uid).with(request).step()) return std::nullopt;
    return row.text(0);
}

void Store::saveReply(const std::string& uid, const std::string& request, const std::string& reply) {
    Statement(database, "INSERT INTO replies (uid, request, text) VALUES (?, ?, ?)")
        .with(uid)
        .with(request)
        .with(reply)
        .step();
    Statement(database,
              // The subquery returns the oldest reply if there are too many, and otherwise nothing.
              "DELETE FROM replies WHERE number = "
              "(SELECT min(number) FROM replies WHERE uid = ? HAVING count(*) > ?)")
        .with(uid)
        .with(keptReplies)
        .step();
}

bool Store::addOrder(const std::string& order, const std::string& uid, Seconds now) {
    Statement(database, "INSERT OR IGNORE INTO orders VALUES (?, ?, ?)")
        .with(order)
        .with(uid)
        .with(now)
        .step();
    return database.hasChangedARow();
}

void Store::addChatLine(const ChatLine& line) {
    Statement(database, "INSERT INTO chat (uid, line) VALUES (?, ?)")
        .with(line.uid)
        .with(line.line.write())
        .step();
    Statement(database, "DELETE FROM chat WHERE number <= (SELECT max(number) FROM chat) - ?")
        .with(keptChatLines)
        .step();
}

std::vector<Store::ChatLine> Store::chatLines(int count) {
    Statement row(database,
                  "SELECT uid, line FROM (SELECT * FROM chat ORDER BY number DESC LIMIT ?) ORDER BY number");
    row.with(count);
    std::vector<ChatLine> lines;
    while (row.step()) lines.push_back({row.text(0), Json::parse(row.text(1))});
    return lines;
}

std::int64_t Store::value(const std::string& name) {
    Statement row(database, "SELECT value FROM numbers WHERE name = ?");
    return row.with(name).step() ? row.number(0) : 0;
}

void Store::setValue(const std::string& name, std::int64_t value) {
    Statement(database, "INSERT OR REPLACE INTO numbers VALUES (?, ?)").with(name).with(value).step();
}

void Store::clear() {
    database.run(
        "DELETE FROM players; DELETE FROM replies; DELETE FROM orders; DELETE FROM chat; DELETE FROM "
        "numbers;");
}
