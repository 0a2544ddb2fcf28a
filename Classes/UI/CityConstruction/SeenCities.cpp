// Stores on the device which cities were conquered when the player last saw the map.
#include "UI/CityConstruction/SeenCities.h"

#include <algorithm>
#include <string>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/GuestKey.h"
#include "Tools/Settings.h"
#include "engine/io/KeyValueStore.h"

namespace {

// The stored text has one of these characters for each city.
constexpr char conquered = '1', notConquered = '0';

std::string keyOfPlayer() {
    return "free cities of " + GuestKey::alias(CGameData::getInstance()->myMaster->uid);
}

std::string keyOfSeenCities() {
    return keyOfPlayer() + " at " + Settings::current().world();
}

std::string loadSeenCities() {
    auto* store = KeyValueStore::getInstance();
    // An older version stored a single text for all servers.
    const std::string oldText = store->getString(keyOfPlayer());
    return store->getString(keyOfSeenCities(), oldText);
}

void saveSeenCities(const std::string& seen) {
    auto* store = KeyValueStore::getInstance();
    if (seen != store->getString(keyOfSeenCities())) store->setString(keyOfSeenCities(), seen);
}

}  // namespace

std::optional<int> takeNewlyConqueredCity(int cityCount, const std::function<bool(int city)>& hasButton) {
    auto* game = CGameData::getInstance();
    const std::string seenBefore = loadSeenCities();
    auto wasConquered = [&](size_t city) {
        if (city < seenBefore.size()) return seenBefore[city] == conquered;
        return std::ranges::count(game->freeCitiesAtLogin, std::to_string(city)) > 0;
    };
    std::string seenNow;
    std::optional<int> newlyConquered;
    for (int city = 0; city < cityCount; ++city) {
        const bool isConquered = game->IsCityConquered(std::to_string(city));
        seenNow += isConquered ? conquered : notConquered;
        const bool isNew = isConquered && !wasConquered(static_cast<size_t>(city));
        if (isNew && hasButton(city)) newlyConquered = city;
    }
    saveSeenCities(seenNow);
    return newlyConquered;
}
