#pragma once

#include <condition_variable>
#include <mutex>
#include <thread>

struct sqlite3;

// Moves the write-ahead log of SQLite into the database file in a separate thread, so that requests do not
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
    void moveLog(sqlite3* connection);
    void work();

    sqlite3* ownConnection;
    sqlite3* writer;
    std::mutex moving;  // held while the log is being moved

    std::mutex guard;  // of the two flags
    std::condition_variable wake;
    bool isMoveWanted = false, isEnding = false;
    std::thread thread;
};
