#include "store/Store.h"

#include <openssl/rand.h>
#include <sqlite3.h>
#include <zlib.h>

#include <condition_variable>
#include <mutex>
#include <stdexcept>
#include <thread>
#include <utility>

#include "store/Log.h"

namespace {

// Columns that the first database format did not have.
// `sum`: checksum of `state`, 0 for none
// `moves`: whether the end of a week changes the player
// `stray`: the last visit of a guest who never started to play, otherwise 0
constexpr const char* addedColumns = R"(
ALTER TABLE players ADD COLUMN sum INTEGER NOT NULL DEFAULT 0;
ALTER TABLE players ADD COLUMN moves INTEGER NOT NULL DEFAULT 1;
ALTER TABLE players ADD COLUMN stray INTEGER NOT NULL DEFAULT 0;
)";

// "!=''" keeps players without a name out of the index.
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

// The write-ahead log is moved into the database file when it has more than `checkpointPages` pages. If the
// disk is too slow and the log exceeds `maxLogPages`, the next commit waits for it.
constexpr int checkpointPages = 1000, maxLogPages = 16000;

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

sqlite3* openFile(const std::string& path) {
    sqlite3* file = nullptr;
    if (sqlite3_open(path.c_str(), &file) == SQLITE_OK) return file;
    const std::string why = sqlite3_errmsg(file);
    sqlite3_close(file);
    throw std::runtime_error("Cannot open " + path + ": " + why);
}

}  // namespace

// Moves the write-ahead log into the database file in a separate thread, so that requests do not wait for the
// disk.
class Store::Checkpointer {
public:
    Checkpointer(const std::string& path, sqlite3* writer) : file(openFile(path)) {
        sqlite3_exec(file, "PRAGMA journal_mode = WAL", nullptr, nullptr, nullptr);
        sqlite3_wal_hook(writer, noteCommit, this);
        thread = std::thread([this] { work(); });
    }
    ~Checkpointer() {
        wakeFor(isEnding);
        thread.join();
        sqlite3_close(file);
    }
    Checkpointer(const Checkpointer&) = delete;
    Checkpointer& operator=(const Checkpointer&) = delete;

private:
    static int noteCommit(void* checkpointer, sqlite3* writer, const char*, int length) {
        auto& self = *static_cast<Checkpointer*>(checkpointer);
        if (length > maxLogPages) checkpoint(writer);
        if (length > checkpointPages) self.wakeFor(self.isWanted);
        return SQLITE_OK;
    }
    // Pages that cannot be moved now stay in the log until the next time.
    static void checkpoint(sqlite3* file) {
        sqlite3_wal_checkpoint_v2(file, nullptr, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr);
    }

    // Sets one of the two flags that `work` waits for.
    void wakeFor(bool& reason) {
        {
            const std::scoped_lock lock(guard);
            reason = true;
        }
        called.notify_one();
    }
    void work() {
        std::unique_lock lock(guard);
        while (true) {
            called.wait(lock, [this] { return isWanted || isEnding; });
            if (!isWanted) return;
            isWanted = false;
            lock.unlock();
            checkpoint(file);
            lock.lock();
        }
    }

    sqlite3* file;
    std::mutex guard;
    std::condition_variable called;
    bool isWanted = false, isEnding = false;
    std::thread thread;
};

// A prepared statement. Values are bound in order and columns are read in order. After use, the statement is
// kept until the same SQL text is needed again.
class Store::Statement {
public:
    Statement(Store& store, const char* sql) : file(store.file), cached(store.statements[sql]) {
        handle = std::exchange(cached, nullptr);
        if (!handle && sqlite3_prepare_v2(file, sql, -1, &handle, nullptr) != SQLITE_OK) fail();
    }
    ~Statement() {
        sqlite3_reset(handle);
        sqlite3_finalize(std::exchange(cached, handle));
    }
    Statement(const Statement&) = delete;
    Statement& operator=(const Statement&) = delete;

    // Binds the next value.
    Statement& with(const std::string& text) {
        sqlite3_bind_text64(handle, ++bound, text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
        return *this;
    }
    Statement& with(std::int64_t number) {
        sqlite3_bind_int64(handle, ++bound, number);
        return *this;
    }
    // Runs the statement, or reads its next row. Returns false after the last row.
    bool step() {
        const int result = sqlite3_step(handle);
        if (result != SQLITE_ROW && result != SQLITE_DONE) fail();
        return result == SQLITE_ROW;
    }
    std::string text(int column) {
        const auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(handle, column));
        return bytes ? std::string(bytes, static_cast<std::size_t>(sqlite3_column_bytes(handle, column)))
                     : "";
    }
    std::int64_t number(int column) { return sqlite3_column_int64(handle, column); }
    int integer(int column) { return sqlite3_column_int(handle, column); }

private:
    [[noreturn]] void fail() {
        const std::string why = std::string("Storage: ") + sqlite3_errmsg(file);
        switch (sqlite3_errcode(file)) {
            case SQLITE_FULL:
            case SQLITE_IOERR:
            case SQLITE_READONLY:
            case SQLITE_CANTOPEN: throw WriteError(why);
            default: throw std::runtime_error(why);
        }
    }

