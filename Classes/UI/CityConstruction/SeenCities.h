#pragma once

#include <functional>
#include <optional>

// Returns the city that the player has conquered since they last saw the map on this device, or since the
// login if they have never seen it here. Of several cities, returns the last one that has a button. Marks all
// of them as seen.
std::optional<int> takeNewlyConqueredCity(int cityCount, const std::function<bool(int city)>& hasButton);
