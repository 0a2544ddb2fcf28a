#include "UI/Lamp.h"

#include "UI/UIBaseLayer.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr Vec2 corner{60, 696}, middle{0.5f, 0.5f};  // `middle` is an anchor
constexpr float secondsUntilLit = 1.3f;
constexpr const char* animation = "animation";

}  // namespace

Lamp* Lamp::create(Node* area) {
    return make<Lamp>(area);
}

bool Lamp::init(Node* touchArea) {
    area = touchArea;
    if (area) area->setVisible(false);
    setPosition(corner);
    stand = CREATE_COMMON_SPINE("interface_lamp01", this, false, middle);
    flame = CREATE_COMMON_SPINE("interface_lamp02", this, true, middle);
    flare = CREATE_COMMON_SPINE("interface_lamp03", this, false, middle);
    if (!stand || !flame || !flare) return true;
    stand->setAnimation(0, animation, false);
    flame->setLocalZOrder(stand->getLocalZOrder() + 1);
    flame->setVisible(false);
    flare->setVisible(false);
    flare->setEndListener([this](int) { showFlare(false); });
    runAction(sequence(wait(secondsUntilLit), call([this] {
                           flame->setAnimation(0, animation, true);
                           flame->setVisible(!isFlaring);
                       })));
    return true;
}

void Lamp::hang(Node* screen, Node* area, TouchListener* touches, int z) {
    Lamp* lamp = create(area);
    screen->addChild(lamp, z);
    touches->onTouchBegan = [lamp](Touch* touch, Event*) {
        lamp->touch(touch->getLocation());
        return true;
    };
}

void Lamp::showFlare(bool on) {
    isFlaring = on;
    stand->setVisible(!on);
    flame->setVisible(!on);
    flare->setVisible(on);
}

void Lamp::touch(Vec2 place) {
    if (isFlaring || !area || !flare || !area->getParent()) return;
    if (!area->getBoundingBox().contains(area->getParent()->convertToNodeSpace(place))) return;
    showFlare(true);
    flare->setAnimation(0, animation, false);
}
