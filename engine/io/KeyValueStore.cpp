#include "engine/io/KeyValueStore.h"

#include <sqlite3.h>

#include <filesystem>

#include "engine/base/Faults.h"
#include "engine/io/Files.h"

namespace engine {
namespace {

constexpr const char* fileName = "settings.db";

// A prepared SQL statement.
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

// How the database is opened. The modes are tried in this order.
enum class Mode {
    Shared,    // several games can use it at once, which requires a second file
    Alone,     // needs no second file, for which there is no room on a full disk
    ReadOnly,  // for folders where nothing may be written
};

// Returns the path as a URI, in which some characters have to be escaped.
std::string toUri(const std::string& path, Mode mode) {
    std::string uri = "file:";
    for (char letter : path) {
        if (letter == '%')
            uri += "%25";
        else if (letter == '?')
            uri += "%3f";
        else if (letter == '#')
            uri += "%23";
        else
            uri += letter;
    }
    return mode == Mode::ReadOnly ? uri + "?immutable=1" : uri;
}

const char* settingsFor(Mode mode) {
    switch (mode) {
        // With a write-ahead log (WAL), changes are complete or not made at all, even if the program is
        // killed.
        case Mode::Shared: return "PRAGMA journal_mode=WAL; PRAGMA synchronous=NORMAL";
        case Mode::Alone: return "PRAGMA locking_mode=EXCLUSIVE; PRAGMA journal_mode=WAL";
        default: return "";
    }
}

bool isCorrupt(int result) {
    return result == SQLITE_NOTADB || result == SQLITE_CORRUPT;
}

// Returns null on failure, with the reason in `result`.
sqlite3* openDatabase(const std::string& path, Mode mode, int& result) {
    sqlite3* opened = nullptr;
    const int flags =
        mode == Mode::ReadOnly ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE;
    result = sqlite3_open_v2(toUri(path, mode).c_str(), &opened, flags | SQLITE_OPEN_URI, nullptr);
    const char* const createTable =
        "CREATE TABLE IF NOT EXISTS store(key TEXT PRIMARY KEY, value TEXT) WITHOUT ROWID";
    sqlite3_busy_timeout(opened, 2000);  // another game of this player may be writing at the moment
    for (const char* command : {settingsFor(mode), createTable}) {
        if (result == SQLITE_OK) result = sqlite3_exec(opened, command, nullptr, nullptr, nullptr);
    }
    if (result == SQLITE_OK) return opened;
    Faults::report("store", path, sqlite3_errmsg(opened));
    sqlite3_close(opened);
    return nullptr;
}

// Renames a corrupt file, so that a new one can be created in its place.
bool putAside(const std::string& path) {
    std::error_code problem;
    std::filesystem::remove(path + "-wal", problem);
    std::filesystem::rename(path, path + ".broken", problem);
    return !problem;
}

// Returns null if another game is using the file alone, or if there is no file and none can be created.
sqlite3* openDatabase(const std::string& path) {
    int result = SQLITE_OK;
    for (Mode mode : {Mode::Shared, Mode::Alone, Mode::ReadOnly}) {
        if (sqlite3* opened = openDatabase(path, mode, result)) return opened;
        if (result == SQLITE_BUSY) return nullptr;
        if (isCorrupt(result)) return putAside(path) ? openDatabase(path, Mode::Shared, result) : nullptr;
    }
    return nullptr;
}

}  // namespace

KeyValueStore* KeyValueStore::getInstance() {
    static auto* store = new KeyValueStore;
    return store;
}

bool KeyValueStore::open() {
    const std::string folder = Files::getWritablePath();
    if (!database && !folder.empty()) database = openDatabase(folder + fileName);
    return database;
}

void KeyValueStore::close() {
    sqlite3_close(static_cast<sqlite3*>(database));
    database = nullptr;
    unwritten.clear();
}

int KeyValueStore::tryToRun(const char* command, const std::string& key, const Value& value, Value& output) {
    if (!open()) return SQLITE_CANTOPEN;
    Statement statement(database, command);
    statement.bind(1, key);
    if (value) statement.bind(2, *value);
    const int result = statement.step();
    if (result == SQLITE_ROW) output = statement.text();
    return result;
}

// If the file is corrupt, all its values are lost. A new file is created for future values.
bool KeyValueStore::run(const char* command, const std::string& key, const Value& value, Value& output) {
    int result = tryToRun(command, key, value, output);
    if (isCorrupt(result)) {
        sqlite3_close(static_cast<sqlite3*>(database));
        database = nullptr;
        putAside(Files::getWritablePath() + fileName);
        result = tryToRun(command, key, value, output);
    }
    return result == SQLITE_ROW || result == SQLITE_DONE;
}

KeyValueStore::Value KeyValueStore::read(const std::string& key) {
    if (const auto kept = unwritten.find(key); kept != unwritten.end()) return kept->second;
    Value value;
    run("SELECT value FROM store WHERE key=?", key, {}, value);
    return value;
}

bool KeyValueStore::write(const std::string& key, const Value& value) {
    const char* const command =
        value ? "INSERT OR REPLACE INTO store VALUES(?, ?)" : "DELETE FROM store WHERE key=?";
    Value nothing;
    if (run(command, key, value, nothing)) {
        unwritten.erase(key);
        return true;
    }
    Faults::report("store", key, "not written");
    unwritten[key] = value;
    return false;
}

std::string KeyValueStore::getString(const std::string& key, const std::string& missing) {
    return read(key).value_or(missing);
}

bool KeyValueStore::setString(const std::string& key, const std::string& value) {
    return write(key, value);
}

bool KeyValueStore::remove(const std::string& key) {
    return write(key, {});
}

bool KeyValueStore::getBool(const std::string& key, bool missing) {
    return getInt(key, missing ? 1 : 0) != 0;
}

int KeyValueStore::getInt(const std::string& key, int missing) {
    const std::string value = getString(key);
    char* end = nullptr;
    long number = std::strtol(value.c_str(), &end, 10);
    return end == value.c_str() ? missing : static_cast<int>(number);
}

bool KeyValueStore::setBool(const std::string& key, bool value) {
    return setInt(key, value ? 1 : 0);
}
bool KeyValueStore::setInt(const std::string& key, int value) {
    return setString(key, std::to_string(value));
}

}  // namespace engine
