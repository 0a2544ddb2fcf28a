#pragma once

#include "store/Json.h"

// Compares two views of a player, as returned by `viewOf`. Returns the changed members in the format of
// "update_userInfo". Members that have disappeared are left out, because the client cannot remove anything.
Json changesBetween(const Json& before, const Json& after);
