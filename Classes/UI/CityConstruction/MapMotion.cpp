#include "UI/CityConstruction/MapMotion.h"

#include <algorithm>

#include "Tools/StringTools.h"
#include "engine/scene/Director.h"

namespace {

constexpr float smallest = 0.7f, largest = 4;
constexpr float shortStroke = 100, longStroke = 600;
constexpr float fullStroke = 400, fullStep = 40;  // what glides at full speed, and how far in a frame
constexpr float slowdown = 0.9f, standstill = 3;

// The longer the finger lay on the map, the less it moves on.
float strength(float way, float seconds) {
    if (seconds >= 1.2f) return 0;
    if (seconds > 0.6f) return 50;
    return seconds > 0.3f ? 100 : way;
}

}  // namespace

Vec2 MapMotion::covering(Vec2 place) const {
    const Size map = panel->getBoundingBox().size, screen = Director::getInstance()->getVisibleSize();
    const Vec2 anchor = panel->getAnchorPoint();
    auto within = [](float at, float length, float part, float room) {
        return std::max(std::min(at, length * part), room - length + length * part);
    };
    return {within(place.x, map.width, anchor.x, screen.width),
            within(place.y, map.height, anchor.y, screen.height)};
}

void MapMotion::drag(Vec2 way) {
    if (panel) panel->setPosition(covering(panel->getPosition() + way));
}

void MapMotion::hold(Vec2 place) {
    const Rect map = panel->getBoundingBox();
    panel->setAnchorPoint(
        {(place.x - map.getMinX()) / map.size.width, (place.y - map.getMinY()) / map.size.height});
    panel->setPosition(place);
}

void MapMotion::pinch(Vec2 first, Vec2 second, Vec2 firstBefore, Vec2 secondBefore) {
    if (!panel) return;
    const float before = firstBefore.distance(secondBefore);
    const float ratio = before > 0 ? first.distance(second) / before : 1;
    const Vec2 centre = (first + second) / 2;
    hold(centre);
    panel->setScale(std::clamp(panel->getScale() * ratio, smallest, largest));
    panel->setPosition(covering(centre));
}

void MapMotion::stroke(Vec2 from, Vec2 to, float seconds) {
    const float way = from.distance(to);
    if (way <= shortStroke || way >= longStroke) return;
    direction = (to - from) / way;
    step = StringTools::subValue(strength(way, seconds), fullStroke, fullStep);
}

void MapMotion::glide() {
    if (!panel || step <= 0) return;
    const Vec2 from = panel->getPosition();
    drag(direction * step);
    step = from.distance(panel->getPosition()) > standstill ? step * slowdown : 0;
}

void MapMotion::stop() {
    step = 0;
}
