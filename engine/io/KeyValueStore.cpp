// Stores the settings of the game and other values in an SQLite file. `StoreDatabase` opens the file.
#include "engine/io/KeyValueStore.h"

#include <sqlite3.h>

#include "engine/base/Faults.h"
#include "engine/io/Files.h"
#include "engine/io/StoreDatabase.h"

namespace engine {
namespace {

constexpr const char* fileName = "settings.db";

// A prepared SQL statement.
class Statement {
public:
    Statement(sqlite3* database, const char* text) {
        prepareError = sqlite3_prepare_v2(database, text, -1, &statement, nullptr);
    }
    ~Statement() { sqlite3_finalize(statement); }
    Statement(const Statement&) = delete;
    Statement& operator=(const Statement&) = delete;

    void bind(int index, const std::string& text) {
        sqlite3_bind_text(statement, index, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
    }
    int step() { return prepareError ? prepareError : sqlite3_step(statement); }
    std::string text() {
        const void* bytes = sqlite3_column_blob(statement, 0);
        return {static_cast<const char*>(bytes ? bytes : ""),
                static_cast<size_t>(sqlite3_column_bytes(statement, 0))};
    }

private:
    sqlite3_stmt* statement = nullptr;
    int prepareError = 0;  // 0 if the statement is valid
};

}  // namespace

KeyValueStore* KeyValueStore::getInstance() {
    static auto* store = new KeyValueStore;  // never deleted, so that it outlives all static objects
    return store;
}

// If this fails, the next access tries again: another copy of the game may have locked the file only for a
// while.
bool KeyValueStore::open() {
    const std::string folder = Files::getWritablePath();
    if (!database && !folder.empty()) database = openStoreDatabase(folder + fileName);
    return database;
}

void KeyValueStore::close() {
    closeFile();
    unwritten.clear();  // the next file may be a different one
}

// Unlike `close`, keeps the unwritten values.
void KeyValueStore::closeFile() {
    sqlite3_close(database);
    database = nullptr;
}

// The first placeholder of the command stands for the key, the second one, if any, for the value.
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
    closeFile();
    putAside(Files::getWritablePath() + fileName);
    return tryToRun(command, key, value);
}

// --- Values

KeyValueStore::Value KeyValueStore::read(const std::string& key) {
    if (const auto kept = unwritten.find(key); kept != unwritten.end()) return kept->second;
    return run("SELECT value FROM store WHERE key=?", key, {}).row;
}

// Deletes the key if there is no value. If the change cannot be written, for example because the disk is
// full, `read` still returns the new state until `close` is called, so the game can continue.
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

bool KeyValueStore::has(const std::string& key) {
    return read(key).has_value();
}

std::string KeyValueStore::getString(const std::string& key, const std::string& fallback) {
    return read(key).value_or(fallback);
}

bool KeyValueStore::setString(const std::string& key, const std::string& value) {
    return write(key, value);
}

bool KeyValueStore::remove(const std::string& key) {
    return write(key, std::nullopt);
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