    sqlite3* file;
    sqlite3_stmt*& cached;  // the statement from the last use, or null
    sqlite3_stmt* handle = nullptr;
    int bound = 0;
};

Store::Store(const std::filesystem::path& folder) {
    std::filesystem::create_directories(folder);
    const std::string path = (folder / "players.db").string();
    file = openFile(path);
    sqlite3_busy_timeout(file, 5000);
    run("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;");
    createOrUpgrade();
    checkpointer = std::make_unique<Checkpointer>(path, file);
}

void Store::createOrUpgrade() {
    isNewDatabase = !hasColumn("uid");
    const bool isFirstFormat = !isNewDatabase && !hasColumn("sum");
    Transaction transaction(*this);
    if (isFirstFormat) run(addedColumns);
    run(schema);
    if (isFirstFormat) {
        std::vector<std::string> uids;
        for (Statement row(*this, "SELECT uid FROM players"); row.step();) uids.push_back(row.text(0));
        for (const std::string& uid : uids) {
            if (const auto known = player(uid)) save(*known);  // fills the new columns
        }
    }
    transaction.commit();
}

bool Store::hasColumn(const char* name) {
    return Statement(*this, "SELECT 1 FROM pragma_table_info('players') WHERE name = ?").with(name).step();
}

Store::~Store() {
    checkpointer = nullptr;
    for (const auto& [sql, statement] : statements) sqlite3_finalize(statement);
    sqlite3_close(file);
}

void Store::run(const char* sql) {
    if (sqlite3_exec(file, sql, nullptr, nullptr, nullptr) != SQLITE_OK) {
        throw std::runtime_error(std::string("Storage: ") + sqlite3_errmsg(file));
    }
}

Store::Transaction::Transaction(Store& store) : store(store) {
    Statement(store, "BEGIN IMMEDIATE").step();
}

Store::Transaction::~Transaction() {
    if (isOpen) sqlite3_exec(store.file, "ROLLBACK", nullptr, nullptr, nullptr);
}

void Store::Transaction::commit() {
    Statement(store, "COMMIT").step();
    isOpen = false;
}

void Store::create(Player& player, const std::string& account, const std::string& uid) {
    player.uid = uid.empty() ? randomUid() : uid;
    Statement(*this, "INSERT INTO players (uid, account) VALUES (?, ?)")
        .with(player.uid)
        .with(account)
        .step();
    player.publicId = std::string("L").append(std::to_string(sqlite3_last_insert_rowid(file)));
    save(player);
}

std::optional<Player> Store::player(const std::string& uid) {
    Statement found(*this, "SELECT state, sum, number, name FROM players WHERE uid = ?");
    if (uid.empty() || !found.with(uid).step()) return std::nullopt;
    const std::string state = found.text(0), name = found.text(3);
    const std::int64_t checksum = found.number(1), number = found.number(2);
    if (checksum == 0 || checksum == checksumOf(state)) {
        Player player = toPlayer(Json::parse(state));
        if (player.uid == uid) return player;
    }
    note("The record of player L" + std::to_string(number) + ", \"" + name + "\", is corrupt.");
    return std::nullopt;
}

std::string Store::uidOfAccount(const std::string& account) {
    Statement found(*this, "SELECT uid FROM players WHERE account = ?");
    return !account.empty() && found.with(account).step() ? found.text(0) : "";
}

bool Store::isKnown(const std::string& uid) {
    return Statement(*this, "SELECT 1 FROM players WHERE uid = ?").with(uid).step();
}

bool Store::isUid(const std::string& text) {
    return text.size() == uidLength && text.find_first_not_of(uidLetters) == std::string::npos;
}

// The account of a guest is empty, and that of a login service always contains a line break (see
// Service::signIn). If a guest's account contains other text, it is corrupt, but the guest can still log in.
bool Store::isGuest(const std::string& uid) {
    return Statement(*this, "SELECT 1 FROM players WHERE uid = ? AND instr(account, char(10)) = 0")
        .with(uid)
        .step();
}

