// The wait overlay: it covers the screen while the game waits for a reply, and shows a spinner if the reply
// is slow. `WaittingLayerErrors.cpp` contains its message boxes.
#include "NetWork/WaittingLayer.h"

#include "NetWork/NetworkManager.h"
#include "SystemManager.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"

namespace {

constexpr int overlayZ = 1000000, spinnerZ = 9999;
constexpr int secondsBeforeSpinner = 3;

}  // namespace

// --- The shared overlay

// Shows the overlay. During a change of screens, adds it to the next scene. An overlay that was only hidden
// may already contain the spinner, because its timer keeps running.
void WaittingLayer::showOverlay() {
    auto& overlay = SystemManager::getInstance()->waitOverlay;
    Scene* scene = Director::getInstance()->getNextScene();
    if (overlay && overlay->getParent() == scene) return overlay->setVisible(true);
    if (!scene) return;
    overlay = create();
    overlay->startCounting();
    scene->addChild(overlay, overlayZ);
}

bool WaittingLayer::isNeeded() {
    const auto& overlay = SystemManager::getInstance()->waitOverlay;
    return NetworkManager::getInstance()->waiting() > 0 || (overlay && overlay->isAsking());
}

// Runs when the game sends a request for which the player does not have to wait.
void WaittingLayer::hideOverlay() {
    const auto& overlay = SystemManager::getInstance()->waitOverlay;
    if (overlay && !isNeeded()) overlay->setVisible(false);
}

// Runs after a reply without an error, and at the end of a payment.
void WaittingLayer::removeOverlay() {
    const auto& overlay = SystemManager::getInstance()->waitOverlay;
    if (overlay && !isNeeded()) overlay->leave();
}

// --- One overlay

WaittingLayer* WaittingLayer::create() {
    return make<WaittingLayer>();
}

bool WaittingLayer::init() {
    if (!Layer::init()) return false;
    auto* cover = TouchListener::create();
    cover->setSwallowTouches(true);
    // If the overlay disappears while the player is tapping repeatedly, the remaining taps should reach the
    // button behind it.
    cover->setTemporary(true);
    cover->onTouchBegan = [](Touch*, Event*) { return true; };
    addListener(cover);
    initObserver();
    return true;
}

void WaittingLayer::initObserver() {
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &WaittingLayer::connectFail, "cmd_connectfail");
    center->addObserver(this, &WaittingLayer::connectError, "cmd_connecterror");
    center->addObserver(this, &WaittingLayer::connectErrorNotBack, "cmd_connecterrornotback");
    center->addObserver(this, &WaittingLayer::connectErrorAgain, "cmd_connecterroragain");
}

// Runs when the scene ends or when `leave` removes the overlay. From now on, the overlay must not show
// errors, even if something still owns it.
void WaittingLayer::onExit() {
    Layer::onExit();
    NotificationCenter::getInstance()->removeAllObservers(this);
    auto& shared = SystemManager::getInstance()->waitOverlay;
    if (shared == this) shared = nullptr;
}

// Clears `waitOverlay` here, too, because `onExit` does not run if the scene has not started yet.
void WaittingLayer::leave() {
    SystemManager::getInstance()->waitOverlay = nullptr;
    removeFromParent();
}

// --- The spinner

void WaittingLayer::startCounting() {
    secondsWaited = 0;
    schedule(&WaittingLayer::update, 1);
}

void WaittingLayer::update(float) {
    ++secondsWaited;
    if (secondsWaited < secondsBeforeSpinner) return;
    unschedule(&WaittingLayer::update);
    if (!spinner) addSpinner();
}

// Also darkens the screen.
void WaittingLayer::addSpinner() {
    constexpr float width = 1334, height = 750;  // the size of the screen
    addChild(ColorLayer::create({0, 0, 0, 178}, width, height), spinnerZ);
    auto* wheel = Sprite::create("loading01.png");
    wheel->setName("spinner");
    wheel->setPosition(width / 2, height / 2);
    wheel->runAction(forever(turnBy(0.5f, 180)));
    addChild(wheel, spinnerZ);
    spinner = wheel;
}
