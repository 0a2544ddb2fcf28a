#pragma once

#include "store/Json.h"
#include "store/Player.h"
#include "store/Tables.h"

// The player as shown to their own client. The difference between two views, before and after a request,
// tells the client what has changed (see Changes.h).

// Returns the whole player in the format of "update_userInfo": cards and teams are objects.
Json viewOf(const Player& player, const Tables& tables, Seconds now);
// Returns money, items, level and stamina in the format of "update_userInfo".
Json pursesIn(const Json& view);
// Converts a view to the "user_info" of the login reply. There, cards and teams are lists, and some members
// are missing because another part of the reply contains them.
Json userInfo(const Json& view, const Player& player);

// Returns the chests in the client's format.
Json timingBoxes(const Player& player, Seconds now);
