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
    if (events >= 0 && !hasNews()) return false;
    begin();
    return true;
}

bool FolderWatch::hasNews() const {
    alignas(inotify_event) char buffer[4096];
    return read(events, buffer, sizeof buffer) > 0;
}

// All anew after each change: folders may have come.
void FolderWatch::begin() {
    if (events >= 0) close(events);
    events = inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
    const auto watch = [this](const fs::path& one) {
        constexpr std::uint32_t changes =
            IN_CREATE | IN_DELETE | IN_MOVE | IN_CLOSE_WRITE | IN_ATTRIB | IN_DELETE_SELF | IN_MOVE_SELF;
        return inotify_add_watch(events, one.c_str(), changes) >= 0;
    };
    bool isWhole = events >= 0 && watch(folder);
    // Each folder is watched before its content is listed: what comes in between is noticed. A closed one
    // shows nothing, and the folder around it tells when it is opened.
    using Walk = fs::recursive_directory_iterator;
    std::error_code trouble, isUnknown;
    for (Walk entry(folder, fs::directory_options::skip_permission_denied, trouble);
         isWhole && entry != Walk(); entry.increment(trouble))
        isWhole = !entry->is_directory(isUnknown) || watch(entry->path()) || errno == EACCES;
    isWhole = isWhole && !trouble;
    if (!isWhole && events >= 0) close(std::exchange(events, -1));
}
