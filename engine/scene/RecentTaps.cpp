// Recognises accidental second taps. Example: a double tap on "Close" closes a box with the first tap. The
// second tap must not press the button behind the box, because that button has only just become reachable.
#include "engine/scene/RecentTaps.h"

#include <algorithm>

namespace engine {
namespace {

// A touch counts as a second tap if it begins within this time after the end of another tap, and within this
// distance of that tap.
constexpr float secondTapSeconds = 0.6f;
constexpr float secondTapDistance = 80;  // points

}  // namespace

// --- The listeners at the first tap

ListenersAtTouch::ListenersAtTouch(Vec2 position, const TouchListeners& all) : position(position) {
    for (const auto& attached : all) {
        // Temporary messages do not count as covers: a player who taps on one means the button below it, so
        // the second tap may reach that button.
        const bool isCover = covers(attached, position) && !attached.listener->isTemporary();
        entries.push_back({.listener = attached.listener.get(), .isCover = isCover});
    }
}

bool ListenersAtTouch::hasBecomeReachable(const TouchListener* listener,
                                          const TouchListeners& current) const {
    const auto entry = std::ranges::find_if(
        entries, [&](const Entry& candidate) { return candidate.listener.get() == listener; });
    const bool isNew = entry == entries.end();
    if (isNew) return true;
    // The entries are sorted from top to bottom. The first tap reached them in this order, until one of them
    // swallowed it.
    const auto index = static_cast<size_t>(entry - entries.begin());
    const bool wasReachable = index < reachedCount;
    if (wasReachable) return false;
    // The listener was covered. It is reachable now if a cover has disappeared.
    return std::any_of(entries.begin(), entry,
                       [&](const Entry& above) { return above.isCover && !stillCovers(above, current); });
}

// A listener that has only stopped swallowing touches has not disappeared, so this does not use `covers`.
bool ListenersAtTouch::stillCovers(const Entry& cover, const TouchListeners& current) const {
    return std::ranges::any_of(current, [&](const auto& attached) {
        return attached.listener == cover.listener.get() && reactsAt(attached, position);
    });
}

// --- The second tap

void RecentTaps::advance(float frameSeconds) {
    currentTime += frameSeconds;
    std::erase_if(taps, [this](const Tap& tap) { return currentTime - tap.endedAt >= secondTapSeconds; });
}

bool RecentTaps::isAccidental(const AttachedTouchListener& touched, Vec2 position,
                              const TouchListeners& current) const {
    if (!reactsAt(touched, position)) return false;
    return std::ranges::any_of(taps, [&](const Tap& tap) {
        const bool isNear = tap.listeners.getPosition().distance(position) <= secondTapDistance;
        return isNear && tap.listeners.hasBecomeReachable(touched.listener, current);
    });
}

void RecentTaps::add(const ListenersAtTouch& listeners, double beganAt, TouchPhase end) {
    // A cancelled tap replaces no other tap. When a box opens, it cancels all touches, but the tap that has
    // opened the box must still be remembered.
    const bool replacesOthers = end == TouchPhase::Ended;
    const auto isOlder = [&](const Tap& tap) { return tap.endedAt < beganAt; };  // false if the taps overlap
    if (replacesOthers) std::erase_if(taps, isOlder);
    taps.push_back({.listeners = listeners, .endedAt = currentTime});
}

}  // namespace engine
