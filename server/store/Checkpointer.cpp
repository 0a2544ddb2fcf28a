// Copies SQLite's write-ahead log into the database file, in a thread of its own. SQLite would do this during
// a commit, and the player whose request has caused the commit would have to wait for the disk.
#include "store/Checkpointer.h"

#include <sqlite3.h>

namespace {

// The thread copies the log when it has more than `pagesForCopy` pages. If the disk is so slow that the log
// exceeds `maxPages`, commits wait until it has been copied.
constexpr int pagesForCopy = 1000, maxPages = 16000;

}  // namespace

Checkpointer::Checkpointer(sqlite3* ownConnection, sqlite3* writer)
    : ownConnection(ownConnection), writer(writer) {
    // Without this, the new connection does not know about the write-ahead log and never copies it.
    sqlite3_exec(ownConnection, "PRAGMA journal_mode = WAL", nullptr, nullptr, nullptr);
    thread = std::thread([this] { work(); });
    sqlite3_wal_hook(writer, onCommit, this);  // replaces the checkpoints that SQLite makes by itself
}

Checkpointer::~Checkpointer() {
    sqlite3_wal_hook(writer, nullptr, nullptr);
    {
        const std::scoped_lock lock(guard);
        isEnding = true;
    }
    wake.notify_one();
    thread.join();
    sqlite3_close(ownConnection);
}

int Checkpointer::onCommit(void* checkpointer, sqlite3* writer, const char*, int logPages) {
    auto& self = *static_cast<Checkpointer*>(checkpointer);
    if (logPages > maxPages) self.copyLog(writer);
    if (logPages > pagesForCopy) {
        const std::scoped_lock lock(self.guard);
        self.isCopyWanted = true;
        self.wake.notify_one();
    }
    return SQLITE_OK;
}

// Copies as many pages as possible into the database file. The other pages stay in the log until the next
// call. A commit waits here while the thread is copying, because SQLite itself would return at once.
void Checkpointer::copyLog(sqlite3* connection) {
    const std::scoped_lock lock(copying);
    sqlite3_wal_checkpoint_v2(connection, nullptr, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr);
}

// Runs in the thread of this object.
void Checkpointer::work() {
    std::unique_lock lock(guard);
    while (true) {
        wake.wait(lock, [this] { return isCopyWanted || isEnding; });
        if (isEnding && !isCopyWanted) return;
        isCopyWanted = false;
        lock.unlock();
        copyLog(ownConnection);
        lock.lock();
    }
}
