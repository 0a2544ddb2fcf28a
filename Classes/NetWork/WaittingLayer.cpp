#include "NetWork/WaittingLayer.h"

#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
#include "SceneManager.h"
#include "SystemManager.h"
#include "Tools/LocalMultiLanguage.h"
#include "Tools/MultiLanguageTools.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "Updater/FileTools.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Touch.h"

namespace {

constexpr int holderZ = 9999, spinnerZ = 12, boxZ = 2000000;
constexpr int secondsBeforeSpinner = 3;
constexpr size_t bytesForServer = 128 << 10;  // the free space that the server needs to start
constexpr float pauseAfterBox = 0.5f;         // seconds

bool isUpdating() {
    return SceneManager::getInctanse()->m_curStage == Stage::Updater;
}

std::string textFrom(Ref* object, const char* defaultKey) {
    auto* text = dynamic_cast<TextObject*>(object);
    return text && !text->getText().empty() ? translated(text->getText()) : textOf(defaultKey);
}

}  // namespace

WaittingLayer* WaittingLayer::create() {
    return make<WaittingLayer>();
}

bool WaittingLayer::init() {
    if (!Layer::init()) return false;
    auto* cover = TouchListener::create();
    cover->setSwallowTouches(true);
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

WaittingLayer::~WaittingLayer() {
    NotificationCenter::getInstance()->removeAllObservers(this);
}

void WaittingLayer::onExit() {
    Layer::onExit();
    NotificationCenter::getInstance()->removeAllObservers(this);
    auto& shared = SystemManager::getInstance()->waitOverlay;
    if (shared == this) shared = nullptr;
}

// --- The spinner

void WaittingLayer::showWaitting(Ref*) {
    auto* holder = Layer::create();
    holderLayer = holder;
    addChild(holder, holderZ);
    startCounting();
}

void WaittingLayer::startCounting() {
    secondsWaited = 0;
    schedule(&WaittingLayer::update, 1);
}

void WaittingLayer::update(float) {
    ++secondsWaited;
    if (secondsWaited < secondsBeforeSpinner) return;
    unschedule(&WaittingLayer::update);
    addPicture();
}

void WaittingLayer::addPicture() {
    if (!holderLayer || spinner) return;
    holderLayer->addChild(ColorLayer::create({0, 0, 0, 178}, 1334, 750));
    auto* wheel = Sprite::create("loading01.png");
    wheel->setName("spinner");
    wheel->setPosition(667, 375);
    wheel->runAction(forever(turnBy(0.5f, 180)));
    holderLayer->addChild(wheel, spinnerZ);
    spinner = wheel;
}

void WaittingLayer::hideWaitting(Ref*) {
    if (spinner) spinner->removeFromParent();
    if (holderLayer) holderLayer->removeFromParent();
    leave();
}

void WaittingLayer::leave() {
    SystemManager::getInstance()->waitOverlay = nullptr;
    removeFromParent();
}

// --- Errors

// The request or its reply has been lost.
void WaittingLayer::connectFail(Ref*) {
    const bool isServerMissing = bool(startServer);  // the game's own server, which could not start
    if (isServerMissing) return startServerOrTell();
    if (isUpdating()) {  // the login screen cannot be opened yet
        return ask(LocalMultiLanguage::getInstance()->ConvertByLanguage("key_L22"), TIPLayer::CancelAndOk,
                   {this, &WaittingLayer::requeset}, {this, &WaittingLayer::endGame});
    }
    ask(textOf("key824"), TIPLayer::CancelAndOk, {this, &WaittingLayer::requeset},
        {this, &WaittingLayer::quitToLogin});
}

// Starts the server. If that fails, tells the player why, and tries again after they have read it: they may
// have freed some space.
void WaittingLayer::startServerOrTell() {
    if (startServer()) {
        startServer = nullptr;
        return leave();
    }
    ask(wordsFor(whyNotWritten(bytesForServer)), TIPLayer::Ok, {this, &WaittingLayer::tryToStartServer},
        nullptr);
}

// The server has refused the request, and the player has to log in again.
void WaittingLayer::connectError(Ref* text) {
    ask(textFrom(text, "key641"), TIPLayer::Ok, {this, &WaittingLayer::quitToLogin}, nullptr);
}

// The server has refused the request, but the player can continue on this screen.
void WaittingLayer::connectErrorNotBack(Ref* text) {
    ask(textFrom(text, "key642"), TIPLayer::Ok, {this, &WaittingLayer::quitThisLayer}, nullptr);
}

// The server has refused a request of the tutorial, which cannot continue without the reply. So closing the
// message box sends the request again.
void WaittingLayer::connectErrorAgain(Ref* text) {
    ask(textFrom(text, "key642"), TIPLayer::Ok, {this, &WaittingLayer::requeset}, nullptr);
}

void WaittingLayer::ask(const std::string& words, int type, Callback ok, Callback cancel) {
    unschedule(&WaittingLayer::update);
    setVisible(true);
    auto* box = TIPLayer::create(words, type);
    box->ADDUITarget(ok);
    box->ADDUIQuitTarget(cancel);
    SentRequest* failedRequest = NetworkManager::getInstance()->answered();
    box->setUserObject(failedRequest);  // for `requeset`
    addChild(box, boxZ);
    ++openBoxes;
}

void WaittingLayer::afterBox(std::function<void()> step) {
    runAction(sequence(wait(pauseAfterBox), call([this, step = std::move(step)] {
                           --openBoxes;
                           step();
                       })));
}

void WaittingLayer::tryToStartServer(Ref*) {
    afterBox([this] { startServerOrTell(); });
}

// Sends the failed request again.
void WaittingLayer::requeset(Ref* box) {
    RefPtr<Ref> request = static_cast<Node*>(box)->getUserObject();
    afterBox([this, request] {
        if (!request) return leave();
        startCounting();
        NetworkManager::getInstance()->sendAgain(static_cast<SentRequest*>(request.get()));
    });
}

// The updater cannot continue without the reply, so it sends the request again.
void WaittingLayer::quitToLogin(Ref* box) {
    if (isUpdating()) return requeset(box);
    afterBox([this] {
        leave();
        RequestData::getInstance()->isLoaded = false;
        SceneManager::getInctanse()->RunScece(Stage::Login);
    });
}

// The screen is only unlocked after the last of several message boxes.
void WaittingLayer::quitThisLayer(Ref*) {
    afterBox([this] {
        if (isAsking()) return;
        if (NetworkManager::getInstance()->waiting() == 0) leave();
        post("cmd_refusalread");
    });
}

void WaittingLayer::endGame(Ref*) {
    Director::getInstance()->end();
}
