#include "store/FolderWatch.h"

#include <sys/inotify.h>
#include <unistd.h>

#include <cerrno>
#include <utility>

namespace fs = std::filesystem;

FolderWatch::~FolderWatch() {
    if (events >= 0) close(events);
}

bool FolderWatch::hasChanged() {
    if (events >= 0 && !hasEvents()) return false;
    startWatching();
    return true;
}

bool FolderWatch::hasEvents() const {
    alignas(inotify_event) char buffer[4096];
    return read(events, buffer, sizeof buffer) > 0;
}

// Starts again after each change, because there may be new subfolders.
void FolderWatch::startWatching() {
    if (events >= 0) close(events);
    events = inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
    const auto watch = [this](const fs::path& one) {
        constexpr std::uint32_t changes =
            IN_CREATE | IN_DELETE | IN_MOVE | IN_CLOSE_WRITE | IN_ATTRIB | IN_DELETE_SELF | IN_MOVE_SELF;
        return inotify_add_watch(events, one.c_str(), changes) >= 0;
    };
    bool isComplete = events >= 0 && watch(folder);
    // Each folder is watched before its content is listed, so that no change is missed in between. Folders
    // that the server may not read are left out. If their permissions change, the watch on the parent folder
    // notices it.
    using Walk = fs::recursive_directory_iterator;
    std::error_code error, ignored;
    for (Walk entry(folder, fs::directory_options::skip_permission_denied, error);
         isComplete && entry != Walk(); entry.increment(error))
        isComplete = !entry->is_directory(ignored) || watch(entry->path()) || errno == EACCES;
    isComplete = isComplete && !error;
    if (!isComplete && events >= 0) {
        close(events);
        events = -1;
    }
}
