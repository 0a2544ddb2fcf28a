// Moves a panel that is larger than the screen. One finger drags it, two fingers scale it, and after a quick
// swipe it glides on.
#include "UI/CityConstruction/MapMotion.h"

#include <algorithm>

#include "engine/scene/Director.h"

namespace {

constexpr float smallestScale = 0.7f, largestScale = 4;
// Only swipes of these lengths make the map glide. After all others, the map stays where the finger has left
// it.
constexpr float shortestSwipe = 100, longestSwipe = 600;
constexpr float lengthForFullSpeed = 400;
constexpr float fullGlideDistance = 40;  // in the first frame, at full speed
constexpr float speedKeptPerFrame = 0.9f, shortestGlideDistance = 3;

// Returns the part of a swipe's length that counts for the speed of the map. Only fast swipes count in full.
// Slower swipes count as short ones, whatever their length, and very slow swipes do not count at all.
float effectiveLength(float length, float seconds) {
    constexpr float fastSeconds = 0.3f, slowSeconds = 0.6f, verySlowSeconds = 1.2f;
    constexpr float lengthIfMedium = 100, lengthIfSlow = 50;
    if (seconds <= fastSeconds) return length;
    if (seconds <= slowSeconds) return lengthIfMedium;
    return seconds < verySlowSeconds ? lengthIfSlow : 0;
}

}  // namespace

// Returns the position closest to `place` at which the panel covers the whole screen. If the panel is too
// small for that, it covers the right and upper edges. The position is that of the anchor, which
// `setFixedPoint` moves.
Vec2 MapMotion::covering(Vec2 place) const {
    const Size map = panel->getBoundingBox().size, screen = Director::getInstance()->getVisibleSize();
    const Vec2 anchor = panel->getAnchorPoint();
    auto closestCovering = [](float position, float mapLength, float anchorPart, float screenLength) {
        const float highest = mapLength * anchorPart, lowest = highest - mapLength + screenLength;
        return std::max(std::min(position, highest), lowest);  // `clamp` fails if the map is too small
    };
    return {closestCovering(place.x, map.width, anchor.x, screen.width),
            closestCovering(place.y, map.height, anchor.y, screen.height)};
}

void MapMotion::drag(Vec2 distance) {
    if (panel) panel->setPosition(covering(panel->getPosition() + distance));
}

// Makes this place on the screen the centre of scaling. The panel does not move; only its anchor does.
void MapMotion::setFixedPoint(Vec2 place) {
    const Rect map = panel->getBoundingBox();
    panel->setAnchorPoint(
        {(place.x - map.getMinX()) / map.size.width, (place.y - map.getMinY()) / map.size.height});
    panel->setPosition(place);
}

void MapMotion::pinch(Vec2 first, Vec2 second, Vec2 firstBefore, Vec2 secondBefore) {
    if (!panel) return;
    const float distanceBefore = firstBefore.distance(secondBefore);
    const float ratio = distanceBefore > 0 ? first.distance(second) / distanceBefore : 1;
    const Vec2 centre = (first + second) / 2;
    setFixedPoint(centre);
    panel->setScale(std::clamp(panel->getScale() * ratio, smallestScale, largestScale));
    panel->setPosition(covering(centre));
}

void MapMotion::swipe(Vec2 from, Vec2 to, float seconds) {
    const float length = from.distance(to);
    if (length <= shortestSwipe || length >= longestSwipe) return;
    glideDirection = (to - from) / length;
    glideDistance = fullGlideDistance * std::min(effectiveLength(length, seconds), lengthForFullSpeed) /
                    lengthForFullSpeed;
}

// Moves the map on after a swipe. Call this in every frame.
void MapMotion::glide() {
    if (!panel || glideDistance <= 0) return;
    const Vec2 from = panel->getPosition();
    drag(glideDirection * glideDistance);
    const bool isAlmostStill = from.distance(panel->getPosition()) <= shortestGlideDistance;
    glideDistance = isAlmostStill ? 0 : glideDistance * speedKeptPerFrame;
}

void MapMotion::stop() {
    glideDistance = 0;
}
