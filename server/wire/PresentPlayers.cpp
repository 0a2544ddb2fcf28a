// The players who are online. Stores only when they sent their last request and what their client knows.
#include "wire/PresentPlayers.h"

#include <algorithm>
#include <vector>

namespace {

constexpr Seconds presenceTime = 600;  // how long a player counts as online after a request
constexpr std::size_t maxPlayers = 10'000;

}  // namespace

bool PresentPlayers::contains(const std::string& uid, Seconds now) const {
    const auto player = players.find(uid);
    return player != players.end() && now <= player->second.lastRequest + presenceTime;
}

const Json& PresentPlayers::knownView(const std::string& uid) const {
    static const Json nothing;
    const auto player = players.find(uid);
    return player == players.end() ? nothing : player->second.knownView;
}

void PresentPlayers::removeSilent(Seconds now) {
    std::erase_if(players, [&](const auto& player) { return !contains(player.first, now); });
    if (players.size() > maxPlayers) limitNumber();
}

// Removes the players who have been silent the longest. They are added again with their next request.
void PresentPlayers::limitNumber() {
    std::vector<Seconds> times;
    for (const auto& [uid, presence] : players) times.push_back(presence.lastRequest);
    const auto oldestToKeep = times.end() - maxPlayers;
    std::ranges::nth_element(times, oldestToKeep);
    std::erase_if(players, [&](const auto& player) { return player.second.lastRequest < *oldestToKeep; });
}
