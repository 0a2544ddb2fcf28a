/*
 * Makes the battle an empty screen: its start, entry, exit and guide go straight to `UIBaseLayer`,
 * while the update and the removal of the dark colour do nothing.
 */
#include "CoreFight/PlayLayer.h"

#include "engine/scene/Touch.h"

// Until there is a battle: an empty screen.

class SkillEditor {};

PlayLayer::PlayLayer() = default;
PlayLayer::~PlayLayer() = default;

bool PlayLayer::init() {
    return UIBaseLayer::init();
}
void PlayLayer::onEnterTransitionDidFinish() {
    UIBaseLayer::onEnterTransitionDidFinish();
}
void PlayLayer::onExit() {
    UIBaseLayer::onExit();
}
void PlayLayer::update(float) {}
void PlayLayer::AcceptGuider(FunctionGuide* guider) {
    UIBaseLayer::AcceptGuider(guider);
}
void PlayLayer::DarkColorRemove(Ref*) {}
