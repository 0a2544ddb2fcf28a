#pragma once

#include <condition_variable>
#include <mutex>
#include <thread>

struct sqlite3;

// Copies the write-ahead log of SQLite into the database file in a separate thread, so that requests do not
// wait for the disk.
class Checkpointer {
public:
    // `ownConnection` is used by the thread and closed at the end. `writer` is the connection whose commits
    // fill the log.
    Checkpointer(sqlite3* ownConnection, sqlite3* writer);
    ~Checkpointer();
    Checkpointer(const Checkpointer&) = delete;
    Checkpointer& operator=(const Checkpointer&) = delete;

private:
    static int onCommit(void* checkpointer, sqlite3* writer, const char* database, int logPages);
    void copyLog(sqlite3* connection);
    void work();

    sqlite3* ownConnection;
    sqlite3* writer;
    std::mutex copying;  // held while the log is being copied

    std::mutex guard;  // protects the two flags
    std::condition_variable wake;
    bool isCopyWanted = false, isEnding = false;
    std::thread thread;
};
