#pragma once

#include <filesystem>

// Notices changes in a folder and its subfolders.
class FolderWatch {
public:
    explicit FolderWatch(std::filesystem::path folder) : folder(std::move(folder)) {}
    ~FolderWatch();
    FolderWatch(const FolderWatch&) = delete;
    FolderWatch& operator=(const FolderWatch&) = delete;

    // True if the folder has changed since the last call. Also true on the first call, and always if the
    // system cannot watch the folder.
    bool hasChanged();

private:
    bool hasEvents();
    void startWatching();
    void stopWatching();
    bool watchAllFolders() const;
    bool watch(const std::filesystem::path& path) const;

    std::filesystem::path folder;
    int inotify = -1;  // the file descriptor, or -1 if not all subfolders are watched
};
