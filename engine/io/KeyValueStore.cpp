#include "engine/io/KeyValueStore.h"

#include <sqlite3.h>

#include <filesystem>

#include "engine/base/Faults.h"
#include "engine/io/Files.h"

namespace engine {
namespace {

constexpr const char* fileName = "settings.db";

// One prepared statement, closed at the end of the block.
class Statement {
public:
    Statement(void* database, const char* text) {
        sqlite3_prepare_v2(static_cast<sqlite3*>(database), text, -1, &statement, nullptr);
    }
    ~Statement() { sqlite3_finalize(statement); }
    Statement(const Statement&) = delete;
    Statement& operator=(const Statement&) = delete;

    void bind(int place, const std::string& text) {
        sqlite3_bind_text(statement, place, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
    }
    int step() { return sqlite3_step(statement); }
    std::string text() {
        const void* bytes = sqlite3_column_blob(statement, 0);
        return {static_cast<const char*>(bytes ? bytes : ""),
                static_cast<size_t>(sqlite3_column_bytes(statement, 0))};
    }

private:
    sqlite3_stmt* statement = nullptr;
};

constexpr const char* inMemory = ":memory:";

// Null while another game holds it. A file that is no table any more makes room for a new one; where none can
// be written, memory serves.
sqlite3* openTable(const std::string& path) {
    sqlite3* opened = nullptr;
    int result = sqlite3_open(path.c_str(), &opened);
    if (result == SQLITE_OK) {
        sqlite3_busy_timeout(opened, 2000);  // another game of this player may be writing
        // A change goes to a log beside the table: whole or not at all, without a rewrite of the rest.
        result =
            sqlite3_exec(opened,
                         "PRAGMA journal_mode=WAL; PRAGMA synchronous=NORMAL;"
                         "CREATE TABLE IF NOT EXISTS store(key TEXT PRIMARY KEY, value TEXT) WITHOUT ROWID",
                         nullptr, nullptr, nullptr);
    }
    if (result == SQLITE_OK) return opened;
    Faults::report("store", path, sqlite3_errmsg(opened));
    sqlite3_close(opened);
    if (result == SQLITE_BUSY || path == inMemory) return nullptr;
    if (result != SQLITE_NOTADB && result != SQLITE_CORRUPT) return openTable(inMemory);
    std::error_code problem;
    std::filesystem::remove(path + "-wal", problem);
    std::filesystem::rename(path, path + ".broken", problem);
    return problem ? nullptr : openTable(path);
}

}  // namespace

KeyValueStore* KeyValueStore::getInstance() {
    static auto* store = new KeyValueStore;
    return store;
}

bool KeyValueStore::open() {
    if (database) return true;
    const std::string folder = Files::getWritablePath();
    database = openTable(folder.empty() ? inMemory : folder + fileName);
    return database;
}

void KeyValueStore::close() {
    sqlite3_close(static_cast<sqlite3*>(database));
    database = nullptr;
}

bool KeyValueStore::read(const std::string& key, std::string& value) {
    if (!open()) return false;
    Statement select(database, "SELECT value FROM store WHERE key=?");
    select.bind(1, key);
    if (select.step() != SQLITE_ROW) return false;
    value = select.text();
    return true;
}

std::string KeyValueStore::getString(const std::string& key, const std::string& missing) {
    std::string value;
    return read(key, value) ? value : missing;
}

void KeyValueStore::setString(const std::string& key, const std::string& value) {
    if (!open()) return;
    Statement insert(database, "INSERT OR REPLACE INTO store VALUES(?, ?)");
    insert.bind(1, key);
    insert.bind(2, value);
    if (insert.step() != SQLITE_DONE) Faults::report("store", key, "not written");
}

void KeyValueStore::remove(const std::string& key) {
    if (!open()) return;
    Statement erase(database, "DELETE FROM store WHERE key=?");
    erase.bind(1, key);
    erase.step();
}

bool KeyValueStore::getBool(const std::string& key, bool missing) {
    return getInt(key, missing ? 1 : 0) != 0;
}

int KeyValueStore::getInt(const std::string& key, int missing) {
    std::string value;
    if (!read(key, value)) return missing;
    char* end = nullptr;
    long number = std::strtol(value.c_str(), &end, 10);
    return end == value.c_str() ? missing : static_cast<int>(number);
}

void KeyValueStore::setBool(const std::string& key, bool value) {
    setInt(key, value ? 1 : 0);
}
void KeyValueStore::setInt(const std::string& key, int value) {
    setString(key, std::to_string(value));
}

}  // namespace engine
