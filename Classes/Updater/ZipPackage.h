#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "Updater/DiskTools.h"

class NewFile;

// A downloaded zip package. The constructor opens the file, the destructor closes it.
class ZipPackage {
public:
    // The size limit of a package, both as a download and after unpacking. A few kilobytes can unpack to any
    // size, which would fill the player's disk.
    static constexpr std::uint64_t maxBytes = 1'000'000'000;

    explicit ZipPackage(const std::string& path);
    ~ZipPackage();
    ZipPackage(const ZipPackage&) = delete;
    ZipPackage& operator=(const ZipPackage&) = delete;

    // Unpacks all files into a folder, which must end with "/". Returns false if the package is damaged,
    // unsafe or too large, or if a file cannot be written. Unless `keepRoot` is true, the package's top
    // folder is removed from the names of its files.
    bool unpackTo(const std::string& folder, bool keepRoot);

    WriteTrouble trouble = WriteTrouble::None;  // the reason why a file could not be written

    // The last entry that was unpacked, and the total number of entries.
    std::string currentEntry;
    size_t entryIndex = 0, entryCount = 0;

private:
    std::optional<std::vector<std::string>> readNames();
    bool unpackEntry(const std::string& target);
    bool copyEntry(NewFile& file);
    bool reportNotWritten();  // sets `trouble` and returns false

    std::string path;
    void* zip;  // null if the file cannot be opened
};
