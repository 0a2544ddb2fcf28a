#include "engine/scene/RecentTaps.h"

#include <algorithm>

namespace engine {
namespace {

// A touch counts as a second tap if it begins within this time and this distance of another tap.
constexpr float secondTapSeconds = 0.6f;
constexpr float secondTapDistance = 80;  // points

}  // namespace

ReachableListeners::ReachableListeners(Vec2 position, const TouchListeners& all) : position(position) {
    for (const auto& attached : all) {
        const bool isCover = covers(attached, position) && !attached.listener->isTemporary();
        entries.push_back({.listener = attached.listener.get(), .isCover = isCover});
    }
}

bool ReachableListeners::contain(const TouchListener* listener, const TouchListeners& current) const {
    const auto entry = std::ranges::find_if(
        entries, [&](const Entry& candidate) { return candidate.listener.get() == listener; });
    if (entry == entries.end()) return false;  // the listener is new
    const bool wasOffered = static_cast<size_t>(entry - entries.begin()) < offeredCount;
    if (wasOffered) return true;
    return std::all_of(entries.begin(), entry,
                       [&](const Entry& above) { return !above.isCover || stillCovers(above, current); });
}

bool ReachableListeners::stillCovers(const Entry& cover, const TouchListeners& current) const {
    return std::ranges::any_of(current, [&](const auto& attached) {
        return attached.listener == cover.listener.get() && reactsAt(attached, position);
    });
}

void RecentTaps::advance(float frameSeconds) {
    seconds += frameSeconds;
    std::erase_if(taps, [this](const Tap& tap) { return seconds - tap.endedAt >= secondTapSeconds; });
}

bool RecentTaps::isAccidental(const AttachedTouchListener& touched, Vec2 position,
                              const TouchListeners& current) const {
    if (!reactsAt(touched, position)) return false;
    return std::ranges::any_of(taps, [&](const Tap& tap) {
        const bool isSamePosition = tap.reachable.getPosition().distance(position) <= secondTapDistance;
        return isSamePosition && !tap.reachable.contain(touched.listener, current);
    });
}

void RecentTaps::add(const ReachableListeners& reachable, double beganAt, TouchPhase end) {
    if (end == TouchPhase::Ended) {
        std::erase_if(taps, [&](const Tap& tap) { return tap.endedAt < beganAt; });
    }
    taps.push_back({.reachable = reachable, .endedAt = seconds});
}

}  // namespace engine
