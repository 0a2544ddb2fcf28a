// Nobody builds the scene of a battle yet: an empty screen.
#include "CoreFight/PlayLayer.h"

bool PlayLayer::init() { return UIBaseLayer::init(); }
void PlayLayer::onEnterTransitionDidFinish() { UIBaseLayer::onEnterTransitionDidFinish(); }
void PlayLayer::onExit() { UIBaseLayer::onExit(); }
void PlayLayer::update(float) {}
void PlayLayer::DarkColorRemove(Ref*) {}
