// SQLite with reusable statements and transactions. The database uses a write-ahead log: a commit only
// appends to this log, and a `Checkpointer` copies its content into the database file later.
#include "store/Database.h"

#include <sqlite3.h>

#include <cassert>

#include "store/Checkpointer.h"

namespace {

constexpr int lockTimeout = 5000;  // milliseconds; another program may be reading or editing the database

sqlite3* open(const std::filesystem::path& file) {
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
    sqlite3* connection = nullptr;
    if (sqlite3_open(file.c_str(), &connection) == SQLITE_OK) return connection;
    const std::string why = sqlite3_errmsg(connection);
    sqlite3_close(connection);
    throw std::runtime_error("Cannot open " + file.string() + ": " + why);
}

}  // namespace

Database::Database(const std::filesystem::path& file) : connection(open(file)) {
    sqlite3_busy_timeout(connection, lockTimeout);
    run("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;");
    // The checkpointer needs a connection of its own, and closes it at the end.
    checkpointer = std::make_unique<Checkpointer>(open(file), connection);
}

Database::~Database() {
    checkpointer = nullptr;  // first, because it uses `connection`
    for (const auto& [sql, statement] : unusedStatements) sqlite3_finalize(statement);
    sqlite3_close(connection);
}

void Database::run(const char* sql) {
    if (sqlite3_exec(connection, sql, nullptr, nullptr, nullptr) != SQLITE_OK) fail();
}

std::int64_t Database::lastId() const {
    return sqlite3_last_insert_rowid(connection);
}

bool Database::hasChangedARow() const {
    return sqlite3_changes(connection) > 0;
}

// Reuses a cached statement if there is one. The key is the address of the SQL, which is a string literal.
sqlite3_stmt* Database::takeStatement(const char* sql) {
    if (const auto unused = unusedStatements.extract(sql)) return unused.mapped();
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v2(connection, sql, -1, &statement, nullptr) != SQLITE_OK) fail();
    return statement;
}

void Database::keepStatement(const char* sql, sqlite3_stmt* statement) {
    sqlite3_reset(statement);
    const bool isKept = unusedStatements.emplace(sql, statement).second;
    // The same SQL may have been used by two statements at the same time. Only one of them is kept.
    if (!isKept) sqlite3_finalize(statement);
}

void Database::fail() const {
    const std::string why = std::string("Storage: ") + sqlite3_errmsg(connection);
    switch (sqlite3_errcode(connection)) {
        case SQLITE_FULL:
        case SQLITE_IOERR:
        case SQLITE_READONLY:
        case SQLITE_CANTOPEN: throw WriteError(why);
        default: throw std::runtime_error(why);
    }
}

Database::Statement& Database::Statement::with(const std::string& text) {
    sqlite3_bind_text64(handle, ++bound, text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
    return *this;
}

Database::Statement& Database::Statement::with(std::int64_t number) {
    sqlite3_bind_int64(handle, ++bound, number);
    return *this;
}

bool Database::Statement::step() {
    // A missing `with` would silently reuse the value from the last use of this cached statement.
    assert(bound == sqlite3_bind_parameter_count(handle));
    const int result = sqlite3_step(handle);
    if (result != SQLITE_ROW && result != SQLITE_DONE) database.fail();
    return result == SQLITE_ROW;
}

std::string Database::Statement::text(int column) const {
    const auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(handle, column));
    if (!bytes) return "";
    return {bytes, static_cast<std::size_t>(sqlite3_column_bytes(handle, column))};
}

std::int64_t Database::Statement::number(int column) const {
    return sqlite3_column_int64(handle, column);
}

int Database::Statement::integer(int column) const {
    return sqlite3_column_int(handle, column);
}

Database::Transaction::Transaction(Database& database) : database(database) {
    begin();
}

Database::Transaction::~Transaction() {
    if (isOpen) sqlite3_exec(database.connection, "ROLLBACK", nullptr, nullptr, nullptr);
}

void Database::Transaction::begin() {
    Statement(database, "BEGIN IMMEDIATE").step();
    isOpen = true;
}

void Database::Transaction::commit() {
    Statement(database, "COMMIT").step();
    isOpen = false;
}

void Database::Transaction::commitAndContinue() {
    commit();
    begin();
}
