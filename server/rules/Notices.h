#pragma once

#include "store/Tables.h"

// Returns the pages of the notice board: those from the table "server", and one about the card packs.
Json notices(const Tables& tables);
