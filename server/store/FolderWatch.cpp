#include "store/FolderWatch.h"

#include <sys/inotify.h>
#include <unistd.h>

#include <utility>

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
    const auto watch = [this](const std::filesystem::path& one) {
        constexpr std::uint32_t changes =
            IN_CREATE | IN_DELETE | IN_MOVE | IN_CLOSE_WRITE | IN_ATTRIB | IN_DELETE_SELF | IN_MOVE_SELF;
        return inotify_add_watch(events, one.c_str(), changes) >= 0;
    };
    bool isWhole = events >= 0 && watch(folder);
    // Each folder is watched before its content is listed: what comes in between is noticed.
    if (isWhole) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
            isWhole = isWhole && (!entry.is_directory() || watch(entry.path()));
    }
    if (!isWhole && events >= 0) close(std::exchange(events, -1));
}
