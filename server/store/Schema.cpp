// The tables of the database "players.db", and the upgrade of databases from earlier versions of the server.
#include "store/Schema.h"

namespace {

// A player is stored as a JSON document. Most other columns repeat members of this document, so that SQL can
// search and sort by them.
constexpr const char* players =
    "CREATE TABLE IF NOT EXISTS players ("
    "number INTEGER PRIMARY KEY AUTOINCREMENT, "  // the public id is "L" followed by this number
    "uid TEXT UNIQUE NOT NULL, "
    "account TEXT NOT NULL DEFAULT '', "  // the name at the login service, empty for guests
    "name TEXT NOT NULL DEFAULT '', "
    "lv INTEGER NOT NULL DEFAULT 1, "
    "grade INTEGER NOT NULL DEFAULT 15, "  // on the ladder; 1 is the best
    "stars INTEGER NOT NULL DEFAULT 0, "
    "points INTEGER NOT NULL DEFAULT -1, "  // on the ladder; -1 for players without a rank
    "cup INTEGER NOT NULL DEFAULT 0, "
    "shield INTEGER NOT NULL DEFAULT 0, "
    "defends INTEGER NOT NULL DEFAULT 0, "  // others can attack this player in the city war
    "sum INTEGER NOT NULL DEFAULT 0, "      // the checksum of `state`, or 0 if there is none
    "moves INTEGER NOT NULL DEFAULT 1, "    // gets a reward or loses rank at the end of the week
    "stray INTEGER NOT NULL DEFAULT 0, "    // the last visit of a guest who has never played, otherwise 0
    "state TEXT NOT NULL DEFAULT '');";     // the JSON document

// Partial indexes skip rows that are never searched, such as players without a name.
constexpr const char* indexes =
    "CREATE UNIQUE INDEX IF NOT EXISTS accounts ON players (account) WHERE account != '';"
    "CREATE UNIQUE INDEX IF NOT EXISTS names ON players (name) WHERE name != '';"
    "CREATE INDEX IF NOT EXISTS levels ON players (lv);"
    "CREATE INDEX IF NOT EXISTS ladder ON players (points);"
    "CREATE INDEX IF NOT EXISTS war ON players (cup) WHERE moves;"
    "CREATE INDEX IF NOT EXISTS defenders ON players (cup, shield, lv, uid) WHERE defends;"
    "CREATE INDEX IF NOT EXISTS movers ON players (number) WHERE moves;"
    "CREATE INDEX IF NOT EXISTS strays ON players (stray) WHERE stray > 0;";

// "replies" answers repeated requests, and "orders" prevents a paid order from being delivered twice.
// "numbers" contains single values, such as the end of the week.
constexpr const char* otherTables =
    "CREATE TABLE IF NOT EXISTS replies ("
    "number INTEGER PRIMARY KEY, uid TEXT NOT NULL, request TEXT NOT NULL, text TEXT NOT NULL);"
    "CREATE INDEX IF NOT EXISTS requests ON replies (uid, request);"
    "CREATE TABLE IF NOT EXISTS orders (id TEXT PRIMARY KEY, uid TEXT NOT NULL, time INTEGER NOT NULL);"
    "CREATE TABLE IF NOT EXISTS chat ("
    "number INTEGER PRIMARY KEY AUTOINCREMENT, uid TEXT NOT NULL, line TEXT NOT NULL);"
    "CREATE TABLE IF NOT EXISTS numbers (name TEXT PRIMARY KEY, value INTEGER NOT NULL);";

constexpr const char* triggers =
    // The server always changes the document and the checksum together. If only the document changes,
    // somebody has edited it by hand, so the invalid checksum is removed.
    "CREATE TRIGGER IF NOT EXISTS repaired AFTER UPDATE OF state ON players "
    "WHEN new.sum = old.sum AND new.state != old.state "
    "BEGIN UPDATE players SET sum = 0 WHERE number = new.number; END;"
    // The replies to a player are deleted together with the player.
    "CREATE TRIGGER IF NOT EXISTS forgotten AFTER DELETE ON players "
    "BEGIN DELETE FROM replies WHERE uid = old.uid; END;";

// The columns that were missing in the first format. If you add more columns, put them into a new list like
// this one, and add a `DatabaseFormat` for databases without them.
constexpr const char* addedColumns =
    "ALTER TABLE players ADD COLUMN sum INTEGER NOT NULL DEFAULT 0;"
    "ALTER TABLE players ADD COLUMN moves INTEGER NOT NULL DEFAULT 1;"
    "ALTER TABLE players ADD COLUMN stray INTEGER NOT NULL DEFAULT 0;";

bool hasColumn(Database& database, const char* name) {
    return Database::Statement(database, "SELECT 1 FROM pragma_table_info('players') WHERE name = ?")
        .with(name)
        .step();
}

DatabaseFormat formatOf(Database& database) {
    if (!hasColumn(database, "uid")) return DatabaseFormat::isNew;  // there is no table of players yet
    return hasColumn(database, "sum") ? DatabaseFormat::current : DatabaseFormat::first;
}

}  // namespace

// The caller uses a transaction, so a database never has only some of the new columns.
DatabaseFormat updateSchema(Database& database) {
    const DatabaseFormat format = formatOf(database);
    if (format == DatabaseFormat::first) database.run(addedColumns);  // before the indexes, which use them
    for (const char* sql : {players, indexes, otherTables, triggers}) database.run(sql);
    return format;
}
