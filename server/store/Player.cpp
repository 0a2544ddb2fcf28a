/*
 * Looks up a player's cities and counts, where a missing name is a normal case, and converts
 * players to and from JSON through `record`.
 */
#include "store/Player.h"

#include "store/Record.h"

bool Player::isConquered(const std::string& city) const {
    const auto found = cities.find(city);
    // A city without an entry counts as not conquered.
    return found != cities.end() && found->second.status == City::conquered;
}

int countOf(const std::map<std::string, int>& counts, const std::string& name) {
    const auto found = counts.find(name);
    return found == counts.end() ? 0 : found->second;
}

Json toJson(const Player& player) {
    return record::write(player);
}

std::string toText(const Player& player) {
    return record::writeBriefly(player).write();
}

Player toPlayer(const Json& json) {
    Player player;
    record::read(json, player);
    return player;
}
