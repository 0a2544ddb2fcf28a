// Opens the database file of the `KeyValueStore`, even if the disk is full, the folder is read-only, another
// copy of the game is running, or the file is corrupt.
#include "engine/io/StoreDatabase.h"

#include <sqlite3.h>

#include <filesystem>

#include "engine/base/Faults.h"

namespace engine {
namespace {

// How the database is opened. The modes are tried in this order.
enum class Mode {
    Shared,    // for several copies of the game at once; SQLite creates a shared-memory file
    Alone,     // works on a full disk, because it needs no shared-memory file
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
    // Without "immutable", SQLite would have to create other files even for reading.
    return mode == Mode::ReadOnly ? uri + "?immutable=1" : uri;
}

const char* settingsFor(Mode mode) {
    switch (mode) {
        // A write-ahead log (WAL) makes changes atomic, even if the program is killed.
        case Mode::Shared: return "PRAGMA journal_mode=WAL; PRAGMA synchronous=NORMAL";
        case Mode::Alone: return "PRAGMA locking_mode=EXCLUSIVE; PRAGMA journal_mode=WAL";
        case Mode::ReadOnly: break;
    }
    return "";
}

struct Attempt {
    sqlite3* database;  // null on failure
    int result;         // the error code of SQLite
};

// Opens the database and creates its table if necessary.
Attempt openIn(Mode mode, const std::string& path) {
    sqlite3* database = nullptr;
    const int flags =
        mode == Mode::ReadOnly ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE;
    int result = sqlite3_open_v2(toUri(path, mode).c_str(), &database, flags | SQLITE_OPEN_URI, nullptr);
    sqlite3_busy_timeout(database, 2000);  // another copy of the game may be writing at the moment
    // If the table exists, this command does nothing, so it also works with read-only files.
    const char* const createTable =
        "CREATE TABLE IF NOT EXISTS store(key TEXT PRIMARY KEY, value TEXT) WITHOUT ROWID";
    for (const char* command : {settingsFor(mode), createTable}) {
        if (result == SQLITE_OK) result = sqlite3_exec(database, command, nullptr, nullptr, nullptr);
    }
    if (result == SQLITE_OK) return {database, result};
    sqlite3_close(database);
    return {nullptr, result};
}

}  // namespace

bool isCorrupt(int result) {
    return result == SQLITE_NOTADB || result == SQLITE_CORRUPT;
}

bool putAside(const std::string& path) {
    Faults::report("store", path, "corrupt");
    std::error_code problem;
    std::filesystem::remove(path + "-wal", problem);  // otherwise, the new database would use the old log
    if (problem) return false;
    std::filesystem::rename(path, path + ".broken", problem);
    return !problem;
}

sqlite3* openStoreDatabase(const std::string& path) {
    Attempt last{};
    for (Mode mode : {Mode::Shared, Mode::Alone, Mode::ReadOnly}) {
        last = openIn(mode, path);
        if (last.database) return last.database;
        if (last.result == SQLITE_BUSY) break;  // locked by another copy of the game, so try again later
        if (isCorrupt(last.result)) {
            const bool canCreateNewFile = putAside(path);
            return canCreateNewFile ? openIn(Mode::Shared, path).database : nullptr;
        }
    }
    Faults::report("store", path, sqlite3_errstr(last.result));
    return nullptr;
}

}  // namespace engine
