#pragma once

#include "store/Database.h"

enum class DatabaseFormat { isNew, first, current };

// Creates all missing tables and columns. Returns the format that the database had before. Call this in a
// transaction, so that an interrupted upgrade is rolled back.
DatabaseFormat updateSchema(Database& database);
