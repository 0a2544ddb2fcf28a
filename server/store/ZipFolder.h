#pragma once

#include <filesystem>

// Zips a folder, unless the zip already contains the same files. Throws std::runtime_error or
// std::filesystem::filesystem_error if a file cannot be read or written.
void zipFolder(const std::filesystem::path& folder, const std::filesystem::path& zip);
