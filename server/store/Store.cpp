#include "store/Store.h"

#include <openssl/rand.h>
#include <zlib.h>

#include <stdexcept>

#include "store/Log.h"

using Statement = Database::Statement;

namespace {

// The columns of `players` repeat members of the JSON document `state`, so that SQL can search and sort by
// them. These columns are different:
// `number`: the public id is "L" followed by this number
// `account`: the name at the login service, empty for guests
// `points`: -1 for players who are not part of the ladder's ranking
// `defends`: whether other players can attack this one in the city war
// `sum`: checksum of `state`, or 0 for none
// `moves`: whether the end of a week changes the player
// `stray`: the last visit of a guest who never started to play, otherwise 0
//
// Some indexes leave out rows that are never searched, such as players without a name. If somebody edits a
// player by hand, the trigger `repaired` removes the checksum, which is no longer valid.
constexpr const char* schema = R"(
CREATE TABLE IF NOT EXISTS players (
    number INTEGER PRIMARY KEY AUTOINCREMENT, uid TEXT UNIQUE NOT NULL, account TEXT NOT NULL DEFAULT '',
    name TEXT NOT NULL DEFAULT '', lv INTEGER NOT NULL DEFAULT 1, grade INTEGER NOT NULL DEFAULT 15,
    stars INTEGER NOT NULL DEFAULT 0, points INTEGER NOT NULL DEFAULT -1, cup INTEGER NOT NULL DEFAULT 0,
    shield INTEGER NOT NULL DEFAULT 0, defends INTEGER NOT NULL DEFAULT 0, sum INTEGER NOT NULL DEFAULT 0,
    moves INTEGER NOT NULL DEFAULT 1, stray INTEGER NOT NULL DEFAULT 0, state TEXT NOT NULL DEFAULT '');
CREATE UNIQUE INDEX IF NOT EXISTS accounts ON players (account) WHERE account != '';
CREATE UNIQUE INDEX IF NOT EXISTS names ON players (name) WHERE name != '';
CREATE INDEX IF NOT EXISTS levels ON players (lv);
CREATE INDEX IF NOT EXISTS ladder ON players (points);
CREATE INDEX IF NOT EXISTS war ON players (cup) WHERE moves;
CREATE INDEX IF NOT EXISTS defenders ON players (cup, shield, lv, uid) WHERE defends;
CREATE INDEX IF NOT EXISTS movers ON players (number) WHERE moves;
CREATE INDEX IF NOT EXISTS strays ON players (stray) WHERE stray > 0;
CREATE TABLE IF NOT EXISTS replies (
    number INTEGER PRIMARY KEY, uid TEXT NOT NULL, request TEXT NOT NULL, text TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS requests ON replies (uid, request);
CREATE TABLE IF NOT EXISTS orders (id TEXT PRIMARY KEY, uid TEXT NOT NULL, time INTEGER NOT NULL);
CREATE TABLE IF NOT EXISTS chat (number INTEGER PRIMARY KEY AUTOINCREMENT, uid TEXT NOT NULL, line TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS numbers (name TEXT PRIMARY KEY, value INTEGER NOT NULL);
CREATE TRIGGER IF NOT EXISTS repaired AFTER UPDATE OF state ON players
    WHEN new.sum = old.sum AND new.state != old.state
    BEGIN UPDATE players SET sum = 0 WHERE number = new.number; END;
CREATE TRIGGER IF NOT EXISTS forgotten AFTER DELETE ON players
    BEGIN DELETE FROM replies WHERE uid = old.uid; END;
)";

// The columns that the first database format did not have. If you add more columns to the schema, give them
// their own list like this one, and their own test in `createOrUpgrade`.
constexpr const char* addedColumns = R"(
ALTER TABLE players ADD COLUMN sum INTEGER NOT NULL DEFAULT 0;
ALTER TABLE players ADD COLUMN moves INTEGER NOT NULL DEFAULT 1;
ALTER TABLE players ADD COLUMN stray INTEGER NOT NULL DEFAULT 0;
)";

// How many replies are stored for each player. A client on a slow connection may repeat a request after it
// has already sent several others.
constexpr int keptReplies = 16;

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
    createOrUpgrade();
}

void Store::createOrUpgrade() {
    isNewDatabase = !hasColumn("uid");
    const bool isFirstFormat = !isNewDatabase && !hasColumn("sum");
    Transaction transaction(*this);
    if (isFirstFormat) database.run(addedColumns);
    database.run(schema);
    if (isFirstFormat) {
        std::vector<std::string> uids;
        for (Statement row(database, "SELECT uid FROM players"); row.step();) uids.push_back(row.text(0));
        for (const std::string& uid : uids) {
            if (const auto known = player(uid)) save(*known);  // fills the new columns
        }
    }
    transaction.commit();
}

bool Store::hasColumn(const char* name) {
    return Statement(database, "SELECT 1 FROM pragma_table_info('players') WHERE name = ?").with(name).step();
}

void Store::create(Player& player, const std::string& account, const std::string& uid) {
    player.uid = uid.empty() ? randomUid() : uid;
    Statement(database, "INSERT INTO players (uid, account) VALUES (?, ?)")
        .with(player.uid)
        .with(account)
        .step();
    player.publicId = std::string("L").append(std::to_string(database.lastId()));
    save(player);
}

