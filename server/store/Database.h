#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <stdexcept>
#include <string>
#include <unordered_map>

class Checkpointer;
struct sqlite3;
struct sqlite3_stmt;

// An SQLite database. All functions throw std::runtime_error if SQLite reports an error.
class Database {
public:
    // Opens the file, or creates it and its folder.
    explicit Database(const std::filesystem::path& file);
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    // Thrown if the disk is full or the file is read-only.
    struct WriteError : std::runtime_error {
        using std::runtime_error::runtime_error;
    };

    // A prepared statement. Parameters are bound in order, and columns are read by their index.
    class Statement {
    public:
        // `sql` must be a string literal, because the database caches the prepared statement under the
        // address of this text.
        Statement(Database& database, const char* sql)
            : database(database), sql(sql), handle(database.takeStatement(sql)) {}
        ~Statement() { database.keepStatement(sql, handle); }
        Statement(const Statement&) = delete;
        Statement& operator=(const Statement&) = delete;

        // Binds the next parameter.
        Statement& with(const std::string& text);
        Statement& with(std::int64_t number);
        // Runs the statement, or reads its next row. Returns false after the last row.
        bool step();

        std::string text(int column) const;
        std::int64_t number(int column) const;
        int integer(int column) const;

    private:
        Database& database;
        const char* sql;
        sqlite3_stmt* handle;
        int bound = 0;
    };

    // A transaction. It is rolled back unless `commit` is called.
    class Transaction {
    public:
        explicit Transaction(Database& database);
        ~Transaction();
        Transaction(const Transaction&) = delete;
        Transaction& operator=(const Transaction&) = delete;

        void commit();
        // Commits all changes so far and starts the next transaction.
        void commitAndContinue();

    private:
        void begin();

        Database& database;
        bool isOpen = false;
    };

    // Runs one or more statements without parameters and results.
    void run(const char* sql);
    std::int64_t lastId() const;  // of the row that was inserted last
    bool hasChangedARow() const;  // refers to the last INSERT, UPDATE or DELETE

private:
    sqlite3_stmt* takeStatement(const char* sql);
    void keepStatement(const char* sql, sqlite3_stmt* statement);
    [[noreturn]] void fail() const;

    sqlite3* connection;
    std::unordered_map<const char*, sqlite3_stmt*> unusedStatements;  // by the address of their SQL
    std::unique_ptr<Checkpointer> checkpointer;
};
