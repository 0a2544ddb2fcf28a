#pragma once

#include <optional>

// Returns the city that the player has conquered since they last saw the map on this device or, if they never
// did, since their login. If there are several, returns the last one. Also records that the player has now
// seen all of them.
std::optional<int> takeNewlyConqueredCity(int cityCount);
