/*
 * Builds the package as a real file in a temporary folder, because minizip writes to a path here,
 * and returns its bytes.
 */
#pragma once

#include <minizip/zip.h>

#include <string>
#include <utility>
#include <vector>

#include "TestFolder.h"

using ZipEntries = std::vector<std::pair<std::string, std::string>>;  // names and contents

// Returns a zip package in which the files are not compressed.
inline std::string zipped(const ZipEntries& entries) {
    const TestFolder folder;
    const std::string path = folder.path / "zip";
    const zipFile zip = zipOpen(path.c_str(), APPEND_STATUS_CREATE);
    for (const auto& [name, content] : entries) {
        // Method 0 stores the content as it is.
        zipOpenNewFileInZip(zip, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, 0, 0);
        zipWriteInFileInZip(zip, content.data(), static_cast<unsigned>(content.size()));
        zipCloseFileInZip(zip);
    }
    // Closing writes the directory at the end of the package, so the file must not be read before.
    zipClose(zip, nullptr);
    return contentOf(path);
}
