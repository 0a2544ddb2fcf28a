#pragma once

#include <filesystem>

// Notices whatever changes in a folder, at any depth.
class FolderWatch {
public:
    explicit FolderWatch(std::filesystem::path folder) : folder(std::move(folder)) {}
    ~FolderWatch();
    FolderWatch(const FolderWatch&) = delete;
    FolderWatch& operator=(const FolderWatch&) = delete;

    // Since the last call; true the first time, and always where the system cannot watch.
    bool hasChanged();

private:
    bool hasNews() const;
    void begin();

    std::filesystem::path folder;
    int events = -1;  // -1 when not all is watched
};
