// The message boxes of the wait overlay. Each message "cmd_connect..." reports an error and opens a box. When
// the player has answered, the overlay sends the failed request again, disappears, or returns to the login
// screen.
#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
#include "NetWork/WaittingLayer.h"
#include "SceneManager.h"
#include "Tools/LocalMultiLanguage.h"
#include "Tools/MultiLanguageTools.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "Updater/DiskTools.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"

namespace {

constexpr int boxZ = 2000000;
constexpr size_t bytesForServer = 128 << 10;  // the free space that the server needs to start
constexpr float pauseAfterBox = 0.5f;         // seconds

// The first screen updates the game. The login screen cannot be opened before that.
bool isUpdating() {
    return SceneManager::getInctanse()->m_curStage == Stage::Updater;
}

std::string textFrom(Ref* object, const char* defaultKey) {
    auto* text = dynamic_cast<TextObject*>(object);
    return text && !text->getText().empty() ? translated(text->getText()) : textOf(defaultKey);
}

}  // namespace

// --- Errors

// The request or its reply has been lost. The player can try again, or cancel.
void WaittingLayer::connectFail(Ref*) {
    if (startServer) return startServerOrTell();  // only set if the app's own server could not start
    if (isUpdating()) {  // "The server does not answer. Try again? Cancel ends the game."
        return ask(LocalMultiLanguage::getInstance()->ConvertByLanguage("key_L22"), TIPLayer::CancelAndOk,
                   {this, &WaittingLayer::requeset}, {this, &WaittingLayer::endGame});
    }
    // "The connection was lost. Try again? Cancel leads back to the login screen."
    ask(textOf("key824"), TIPLayer::CancelAndOk, {this, &WaittingLayer::requeset},
        {this, &WaittingLayer::quitToLogin});
}

// Starts the game's own server. If that fails, tells the player why. After they have closed the box, tries
// again, because they may have freed some space.
void WaittingLayer::startServerOrTell() {
    if (startServer()) {
        startServer = nullptr;
        return leave();
    }
    ask(wordsFor(whyNotWritten(bytesForServer)), TIPLayer::Ok, {this, &WaittingLayer::tryToStartServer},
        nullptr);
}

// The server has refused the request, and the player has to log in again ("key641").
void WaittingLayer::connectError(Ref* text) {
    ask(textFrom(text, "key641"), TIPLayer::Ok, {this, &WaittingLayer::quitToLogin}, nullptr);
}

// The server has refused the request, but the player can continue on this screen ("key642").
void WaittingLayer::connectErrorNotBack(Ref* text) {
    ask(textFrom(text, "key642"), TIPLayer::Ok, {this, &WaittingLayer::quitThisLayer}, nullptr);
}

// The server has refused a request of the tutorial, which cannot continue without the reply. So closing the
// message box sends the request again.
void WaittingLayer::connectErrorAgain(Ref* text) {
    ask(textFrom(text, "key642"), TIPLayer::Ok, {this, &WaittingLayer::requeset}, nullptr);
}

// --- Message boxes

void WaittingLayer::ask(const std::string& words, int type, Callback ok, Callback cancel) {
    unschedule(&WaittingLayer::update);  // the spinner
    setVisible(true);
    auto* box = TIPLayer::create(words, type);
    box->ADDUITarget(ok);
    box->ADDUIQuitTarget(cancel);
    SentRequest* failedRequest = NetworkManager::getInstance()->answered();
    box->setUserObject(failedRequest);  // for `requeset`
    addChild(box, boxZ);
    ++openBoxes;
}

// Runs the step shortly after the player has closed a message box. Every answer except `endGame` must call
// this, or the overlay would stay.
void WaittingLayer::afterBox(std::function<void()> step) {
    runAction(sequence(wait(pauseAfterBox), call([this, step = std::move(step)] {
                           --openBoxes;
                           step();
                       })));
}

// --- Answers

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

// The updater cannot open the login screen yet, so it sends the request again.
void WaittingLayer::quitToLogin(Ref* box) {
    if (isUpdating()) return requeset(box);
    afterBox([this] {
        leave();
        RequestData::getInstance()->isLoaded = false;
        SceneManager::getInctanse()->RunScece(Stage::Login);
    });
}

// Unlocks the screen after the last of several message boxes. If the server has refused the result of a duel,
// "cmd_refusalread" makes the game report it again.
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
