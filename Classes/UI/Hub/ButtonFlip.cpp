/*
 * Nudges a pressed button towards the middle of the screen and keeps flipping it by scaling its
 * width between 1 and -1, until `stop` restores it.
 */
#include "UI/Hub/ButtonFlip.h"

#include "engine/scene/Actions.h"

void ButtonFlip::start(Node* pressed) {
    if (button) return;
    button = pressed;
    place = pressed->getPosition();
    constexpr float middleOfScreen = 667, inwardDistance = 10;
    const float inward = place.x > middleOfScreen ? -inwardDistance : inwardDistance;
    pressed->runAction(moveBy(0.1f, {inward, 0}));
    pressed->runAction(forever(
        sequence(scaleTo(0.2f, 0, 1), scaleTo(0.2f, -1, 1), scaleTo(0.2f, 0, 1), scaleTo(0.2f, 1, 1))));
}

void ButtonFlip::stop() {
    if (!button) return;
    // The actions can end mid-flip, so scale and position are reset afterwards.
    button->stopAllActions();
    button->setScale(1);
    button->setPosition(place);
    button = nullptr;
}
