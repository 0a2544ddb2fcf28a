#pragma once

#include <functional>
#include <optional>

// Returns the city that the player has conquered since they last saw the map on this device or, if they never
// did, since their login. If there are several, returns the last one that has a button. Also records that the
// player has now seen all of them.
std::optional<int> takeNewlyConqueredCity(int cityCount, const std::function<bool(int city)>& hasButton);
