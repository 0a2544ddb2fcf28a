#pragma once

#include "store/Json.h"

// Compares two views of a player, as returned by `viewOf`. Returns the changed members in the format of
// "update_userInfo". Removed members are skipped, because a reply can only add or replace members.
Json changesBetween(const Json& before, const Json& after);
