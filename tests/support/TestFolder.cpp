/*
 * Writes and reads whole files in binary mode, so that no line ending is converted.
 */
#include "TestFolder.h"

#include <fstream>
#include <iterator>

void TestFolder::write(const std::string& name, const std::string& bytes) const {
    std::filesystem::create_directories((path / name).parent_path());
    // The stream is a temporary, so the file is closed when this statement ends.
    std::ofstream(path / name, std::ios::binary) << bytes;
}

std::string contentOf(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}