bool Store::save(const Player& player) {
    // Players who attack can be attacked, too. If they have not chosen any defenders, their first team
    // defends.
    const bool isAtWar = player.war.watch.cards != Slots{} || player.war.fights > 0;
    const std::string state = toText(player);
    const std::int64_t sum = checksumOf(state);
    Statement(*this,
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
    return sqlite3_changes(file) == 1;
}

void Store::forgetGuests(int day) {
    Statement(*this,
              "DELETE FROM players WHERE number IN "
              "(SELECT number FROM players WHERE stray > 0 AND stray < ? AND account = '' LIMIT 500)")
        .with(day)
        .step();
}

void Store::clear() {
    run("DELETE FROM players; DELETE FROM replies; DELETE FROM orders; DELETE FROM chat; DELETE FROM "
        "numbers;");
}

std::optional<std::string> Store::reply(const std::string& uid, const std::string& request) {
    Statement row(*this, "SELECT text FROM replies WHERE uid = ? AND request = ?");
    if (!row.with(uid).with(request).step()) return std::nullopt;
    return row.text(0);
}

void Store::saveReply(const std::string& uid, const std::string& request, const std::string& reply) {
    Statement(*this, "INSERT INTO replies (uid, request, text) VALUES (?, ?, ?)")
        .with(uid)
        .with(request)
        .with(reply)
        .step();
    Statement(*this,
              "DELETE FROM replies WHERE number = "
              "(SELECT min(number) FROM replies WHERE uid = ? HAVING count(*) > ?)")
        .with(uid)
        .with(keptReplies)
        .step();
}

bool Store::hasOther(const Player& player, int level) {
    return Statement(*this, "SELECT 1 FROM players WHERE lv >= ? AND uid != ? LIMIT 1")
        .with(level)
        .with(player.uid)
        .step();
}

bool Store::isNameTaken(const std::string& name) {
    return Statement(*this, "SELECT 1 FROM players WHERE name = ?").with(name).step();
}

std::vector<Store::Rank> Store::ladderTops(int count) {
    Statement row(*this,
                  "SELECT name, lv, grade, stars, points FROM players WHERE points >= 0 AND name != '' "
                  "ORDER BY points DESC, grade, number LIMIT ?");
    std::vector<Rank> ranks;
    for (row.with(count); row.step();) {
        ranks.push_back({row.text(0), row.integer(1), row.integer(2), row.integer(3), row.integer(4)});
    }
    return ranks;
}

int Store::ladderRank(int points) {
    Statement row(*this, "SELECT COUNT(*) FROM players WHERE points > ?");
    row.with(points).step();
    return row.integer(0) + 1;
}

std::optional<int> Store::ladderPointsAbove(int points) {
    Statement row(*this, "SELECT points FROM players WHERE points > ? ORDER BY points LIMIT 1");
    if (!row.with(points).step()) return std::nullopt;
    return row.integer(0);
}

std::vector<std::string> Store::climbers(int lowestGrade) {
    Statement row(*this, "SELECT uid FROM players WHERE grade < ? OR stars > 0");
    std::vector<std::string> uids;
    for (row.with(lowestGrade); row.step();) uids.push_back(row.text(0));
    return uids;
}

int Store::warRank(int cup) {
    Statement row(*this, "SELECT COUNT(*) FROM players WHERE moves AND cup > ?");
    row.with(cup).step();
    return row.integer(0) + 1;
}

std::vector<std::pair<std::string, int>> Store::warRanks() {
    Statement row(
        *this,
        "WITH places AS (SELECT cup, 1 + sum(count(*)) OVER (ORDER BY cup DESC) - count(*) AS place "
        "FROM players WHERE moves GROUP BY cup) "
        "SELECT uid, place FROM players JOIN places USING (cup) WHERE moves ORDER BY number");
    std::vector<std::pair<std::string, int>> ranks;
    while (row.step()) ranks.emplace_back(row.text(0), row.integer(1));
    return ranks;
}

std::vector<Store::WarOpponent> Store::warOpponents(const Player& player, Seconds now) {
    Statement row(*this,
                  "SELECT uid, lv FROM players WHERE uid != ? AND defends AND shield <= ? "
                  "ORDER BY abs(cup - ?), abs(lv - ?) LIMIT 50");
    std::vector<WarOpponent> opponents;
    for (row.with(player.uid).with(now).with(player.war.cup).with(player.lv); row.step();)
        opponents.push_back({row.text(0), row.integer(1)});
    return opponents;
}

bool Store::addOrder(const std::string& order, const std::string& uid, Seconds now) {
    Statement(*this, "INSERT OR IGNORE INTO orders VALUES (?, ?, ?)").with(order).with(uid).with(now).step();
    return sqlite3_changes(file) == 1;
}

void Store::addChatLine(const ChatLine& line) {
    Statement(*this, "INSERT INTO chat (uid, line) VALUES (?, ?)")
        .with(line.uid)
        .with(line.line.write())
        .step();
    run("DELETE FROM chat WHERE number <= (SELECT max(number) FROM chat) - 200");
}

std::vector<Store::ChatLine> Store::chatLines(int count) {
    Statement row(*this,
                  "SELECT uid, line FROM (SELECT * FROM chat ORDER BY number DESC LIMIT ?) ORDER BY number");
    std::vector<ChatLine> lines;
    for (row.with(count); row.step();) lines.push_back({row.text(0), Json::parse(row.text(1))});
    return lines;
}

std::int64_t Store::value(const std::string& name) {
    Statement row(*this, "SELECT value FROM numbers WHERE name = ?");
    return row.with(name).step() ? row.number(0) : 0;
}

void Store::setValue(const std::string& name, std::int64_t value) {
    Statement(*this, "INSERT OR REPLACE INTO numbers VALUES (?, ?)").with(name).with(value).step();
}
