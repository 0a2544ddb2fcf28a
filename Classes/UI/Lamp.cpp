// A lamp in the upper left corner of a screen, as decoration. It starts to burn shortly after the screen has
// opened. When the player touches it, it flares up for a moment.

#include "UI/Lamp.h"

#include "UI/UIBaseLayer.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr const char* animation = "animation";

}  // namespace

Lamp* Lamp::create(Node* area) {
    return make<Lamp>(area);
}

void Lamp::hang(Node* screen, Node* area, TouchListener* touches, int z) {
    Lamp* lamp = create(area);
    screen->addChild(lamp, z);
    touches->onTouchBegan = [lamp = WeakPtr<Lamp>(lamp)](Touch* touch, Event*) {
        if (lamp) lamp->touch(touch->getLocation());
        return true;
    };
}

bool Lamp::init(Node* touchArea) {
    if (touchArea) touchArea->setVisible(false);  // it only marks an area of the layout
    setPosition(60, 696);
    stand = CREATE_COMMON_SPINE("interface_lamp01", this);
    flame = CREATE_COMMON_SPINE("interface_lamp02", this, /*additive=*/true);
    flare = CREATE_COMMON_SPINE("interface_lamp03", this);
    const bool isComplete = stand && flame && flare;
    if (!isComplete) return true;  // without `area`, the lamp ignores touches
    area = touchArea;
    stand->playOnce(animation);
    flame->setLocalZOrder(stand->getLocalZOrder() + 1);
    flare->setEndListener([this](int) { showFlare(false); });
    showParts();
    callAfter(1.3f, [this] {
        flame->playForever(animation);
        isBurning = true;
        showParts();
    });
    return true;
}

void Lamp::showFlare(bool on) {
    isFlaring = on;
    showParts();
}

// Shows either the flare or the lamp with its quiet flame.
void Lamp::showParts() {
    stand->setVisible(!isFlaring);
    flame->setVisible(isBurning && !isFlaring);
    flare->setVisible(isFlaring);
}

void Lamp::touch(Vec2 place) {
    if (isFlaring || !area || !area->getParent()) return;
    if (!area->getBoundingBox().contains(area->getParent()->convertToNodeSpace(place))) return;
    showFlare(true);
    flare->playOnce(animation);
}
