/*
 * Opens an SQLite connection of its own to players.db in the server's data folder. The constructor
 * opens the handle, the SQL helpers share it and the destructor closes it.
 */
#pragma once

#include <gtest/gtest.h>
#include <sqlite3.h>

#include "TestServer.h"

// The server's database, opened by a test to look at it or to damage it.
class TestDatabase {
public:
    explicit TestDatabase(const TestServer& server) {
        EXPECT_EQ(sqlite3_open(fileOf(server).c_str(), &database), SQLITE_OK);
    }
    ~TestDatabase() { sqlite3_close(database); }
    // A copy would close the same handle a second time.
    TestDatabase(const TestDatabase&) = delete;
    TestDatabase& operator=(const TestDatabase&) = delete;

    static std::filesystem::path fileOf(const TestServer& server) { return server.data.path / "players.db"; }

    void run(const std::string& sql) {
        EXPECT_EQ(sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr), SQLITE_OK)
            << sqlite3_errmsg(database);
    }
    // The table name becomes part of the SQL text, because SQLite cannot bind a name as a
    // parameter.
    int rowsIn(const std::string& table) {
        sqlite3_stmt* count = nullptr;
        sqlite3_prepare_v2(database, ("SELECT count(*) FROM " + table).c_str(), -1, &count, nullptr);
        EXPECT_EQ(sqlite3_step(count), SQLITE_ROW);
        const int rows = sqlite3_column_int(count, 0);
        sqlite3_finalize(count);
        return rows;
    }

private:
    sqlite3* database = nullptr;
};
