#include "UI/Hub/HubRing.h"

#include <algorithm>
#include <cmath>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"
#include "engine/ui/ImageView.h"

namespace {

// In points. A finger that moves less than `dragDistance` taps. If it has moved further than `turnDistance`
// when it is lifted, the ring turns.
constexpr float dragDistance = 10, turnDistance = 175;
constexpr float glideSeconds = 0.2f;
constexpr int opaque = 255;

// The pictures of the menu entries, for the front and the back of the ring.
constexpr const char* sharpPictures[] = {"btn_normal_tianti.png", "btn_normal_maoxian.png",
                                         "btn_normal_chengzhan.png", "btn_normal_jingjichang.png"};
constexpr const char* blurredPictures[] = {"btn_mohu_tianti.png", "btn_mohu_maoxian.png",
                                           "btn_mohu_chengzhan.png", "btn_mohu_jingjichang.png"};

bool isOpen(int function) {
    const auto* game = CGameData::getInstance();
    const int level = game->myMaster->lv;
    switch (function) {
        case HubRing::Ladder: return level >= game->openPvpLv;
        case HubRing::CityWar: return level >= game->openInvadeLv;
        case HubRing::Arena: return level >= game->openArenaLv;
        default: return true;
    }
}

int wrappedAround(int index) {
    return (index + HubRing::count) % HubRing::count;
}

float mix(float from, float to, float progress) {
    return from + (to - from) * progress;
}

}  // namespace

void HubRing::collect(Node* panel) {
    for (size_t i = 0; i < count; ++i) {
        auto* image = find<ImageView>(panel, format("Image_%d", i + 1));
        entries[i] = {image, find<ImageView>(panel, format("Image_%d_0", i + 1)),
                      find(panel, format("Image_%d_S", i + 1)), static_cast<int>(i)};
        if (image) places[i] = {image->getPosition(), image->getScaleX(), 0};
        if (Node* area = find(panel, format("Panel_1%d", i))) {
            areas[i] = {area->getPosition(), area->getContentSize()};
        }
    }
    constexpr int depth[] = {10, 7, 5, 7};  // the front covers the sides, and these cover the back
    for (size_t i = 0; i < count; ++i) {
        places[i].z = depth[i];
        if (entries[i].image) entries[i].image->setLocalZOrder(depth[i]);
    }
}

void HubRing::fill(int front) {
    for (size_t i = 0; i < count; ++i) {
        Entry& entry = entries[i];
        entry.function = wrappedAround(front + static_cast<int>(i));
        if (!entry.image || !entry.blurred) continue;
        entry.image->setPicture(sharpPictures[entry.function]);
        entry.blurred->setPicture(blurredPictures[entry.function]);
        entry.blurred->setOpacity(i == 0 ? 0 : opaque);
        if (entry.lock) entry.lock->setVisible(!isOpen(entry.function));
    }
}

Node* HubRing::imageOf(int function) const {
    const auto entry = std::ranges::find(entries, function, &Entry::function);
    return entry == entries.end() ? nullptr : entry->image.get();
}

int HubRing::functionAt(Vec2 point) const {
    for (size_t i = 0; i < count; ++i) {
        if (areas[i].contains(point)) return entries[i].function;
    }
    return -1;
}

void HubRing::begin(Vec2 finger) {
    start = finger;
    dragged = false;
}

void HubRing::drag(Vec2 finger) {
    if (std::abs(finger.x - start.x) > dragDistance) dragged = true;
    if (!dragged) return;
    const float distance = start.x - finger.x;
    const float distanceBetweenPlaces = places[0].position.x - places[1].position.x;
    if (std::abs(distance) >= distanceBetweenPlaces) {
        turn(distance > 0 ? 1 : -1);
        start = finger;
    }
    showDragged(start.x - finger.x);
}

void HubRing::release(Vec2 finger) {
    const float distance = start.x - finger.x;
    if (std::abs(distance) > turnDistance) turn(distance > 0 ? 1 : -1);
    settle();
}

void HubRing::cancel() {
    if (dragged) settle();
    dragged = false;
}

void HubRing::turn(int direction) {
    const auto old = entries;
    for (int i = 0; i < count; ++i) {
        entries[static_cast<size_t>(wrappedAround(i + direction))] = old[static_cast<size_t>(i)];
    }
}

void HubRing::showDragged(float distance) {
    const int direction = distance > 0 ? 1 : -1;
    for (int i = 0; i < count; ++i) {
        const int next = wrappedAround(i + direction);
        const Entry& entry = entries[static_cast<size_t>(i)];
        const Place &from = places[static_cast<size_t>(i)], &to = places[static_cast<size_t>(next)];
        if (!entry.image || !entry.blurred) continue;
        const float whole = std::abs(from.position.x - to.position.x);
        const float progress = whole > 0 ? std::min(std::abs(distance) / whole, 1.f) : 0;
        entry.image->stopAllActions();
        entry.blurred->stopAllActions();
        entry.image->setLocalZOrder(progress < 0.5f ? from.z : to.z);
        entry.image->setPosition(from.position + (to.position - from.position) * progress);
        entry.image->setScale(mix(from.scale, to.scale, progress));
        const float blur = mix(i == 0 ? 0 : 1, next == 0 ? 0 : 1, progress);
        entry.blurred->setOpacity(static_cast<int>(blur * opaque));
    }
}

void HubRing::settle() {
    for (size_t i = 0; i < count; ++i) {
        const Entry& entry = entries[i];
        if (!entry.image || !entry.blurred) continue;
        entry.image->stopAllActions();
        entry.blurred->stopAllActions();
        entry.image->setLocalZOrder(places[i].z);
        entry.image->runAction(
            together(moveTo(glideSeconds, places[i].position), scaleTo(glideSeconds, places[i].scale)));
        entry.blurred->runAction(fadeTo(glideSeconds, i == 0 ? 0 : opaque));
    }
}