std::optional<Player> Store::player(const std::string& uid) {
    Statement found(database, "SELECT state, sum, number, name FROM players WHERE uid = ?");
    if (uid.empty() || !found.with(uid).step()) return std::nullopt;
    const std::string state = found.text(0), name = found.text(3);
    const std::int64_t checksum = found.number(1), number = found.number(2);
    if (checksum == 0 || checksum == checksumOf(state)) {
        Player player = toPlayer(Json::parse(state));
        if (player.uid == uid) return player;
    }
    writeLog("The record of player L" + std::to_string(number) + ", \"" + name + "\", is corrupt.");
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

// The account of a guest is empty, and that of a login service always contains a line break (see
// Service::logIn). If a guest's account contains other text, it is corrupt, but the guest can still log in.
bool Store::isGuest(const std::string& uid) {
    return Statement(database, "SELECT 1 FROM players WHERE uid = ? AND instr(account, char(10)) = 0")
        .with(uid)
        .step();
}

bool Store::save(const Player& player) {
    // Players who attack can be attacked, too. If they have not chosen any defenders, their first team
    // defends.
    const bool isAtWar = player.war.watch.cards != Slots{} || player.war.fights > 0;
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
        .with(player.ladder.isRanked() ? player.ladder.points : -1)
        .with(player.war.cup)
        .with(player.war.shield)
        .with(isAtWar)
        .with(sum)
        .with(changesAtWeekEnd(player))
        .with(hasNeverPlayed(player) ? player.today : 0)
        .with(state)
        .with(player.uid)
        .with(sum)
        .with(state)
        .step();
    return database.hasChangedARow();
}

// Deletes only some guests at once, so that requests do not have to wait. The service calls this several
// times a second, so the others follow soon.
void Store::forgetGuests(int day) {
    Statement(database,
              "DELETE FROM players WHERE number IN "
              "(SELECT number FROM players WHERE stray > 0 AND stray < ? AND account = '' LIMIT 500)")
        .with(day)
        .step();
}

void Store::clear() {
    database.run(
        "DELETE FROM players; DELETE FROM replies; DELETE FROM orders; DELETE FROM chat; DELETE FROM "
        "numbers;");
}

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
              "DELETE FROM replies WHERE number = "
              "(SELECT min(number) FROM replies WHERE uid = ? HAVING count(*) > ?)")
        .with(uid)
        .with(keptReplies)
        .step();
}

bool Store::hasOther(const Player& player, int level) {
    return Statement(database, "SELECT 1 FROM players WHERE lv >= ? AND uid != ? LIMIT 1")
        .with(level)
        .with(player.uid)
        .step();
}

bool Store::isNameTaken(const std::string& name) {
    return Statement(database, "SELECT 1 FROM players WHERE name = ?").with(name).step();
}

std::vector<Store::Rank> Store::ladderTops(int count) {
    Statement row(database,
                  "SELECT name, lv, grade, stars, points FROM players WHERE points >= 0 AND name != '' "
                  "ORDER BY points DESC, grade, number LIMIT ?");
    std::vector<Rank> ranks;
    for (row.with(count); row.step();) {
        ranks.push_back({row.text(0), row.integer(1), row.integer(2), row.integer(3), row.integer(4)});
    }
    return ranks;
}

int Store::ladderRank(int points) {
    Statement row(database, "SELECT COUNT(*) FROM players WHERE points > ?");
    row.with(points).step();
    return row.integer(0) + 1;
}

std::optional<int> Store::ladderPointsAbove(int points) {
    Statement row(database, "SELECT points FROM players WHERE points > ? ORDER BY points LIMIT 1");
    if (!row.with(points).step()) return std::nullopt;
    return row.integer(0);
}

std::vector<std::string> Store::climbers(int lowestGrade) {
    Statement row(database, "SELECT uid FROM players WHERE grade < ? OR stars > 0");
    std::vector<std::string> uids;
    for (row.with(lowestGrade); row.step();) uids.push_back(row.text(0));
    return uids;
}

int Store::warRank(int cup) {
    Statement row(database, "SELECT COUNT(*) FROM players WHERE moves AND cup > ?");
    row.with(cup).step();
    return row.integer(0) + 1;
}

std::vector<std::pair<std::string, int>> Store::warRanks() {
    Statement row(
        database,
        "WITH places AS (SELECT cup, 1 + sum(count(*)) OVER (ORDER BY cup DESC) - count(*) AS place "
        "FROM players WHERE moves GROUP BY cup) "
        "SELECT uid, place FROM players JOIN places USING (cup) WHERE moves ORDER BY number");
    std::vector<std::pair<std::string, int>> ranks;
    while (row.step()) ranks.emplace_back(row.text(0), row.integer(1));
    return ranks;
}

// Returns more players than the caller needs, because it leaves out those who have been attacked today.
std::vector<Store::WarOpponent> Store::warOpponents(const Player& player, Seconds now) {
    Statement row(database,
                  "SELECT uid, lv FROM players WHERE uid != ? AND defends AND shield <= ? "
                  "ORDER BY abs(cup - ?), abs(lv - ?) LIMIT 50");
    std::vector<WarOpponent> opponents;
    for (row.with(player.uid).with(now).with(player.war.cup).with(player.lv); row.step();)
        opponents.push_back({row.text(0), row.integer(1)});
    return opponents;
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
    database.run("DELETE FROM chat WHERE number <= (SELECT max(number) FROM chat) - 200");
}

std::vector<Store::ChatLine> Store::chatLines(int count) {
    Statement row(database,
                  "SELECT uid, line FROM (SELECT * FROM chat ORDER BY number DESC LIMIT ?) ORDER BY number");
    std::vector<ChatLine> lines;
    for (row.with(count); row.step();) lines.push_back({row.text(0), Json::parse(row.text(1))});
    return lines;
}

std::int64_t Store::value(const std::string& name) {
    Statement row(database, "SELECT value FROM numbers WHERE name = ?");
    return row.with(name).step() ? row.number(0) : 0;
}

void Store::setValue(const std::string& name, std::int64_t value) {
    Statement(database, "INSERT OR REPLACE INTO numbers VALUES (?, ?)").with(name).with(value).step();
}
