#pragma once

#include <filesystem>
#include <optional>
#include <set>
#include <string>

#include "store/FolderWatch.h"
#include "store/Json.h"

// The update packages of a folder, served as zip files.
//
// "update_<version>" brings the resources of that version, "language_<code>" the texts of a language. Each
// lies there as a folder, which is zipped when it is first asked for, or as a finished "<name>.zip". The
// client cuts the top folder off every path, so the folder itself is the first entry of its zip.
//
// A zip knows the names, sizes, times and rights of the files that it was made of, and is made again when
// they are others: a corrected file may have kept its old time.
class Packages {
public:
    // Zips that are made go to `made`.
    Packages(std::filesystem::path folder, std::filesystem::path made);

    // The file behind a package's name, such as "language_en.zip"; nothing for an unknown one, and for one
    // that cannot be packed, which the log tells.
    std::optional<std::filesystem::path> find(const std::string& name) const;

    // The members of the notice reply that tell of newer packages, for a client with this version: up to the
    // first that cannot be packed.
    void describeUpdates(const std::string& version, Json& reply) const;

private:
    std::optional<std::filesystem::path> pack(const std::string& name) const;  // throws what is in its way
    std::set<int> versions() const;

    std::filesystem::path folder, made;
    mutable FolderWatch watch;
    mutable std::set<std::string> current;  // zips that were tested or compared since the last change
};
