// Notices changes in a folder and its subfolders with inotify, which reports them as events. While the folder
// cannot be watched, `hasChanged` always returns true.
#include "store/FolderWatch.h"

#include <sys/inotify.h>
#include <unistd.h>

#include <cerrno>

namespace fs = std::filesystem;

FolderWatch::~FolderWatch() {
    stopWatching();
}

bool FolderWatch::hasChanged() {
    const bool isWatching = inotify >= 0;
    if (isWatching && !hasEvents()) return false;
    // The watch starts again after each change, because there may be new subfolders. No change is missed in
    // between, because the caller reads the folder after this call.
    stopWatching();
    startWatching();
    return true;
}

// Returns true only once for the same events, because reading the events removes them.
bool FolderWatch::hasEvents() {
    alignas(inotify_event) char buffer[4096];
    return read(inotify, buffer, sizeof buffer) > 0;
}

void FolderWatch::startWatching() {
    inotify = inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
    if (inotify >= 0 && !watchAllFolders()) stopWatching();
}

void FolderWatch::stopWatching() {
    if (inotify >= 0) close(inotify);
    inotify = -1;
}

// Returns false if a folder cannot be watched, for example because the system has a limit.
bool FolderWatch::watchAllFolders() const {
    // Each folder is watched before its content is listed, so that no change is missed in between.
    if (!watch(folder)) return false;
    std::error_code error;
    fs::recursive_directory_iterator entry(folder, fs::directory_options::skip_permission_denied, error);
    for (; !error && entry != fs::end(entry); entry.increment(error)) {
        std::error_code ignored;
        if (!entry->is_directory(ignored)) continue;
        const bool isWatched = watch(entry->path());
        // Skips folders that the server may not read. If their permissions change, the watch on the parent
        // folder notices it.
        if (!isWatched && errno != EACCES) return false;
    }
    return !error;
}

// Watches a single folder, without its subfolders.
bool FolderWatch::watch(const fs::path& path) const {
    constexpr std::uint32_t changes =
        IN_CREATE | IN_DELETE | IN_MOVE | IN_CLOSE_WRITE | IN_ATTRIB | IN_DELETE_SELF | IN_MOVE_SELF;
    return inotify_add_watch(inotify, path.c_str(), changes) >= 0;
}
