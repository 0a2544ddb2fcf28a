#pragma once

#include <array>

#include "Forward.h"
#include "Parse/ConfigTable.h"

// The seventeen tables that a login reply brings, under their names there and in the key-value store.
struct NamedTable {
    const char* replyName;
    const char* cacheKey;
    ConfigTable* table;
};
std::array<NamedTable, 17> configTables();

// Takes over what the reply's "data" brought: the tables in it, and the version that they all have now. A
// table that it left out stays as it was.
void readConfigTables(Json data);
