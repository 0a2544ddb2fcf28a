#pragma once

#include <sys/mount.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string>

// A small disk mounted on a folder, to test a full disk. Converts to false if mounting failed, for example
// without root.
class SmallDisk {
public:
    SmallDisk(std::filesystem::path folder, const std::string& size) : folder(std::move(folder)) {
        std::filesystem::create_directories(this->folder);
        isThere = mount("tmpfs", this->folder.c_str(), "tmpfs", 0, ("size=" + size).c_str()) == 0;
    }
    ~SmallDisk() {
        if (isThere) umount2(folder.c_str(), MNT_DETACH);
    }
    SmallDisk(const SmallDisk&) = delete;
    SmallDisk& operator=(const SmallDisk&) = delete;
    explicit operator bool() const { return isThere; }

    void fill() const { fillExcept(0); }
    // Leaves this many bytes free.
    void fillExcept(size_t free) const {
        std::filesystem::remove(filler());
        const size_t room = std::filesystem::space(folder).available;
        std::ofstream(filler(), std::ios::binary) << std::string(room - std::min(free, room), 'x');
    }
    void empty() const { std::filesystem::remove(filler()); }
    void allowOnlyReading() const {
        mount(nullptr, folder.c_str(), nullptr, MS_REMOUNT | MS_RDONLY, nullptr);
    }

    const std::filesystem::path folder;

private:
    std::filesystem::path filler() const { return folder / "photos"; }

    bool isThere = false;
};
