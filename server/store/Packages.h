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
// of them is either a folder, which is zipped at the first request, or a ready-made "<name>.zip".
class Packages {
public:
    // `zips` is the folder for new zip files.
    Packages(std::filesystem::path folder, std::filesystem::path zips);

    // Returns the file of a package, such as "language_en.zip", and packs it first if necessary. Returns
    // nothing if the package does not exist, or if it cannot be packed, which is logged.
    std::optional<std::filesystem::path> provide(const std::string& name) const;

    // Adds the packages that are newer than the client's version to the reply of the "notice" request. Stops
    // before the first one that cannot be packed.
    void describeUpdates(const std::string& version, Json& reply) const;

private:
    std::optional<std::filesystem::path> upToDateZip(const std::string& name) const;
    std::set<int> updateNumbers() const;

    std::filesystem::path folder, zips;
    // Checking whether a zip is up to date takes time, so each package is checked only once after a change in
    // the folder.
    mutable FolderWatch watch;
    mutable std::set<std::string> upToDate;  // the names of packages that were checked after the last change
};
