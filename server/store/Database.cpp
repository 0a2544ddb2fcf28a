#include "store/Database.h"

#include <sqlite3.h>

#include <condition_variable>
#include <mutex>
#include <thread>

namespace {

// The write-ahead log is moved into the database file when it has more than `checkpointPages` pages. If the
// disk is too slow and the log exceeds `maxLogPages`, the next commit waits for it.
constexpr int checkpointPages = 1000, maxLogPages = 16000;

constexpr int lockTimeout = 5000;  // milliseconds; another program may be reading or editing the database

sqlite3* open(const std::filesystem::path& file) {
    std::filesystem::create_directories(file.parent_path());
    sqlite3* connection = nullptr;
    if (sqlite3_open(file.c_str(), &connection) == SQLITE_OK) return connection;
    const std::string why = sqlite3_errmsg(connection);
    sqlite3_close(connection);
    throw std::runtime_error("Cannot open " + file.string() + ": " + why);
}

// Moves as many pages as possible from the write-ahead log into the database file. The others stay in the log
// until the next time.
void moveLog(sqlite3* connection) {
    sqlite3_wal_checkpoint_v2(connection, nullptr, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr);
}

}  // namespace

// Moves the write-ahead log into the database file in a separate thread, so that requests do not wait for the
// disk.
class Database::Checkpointer {
public:
    Checkpointer(const std::filesystem::path& file, sqlite3* writer)
        : writer(writer), connection(open(file)) {
        sqlite3_exec(connection, "PRAGMA journal_mode = WAL", nullptr, nullptr, nullptr);
        thread = std::thread([this] { work(); });
        sqlite3_wal_hook(writer, onCommit, this);
    }
    ~Checkpointer() {
        sqlite3_wal_hook(writer, nullptr, nullptr);
        wakeFor(isEnding);
        thread.join();
        sqlite3_close(connection);
    }
    Checkpointer(const Checkpointer&) = delete;
    Checkpointer& operator=(const Checkpointer&) = delete;

private:
    static int onCommit(void* checkpointer, sqlite3* writer, const char*, int logPages) {
        auto& self = *static_cast<Checkpointer*>(checkpointer);
        if (logPages > maxLogPages) moveLog(writer);
        if (logPages > checkpointPages) self.wakeFor(self.isWanted);
        return SQLITE_OK;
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
            moveLog(connection);
            lock.lock();
        }
    }

    sqlite3* writer;
    sqlite3* connection;  // used by the thread
    std::mutex guard;
    std::condition_variable called;
    bool isWanted = false, isEnding = false;
    std::thread thread;
};

Database::Database(const std::filesystem::path& file) : connection(open(file)) {
    sqlite3_busy_timeout(connection, lockTimeout);
    run("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;");
    checkpointer = std::make_unique<Checkpointer>(file, connection);
}

Database::~Database() {
    checkpointer = nullptr;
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

sqlite3_stmt* Database::takeStatement(const char* sql) {
    if (const auto unused = unusedStatements.extract(sql)) return unused.mapped();
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v2(connection, sql, -1, &statement, nullptr) != SQLITE_OK) fail();
    return statement;
}

void Database::keepStatement(const char* sql, sqlite3_stmt* statement) {
    sqlite3_reset(statement);
    const bool isKept = unusedStatements.emplace(sql, statement).second;
    if (!isKept) sqlite3_finalize(statement);  // the same SQL was in use twice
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
