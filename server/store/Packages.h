#pragma once

#include <filesystem>
#include <optional>
#include <set>
#include <string>

#include "store/FolderWatch.h"
#include "store/Json.h"

// The update packages in a folder, served as zip files.
//
// "update_<version>" contains the resources of that version, "language_<code>" the texts of a language. Each
// of them is either a folder, which is zipped at the first request, or a ready-made "<name>.zip". The client
// removes the top folder from every path, so the first entry of a zip is this folder itself.
//
// The zip's comment is a checksum of the names, sizes, times and permissions of the packed files. If it no
// longer matches, the folder is zipped again. The time alone is not enough, because a corrected file may have
// kept its old time.
class Packages {
public:
    // `zips` is the folder for new zip files.
    Packages(std::filesystem::path folder, std::filesystem::path zips);

    // Returns the file for a package name, such as "language_en.zip". Returns nothing if the package does not
    // exist or cannot be packed, and logs the second case.
    std::optional<std::filesystem::path> find(const std::string& name) const;

    // Adds the packages that are newer than the client's version to the reply of the "notice" request. Stops
    // before the first one that cannot be packed.
    void describeUpdates(const std::string& version, Json& reply) const;

private:
    std::optional<std::filesystem::path> pack(const std::string& name) const;
    void packFolder(const std::filesystem::path& source, const std::filesystem::path& zip) const;
    std::set<int> versions() const;

    std::filesystem::path folder, zips;
    // Checking a package takes time, so it is checked only once after each change in the folder.
    mutable FolderWatch watch;
    mutable std::set<std::string> upToDate;  // names of packages that have been checked
};
