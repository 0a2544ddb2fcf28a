// Moves a panel that is larger than the screen. One finger drags it, two fingers scale it, and after a quick
// swipe it glides on.
#include "UI/CityConstruction/MapMotion.h"

#include <algorithm>

#include "engine/scene/Director.h"

namespace {

constexpr float smallestScale = 0.7f, largestScale = 4;
// Only swipes between these lengths make the map glide. After any other swipe, the map stays where it is.
constexpr float shortestSwipe = 100, longestSwipe = 600;
constexpr float fullGlideDistance = 40;  // in the first frame, at full speed
constexpr float speedKeptPerFrame = 0.9f, shortestGlideDistance = 3;

// Returns the speed of the map after a swipe, from 0 to 1. The length only matters if the swipe was fast.
float speedAfterSwipe(float length, float seconds) {
    constexpr float lengthForFullSpeed = 400;
    if (seconds <= 0.3f) return std::min(length / lengthForFullSpeed, 1.f);
    if (seconds <= 0.6f) return 0.25f;
    return seconds < 1.2f ? 0.125f : 0;
}

// Returns the coordinate closest to `place` at which the panel covers the screen in this direction.
float coveringInOneDirection(float place, float panelLength, float anchor, float screenLength) {
    const float highest = panelLength * anchor, lowest = highest - panelLength + screenLength;
    return std::max(std::min(place, highest), lowest);  // `clamp` fails if the panel is too small
}

}  // namespace

Vec2 MapMotion::covering(Vec2 place, float scale) const {
    const Size size = panel->getContentSize() * scale, screen = Director::getInstance()->getVisibleSize();
    const Vec2 anchor = panel->getAnchorPoint();
    return {coveringInOneDirection(place.x, size.width, anchor.x, screen.width),
            coveringInOneDirection(place.y, size.height, anchor.y, screen.height)};
}

void MapMotion::drag(Vec2 distance) {
    panel->setPosition(covering(panel->getPosition() + distance, panel->getScale()));
}

// Makes this place on the screen the centre of scaling. The panel does not move; only its anchor does.
void MapMotion::setFixedPoint(Vec2 place) {
    const Rect map = panel->getBoundingBox();
    panel->setAnchorPoint(
        {(place.x - map.getMinX()) / map.size.width, (place.y - map.getMinY()) / map.size.height});
    panel->setPosition(place);
}

void MapMotion::pinch(Vec2 first, Vec2 second, Vec2 firstBefore, Vec2 secondBefore) {
    const float distanceBefore = firstBefore.distance(secondBefore);
    const float ratio = distanceBefore > 0 ? first.distance(second) / distanceBefore : 1;
    const Vec2 centre = (first + second) / 2;
    setFixedPoint(centre);
    const float scale = std::clamp(panel->getScale() * ratio, smallestScale, largestScale);
    panel->setScale(scale);
    panel->setPosition(covering(centre, scale));
}

void MapMotion::swipe(Vec2 from, Vec2 to, float seconds) {
    const float length = from.distance(to);
    if (length <= shortestSwipe || length >= longestSwipe) return;
    glideDirection = (to - from) / length;
    glideDistance = fullGlideDistance * speedAfterSwipe(length, seconds);
}

void MapMotion::glide() {
    if (glideDistance <= 0) return;
    const Vec2 from = panel->getPosition();
    drag(glideDirection * glideDistance);
    const bool isAlmostStill = from.distance(panel->getPosition()) <= shortestGlideDistance;
    glideDistance = isAlmostStill ? 0 : glideDistance * speedKeptPerFrame;
}

void MapMotion::stop() {
    glideDistance = 0;
}
