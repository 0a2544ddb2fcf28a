// Writes to a temporary file and renames it when it is complete, so that a crash cannot damage the old file.
#include "Updater/NewFile.h"

#include <cstdio>

NewFile::NewFile(const std::string& path)
    : path(path), unfinished(path + ending), file(unfinished, std::ios::binary | std::ios::trunc) {}

NewFile::~NewFile() {
    if (!unfinished.empty()) std::remove(unfinished.c_str());
}

bool NewFile::write(const char* bytes, size_t size) {
    return bool(file.write(bytes, static_cast<std::streamsize>(size)));
}

bool NewFile::finish() {
    file.close();
    if (!file || std::rename(unfinished.c_str(), path.c_str()) != 0) return false;
    unfinished.clear();
    return true;
}
