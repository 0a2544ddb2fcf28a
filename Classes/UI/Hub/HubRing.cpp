// The ring of game modes in the hub. Its entries move between four places: place 0 in front, 1 on the left, 2
// at the back and 3 on the right.
#include "UI/Hub/HubRing.h"

#include <algorithm>
#include <cmath>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"
#include "engine/ui/ImageView.h"

namespace {

// Distances in points. A touch that moves less than `dragDistance` is a tap. If the finger has moved further
// than `turnDistance` since the last turn, the ring turns once more when it is lifted.
constexpr float dragDistance = 10, turnDistance = 175;

// The pictures of the modes, in the order of `HubRing::Mode`. The blurred picture covers the sharp one,
// except for the mode at the front of the ring.
struct Pictures {
    const char *sharp, *blurred;
};
constexpr Pictures pictures[] = {{"btn_normal_tianti.png", "btn_mohu_tianti.png"},             // the ladder
                                 {"btn_normal_maoxian.png", "btn_mohu_maoxian.png"},           // conquest
                                 {"btn_normal_chengzhan.png", "btn_mohu_chengzhan.png"},       // city war
                                 {"btn_normal_jingjichang.png", "btn_mohu_jingjichang.png"}};  // the arena
static_assert(std::size(pictures) == HubRing::count);

bool isOpen(int mode) {
    const auto* game = CGameData::getInstance();
    const int level = game->myMaster->lv;
    switch (mode) {
        case HubRing::Ladder: return level >= game->openPvpLv;
        case HubRing::CityWar: return level >= game->openInvadeLv;
        case HubRing::Arena: return level >= game->openArenaLv;
        default: return true;
    }
}

// Returns the next place on the ring if `direction` is 1, the previous one if it is -1.
size_t placeAfter(size_t place, int direction) {
    return (place + static_cast<size_t>(HubRing::count + direction)) % HubRing::count;
}

// Returns the direction in which the ring turns when a finger has moved it this far.
int directionOf(float distance) {
    return distance > 0 ? 1 : -1;
}

float mix(float from, float to, float progress) {
    return from + (to - from) * progress;
}

int opacityOf(float blur) {
    constexpr int opaque = 255;
    return static_cast<int>(blur * opaque);
}

}  // namespace

void HubRing::collect(Node* panel) {
    constexpr int depth[] = {10, 7, 5, 7};  // z-order: front, left, back, right
    for (size_t i = 0; i < count; ++i) {
        auto* image = find<ImageView>(panel, format("Image_%d", i + 1));
        entries[i] = {.image = image,
                      .blurred = find<ImageView>(panel, format("Image_%d_0", i + 1)),
                      .lock = find(panel, format("Image_%d_S", i + 1)),
                      .mode = static_cast<int>(i)};
        places[i].z = depth[i];
        places[i].blur = i == 0 ? 0 : 1;
        if (image) {
            places[i].position = image->getPosition();
            places[i].scale = image->getScaleX();
            image->setLocalZOrder(depth[i]);
        }
        if (Node* area = find(panel, format("Panel_1%d", i))) {  // "Panel_10" to "Panel_13"
            areas[i] = {area->getPosition(), area->getContentSize()};
        }
    }
}

void HubRing::fill(int front) {
    for (size_t i = 0; i < count; ++i) {
        Entry& entry = entries[i];
        entry.mode = (front + static_cast<int>(i)) % count;
        if (!entry.image || !entry.blurred) continue;
        entry.image->setPicture(pictures[entry.mode].sharp);
        entry.blurred->setPicture(pictures[entry.mode].blurred);
        entry.blurred->setOpacity(opacityOf(places[i].blur));
        if (entry.lock) entry.lock->setVisible(!isOpen(entry.mode));
    }
}

Node* HubRing::imageOf(int mode) const {
    const auto entry = std::ranges::find(entries, mode, &Entry::mode);
    return entry == entries.end() ? nullptr : entry->image.get();
}

int HubRing::modeAt(Vec2 point) const {
    for (size_t i = 0; i < count; ++i) {
        if (areas[i].contains(point)) return entries[i].mode;
    }
    return -1;
}

void HubRing::begin(Vec2 finger) {
    start = finger;
    dragged = false;
}

// Moves the entries with the finger. When they have reached the next places, the ring has turned, and the
// drag starts again from there.
void HubRing::drag(Vec2 finger) {
    float distance = start.x - finger.x;
    if (std::abs(distance) > dragDistance) dragged = true;
    if (!dragged) return;
    const float distanceBetweenPlaces = places[0].position.x - places[1].position.x;
    if (std::abs(distance) >= distanceBetweenPlaces) {
        turn(directionOf(distance));
        start = finger;
        distance = 0;
    }
    showDragged(distance);
}

void HubRing::release(Vec2 finger) {
    const float distance = start.x - finger.x;
    if (std::abs(distance) > turnDistance) turn(directionOf(distance));
    settle();
}

void HubRing::cancel() {
    if (dragged) settle();
    dragged = false;
}

// Turns the ring by one place: forwards if `direction` is 1, backwards if it is -1.
void HubRing::turn(int direction) {
    const auto old = entries;
    for (size_t i = 0; i < count; ++i) entries[placeAfter(i, direction)] = old[i];
}

HubRing::Place HubRing::between(const Place& from, const Place& to, float progress) {
    return {.position = from.position + (to.position - from.position) * progress,
            .scale = mix(from.scale, to.scale, progress),
            .z = progress < 0.5f ? from.z : to.z,
            .blur = mix(from.blur, to.blur, progress)};
}

void HubRing::showDragged(float distance) {
    for (size_t i = 0; i < count; ++i) {
        const Entry& entry = entries[i];
        if (!entry.image || !entry.blurred) continue;
        const Place &from = places[i], &to = places[placeAfter(i, directionOf(distance))];
        const float whole = std::abs(from.position.x - to.position.x);
        const float progress = whole > 0 ? std::min(std::abs(distance) / whole, 1.f) : 0;
        const Place place = between(from, to, progress);
        entry.image->stopAllActions();
        entry.blurred->stopAllActions();
        entry.image->setLocalZOrder(place.z);
        entry.image->setPosition(place.position);
        entry.image->setScale(place.scale);
        entry.blurred->setOpacity(opacityOf(place.blur));
    }
}

void HubRing::settle() {
    for (size_t i = 0; i < count; ++i) {
        const Entry& entry = entries[i];
        if (!entry.image || !entry.blurred) continue;
        entry.image->stopAllActions();
        entry.blurred->stopAllActions();
        const Place& place = places[i];
        entry.image->setLocalZOrder(place.z);
        auto* glide = together(moveTo(glideSeconds, place.position), scaleTo(glideSeconds, place.scale));
        entry.image->runAction(easeOut(glide, 2));
        entry.blurred->runAction(fadeTo(glideSeconds, opacityOf(place.blur)));
    }
}
