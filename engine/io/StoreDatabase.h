#pragma once

#include <string>

struct sqlite3;

namespace engine {

// Opens the file of the `KeyValueStore` and creates it if necessary. Returns null if another copy of the game
// has locked the file, or if there is no file and none can be created.
sqlite3* openStoreDatabase(const std::string& path);

bool isCorrupt(int result);  // `result` is an error code of SQLite

// Renames a corrupt file, so that a new one can be created in its place. Returns false on failure.
bool putAside(const std::string& path);

}  // namespace engine
