#pragma once

#include "store/Json.h"
#include "store/Player.h"
#include "store/Tables.h"

// The player as shown to their own client. The difference between two views, before and after a request,
// tells the client what has changed.

// Returns all members by name. Cards and teams are objects, as in "update_userInfo".
Json viewOf(const Player& player, const Tables& tables, Seconds now);
// Returns the changed members in the format of "update_userInfo".
Json changesBetween(const Json& before, const Json& after);
// Returns money, items, level and stamina in the same format.
Json pursesIn(const Json& view);
// Converts a view to the "user_info" of the login reply, in which cards and teams are lists.
Json fullForm(const Json& view, const Player& player);

Json timingBoxes(const Player& player, Seconds now);
