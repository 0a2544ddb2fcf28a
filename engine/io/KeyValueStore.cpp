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
    Statement(sqlite3* database, const char* text)
        : error(sqlite3_prepare_v2(database, text, -1, &statement, nullptr)) {}
    ~Statement() { sqlite3_finalize(statement); }
    Statement(const Statement&) = delete;
    Statement& operator=(const Statement&) = delete;

    void bind(int index, const std::string& text) {
        sqlite3_bind_text(statement, index, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
    }
    int step() { return error ? error : sqlite3_step(statement); }
    std::string text() {
        const void* bytes = sqlite3_column_blob(statement, 0);
        return {static_cast<const char*>(bytes ? bytes : ""),
                static_cast<size_t>(sqlite3_column_bytes(statement, 0))};
    }

private:
    sqlite3_stmt* statement = nullptr;
    int error;  // of the preparation; 0 if it succeeded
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

// Opens the database and creates its table if necessary. Returns null on failure, with the reason in
// `result`.
sqlite3* openIn(Mode mode, const std::string& path, int& result) {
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
    sqlite3_close(opened);
    return nullptr;
}

// Renames a corrupt file, so that a new one can be created in its place.
bool putAside(const std::string& path) {
    Faults::report("store", path, "corrupt");
    std::error_code problem;
    std::filesystem::remove(path + "-wal", problem);
    std::filesystem::rename(path, path + ".broken", problem);
    return !problem;
}

// Returns null if another game is using the file alone, or if there is no file and none can be created.
sqlite3* openDatabase(const std::string& path) {
    int result = SQLITE_OK;
    for (Mode mode : {Mode::Shared, Mode::Alone, Mode::ReadOnly}) {
        if (sqlite3* opened = openIn(mode, path, result)) return opened;
        if (result == SQLITE_BUSY) break;
        if (isCorrupt(result)) return putAside(path) ? openIn(Mode::Shared, path, result) : nullptr;
    }
    Faults::report("store", path, sqlite3_errstr(result));
    return nullptr;
}

}  // namespace

KeyValueStore* KeyValueStore::getInstance() {
    static auto* store = new KeyValueStore;
    return store;
}

// If this fails, the next access tries again, because the other game may have ended by then.
bool KeyValueStore::open() {
    const std::string folder = Files::getWritablePath();
    if (!database && !folder.empty()) database = openDatabase(folder + fileName);
    return database;
}

void KeyValueStore::close() {
    sqlite3_close(database);
    database = nullptr;
    unwritten.clear();
}

KeyValueStore::Result KeyValueStore::tryToRun(const char* command, const std::string& key,
                                              const Value& value) {
    if (!open()) return {SQLITE_CANTOPEN, {}};
    Statement statement(database, command);
    statement.bind(1, key);
    if (value) statement.bind(2, *value);
    const int code = statement.step();
    return {code, code == SQLITE_ROW ? Value(statement.text()) : Value()};
}

// If the file turns out to be corrupt, all its values are lost, and the command is run on a new file.
KeyValueStore::Result KeyValueStore::run(const char* command, const std::string& key, const Value& value) {
    const Result result = tryToRun(command, key, value);
    if (!isCorrupt(result.code)) return result;
    sqlite3_close(database);
    database = nullptr;
    putAside(Files::getWritablePath() + fileName);
    return tryToRun(command, key, value);
}

KeyValueStore::Value KeyValueStore::read(const std::string& key) {
    if (const auto kept = unwritten.find(key); kept != unwritten.end()) return kept->second;
    return run("SELECT value FROM store WHERE key=?", key, {}).row;
}

bool KeyValueStore::write(const std::string& key, const Value& value) {
    const char* const command =
        value ? "INSERT OR REPLACE INTO store VALUES(?, ?)" : "DELETE FROM store WHERE key=?";
    const bool isWritten = run(command, key, value).code == SQLITE_DONE;
    if (isWritten) {
        unwritten.erase(key);
    } else {
        Faults::report("store", key, "not written");
        unwritten[key] = value;
    }
    return isWritten;
}

std::string KeyValueStore::getString(const std::string& key, const std::string& fallback) {
    return read(key).value_or(fallback);
}

bool KeyValueStore::setString(const std::string& key, const std::string& value) {
    return write(key, value);
}

bool KeyValueStore::remove(const std::string& key) {
    return write(key, {});
}

bool KeyValueStore::getBool(const std::string& key, bool fallback) {
    return getInt(key, fallback ? 1 : 0) != 0;
}

int KeyValueStore::getInt(const std::string& key, int fallback) {
    const std::string value = getString(key);
    char* end = nullptr;
    long number = std::strtol(value.c_str(), &end, 10);
    return end == value.c_str() ? fallback : static_cast<int>(number);
}

bool KeyValueStore::setBool(const std::string& key, bool value) {
    return setInt(key, value ? 1 : 0);
}
bool KeyValueStore::setInt(const std::string& key, int value) {
    return setString(key, std::to_string(value));
}

}  // namespace engine
