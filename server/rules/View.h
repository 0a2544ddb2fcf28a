#pragma once

#include "store/Json.h"
#include "store/Player.h"
#include "store/Tables.h"

// What a player's own client is shown of him. Two views, taken before and after a request, tell what changed.

// All members by name; cards and teams are objects, as in an update.
Json viewOf(const Player& player, const Tables& tables, Seconds now);
// The members that differ, in the form of "update_userInfo".
Json changesBetween(const Json& before, const Json& after);
// Gold, diamonds, souls, items and stamina, in the same form.
Json pursesIn(const Json& view);
// The view in the form of the login reply's "user_info", where cards and teams are lists.
Json fullForm(const Json& view, const Player& player);

Json timingBoxes(const Player& player, Seconds now);
