#include "engine/io/KeyValueStore.h"

#include <sqlite3.h>

#include <filesystem>
#include <utility>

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

// How the table's file is opened. Two games may share it, for which they need a second file. On a full disk
// there is no room for that one, and where nothing may be written the table is taken as it stands.
enum class Way { Shared, Alone, AsItStands };

// As an address, in which some characters have a meaning.
std::string addressOf(const std::string& path, Way way) {
    std::string address = "file:";
    for (char letter : path) {
        if (letter == '%')
            address += "%25";
        else if (letter == '?')
            address += "%3f";
        else if (letter == '#')
            address += "%23";
        else
            address += letter;
    }
    return way == Way::AsItStands ? address + "?immutable=1" : address;
}

const char* preparationFor(Way way) {
    switch (way) {
        // A change goes to a log beside the table: whole or not at all, without a rewrite of the rest.
        case Way::Shared: return "PRAGMA journal_mode=WAL; PRAGMA synchronous=NORMAL";
        case Way::Alone: return "PRAGMA locking_mode=EXCLUSIVE; PRAGMA journal_mode=WAL";
        default: return "";
    }
}

bool isBroken(int result) {
    return result == SQLITE_NOTADB || result == SQLITE_CORRUPT;
}

// Null when it fails; `result` says why.
sqlite3* openTable(const std::string& path, Way way, int& result) {
    sqlite3* opened = nullptr;
    const int rights =
        way == Way::AsItStands ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE;
    result = sqlite3_open_v2(addressOf(path, way).c_str(), &opened, rights | SQLITE_OPEN_URI, nullptr);
    const char* const table =
        "CREATE TABLE IF NOT EXISTS store(key TEXT PRIMARY KEY, value TEXT) WITHOUT ROWID";
    sqlite3_busy_timeout(opened, 2000);  // another game of this player may be writing
    for (const char* command : {preparationFor(way), table}) {
        if (result == SQLITE_OK) result = sqlite3_exec(opened, command, nullptr, nullptr, nullptr);
    }
    if (result == SQLITE_OK) return opened;
    Faults::report("store", path, sqlite3_errmsg(opened));
    sqlite3_close(opened);
    return nullptr;
}

// The next one that is opened is new.
bool putAside(const std::string& path) {
    std::error_code problem;
    std::filesystem::remove(path + "-wal", problem);
    std::filesystem::rename(path, path + ".broken", problem);
    return !problem;
}

// Null while another game holds it, and where there is none and none can be made.
sqlite3* openTable(const std::string& path) {
    int result = SQLITE_OK;
    for (Way way : {Way::Shared, Way::Alone, Way::AsItStands}) {
        if (sqlite3* opened = openTable(path, way, result)) return opened;
        if (result == SQLITE_BUSY) return nullptr;
        if (isBroken(result)) return putAside(path) ? openTable(path, Way::Shared, result) : nullptr;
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
    if (!database && !folder.empty()) database = openTable(folder + fileName);
    return database;
}

void KeyValueStore::close() {
    sqlite3_close(static_cast<sqlite3*>(database));
    database = nullptr;
    unwritten.clear();
}

int KeyValueStore::tryToRun(const char* command, const std::string& key, const Value& value, Value& answer) {
    if (!open()) return SQLITE_CANTOPEN;
    Statement statement(database, command);
    statement.bind(1, key);
    if (value) statement.bind(2, *value);
    const int result = statement.step();
    if (result == SQLITE_ROW) answer = statement.text();
    return result;
}

// A page that cannot be read costs the whole table: a new one keeps what comes from now on.
bool KeyValueStore::run(const char* command, const std::string& key, const Value& value, Value& answer) {
    int result = tryToRun(command, key, value, answer);
    if (isBroken(result)) {
        sqlite3_close(static_cast<sqlite3*>(std::exchange(database, nullptr)));
        putAside(Files::getWritablePath() + fileName);
        result = tryToRun(command, key, value, answer);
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
