#pragma once

#include <array>

#include "Forward.h"
#include "Parse/ConfigTable.h"

// A table from the login reply, with its two names: one in the reply and one in the key-value store.
struct NamedTable {
    const char* replyName;
    const char* cacheKey;
    ConfigTable* table;
};
std::array<NamedTable, 17> configTables();

// Reads the tables and their common version from the "data" of a login reply. Tables that the reply does not
// contain stay unchanged.
void readConfigTables(Json data);
