#pragma once

#include "store/Tables.h"

// The pages of the notice board: those of the table "server", and what is in the packs.
Json notices(const Tables& tables);
