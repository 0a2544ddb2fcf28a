#include "UI/Hub/HubRing.h"

#include <algorithm>
#include <cmath>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"
#include "engine/ui/ImageView.h"

namespace {

constexpr float tapSize = 10, turnsFrom = 175, glide = 0.2f;
constexpr int opaque = 255;

// By function: the picture in front and the one behind.
constexpr const char* sharp[] = {"btn_normal_tianti.png", "btn_normal_maoxian.png",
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

int wrapped(int index) {
    return (index + HubRing::count) % HubRing::count;
}

float mix(float a, float b, float t) {
    return a + (b - a) * t;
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
    constexpr int depth[] = {10, 7, 5, 7};
    for (size_t i = 0; i < count; ++i) {
        places[i].z = depth[i];
        if (entries[i].image) entries[i].image->setLocalZOrder(depth[i]);
    }
}

void HubRing::fill(int front) {
    for (size_t i = 0; i < count; ++i) {
        Entry& entry = entries[i];
        entry.function = wrapped(front + static_cast<int>(i));
        if (!entry.image || !entry.blurred) continue;
        entry.image->setPicture(sharp[entry.function]);
        entry.blurred->setPicture(blurredPictures[entry.function]);
        entry.blurred->setOpacity(i == 0 ? 0 : opaque);
        if (entry.lock) entry.lock->setVisible(!isOpen(entry.function));
    }
}

Node* HubRing::imageOf(int function) const {
    const auto entry = std::ranges::find(entries, function, &Entry::function);
    return entry == entries.end() ? nullptr : entry->image.get();
}

int HubRing::functionAt(Vec2 place) const {
    for (size_t i = 0; i < count; ++i) {
        if (areas[i].contains(place)) return entries[i].function;
    }
    return -1;
}

void HubRing::begin(Vec2 place) {
    start = place;
    dragged = false;
}

void HubRing::drag(Vec2 place) {
    if (std::abs(place.x - start.x) > tapSize) dragged = true;
    if (!dragged) return;
    const float way = start.x - place.x, step = places[0].position.x - places[1].position.x;
    if (std::abs(way) >= step) {
        turn(way > 0 ? 1 : -1);
        start = place;
    }
    showBetween(start.x - place.x);
}

void HubRing::release(Vec2 place) {
    const float way = start.x - place.x;
    if (std::abs(way) > turnsFrom) turn(way > 0 ? 1 : -1);
    settle();
}

void HubRing::cancel() {
    if (dragged) settle();
    dragged = false;
}

void HubRing::turn(int way) {
    const auto old = entries;
    for (int i = 0; i < count; ++i)
        entries[static_cast<size_t>(wrapped(i + way))] = old[static_cast<size_t>(i)];
}

// Each entry is on its way to the next place, as far as the finger has gone.
void HubRing::showBetween(float way) {
    const int direction = way > 0 ? 1 : -1;
    for (int i = 0; i < count; ++i) {
        const Entry& entry = entries[static_cast<size_t>(i)];
        const Place &from = places[static_cast<size_t>(i)],
                    &to = places[static_cast<size_t>(wrapped(i + direction))];
        if (!entry.image || !entry.blurred) continue;
        const float whole = std::abs(from.position.x - to.position.x);
        const float part = whole > 0 ? std::min(std::abs(way) / whole, 1.f) : 0;
        entry.image->stopAllActions();
        entry.blurred->stopAllActions();
        entry.image->setLocalZOrder(part < 0.5f ? from.z : to.z);
        entry.image->setPosition(from.position + (to.position - from.position) * part);
        entry.image->setScale(mix(from.scale, to.scale, part));
        const float veil = mix(i == 0 ? 0 : 1, wrapped(i + direction) == 0 ? 0 : 1, part);
        entry.blurred->setOpacity(static_cast<int>(veil * opaque));
    }
}

void HubRing::settle() {
    for (size_t i = 0; i < count; ++i) {
        const Entry& entry = entries[i];
        if (!entry.image || !entry.blurred) continue;
        entry.image->stopAllActions();
        entry.blurred->stopAllActions();
        entry.image->setLocalZOrder(places[i].z);
        entry.image->runAction(together(moveTo(glide, places[i].position), scaleTo(glide, places[i].scale)));
        entry.blurred->runAction(fadeTo(glide, i == 0 ? 0 : opaque));
    }
}
