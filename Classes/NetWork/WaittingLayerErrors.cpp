// The message boxes of the wait overlay. Each message "cmd_connect..." reports an error and opens a box,
// whose buttons decide how the game continues (`Answer`).
#include "NetWork/NetworkManager.h"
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

// True on the first screen, which updates the game. The login screen cannot be opened yet.
bool isUpdating() {
    return SceneManager::getInctanse()->m_curStage == Stage::Updater;
}

std::string textFrom(Ref* object, const char* defaultKey) {
    auto* text = dynamic_cast<TextObject*>(object);
    return text && !text->getText().empty() ? translated(text->getText()) : textOf(defaultKey);
}

}  // namespace

// The meaning of a message box's buttons.
struct WaittingLayer::Question : Ref {
    Question(Answer ok, std::optional<Answer> cancel, SentRequest* failedRequest)
        : ok(ok), cancel(cancel), failedRequest(failedRequest) {}
    static Question* of(Ref* box) { return static_cast<Question*>(static_cast<Node*>(box)->getUserObject()); }

    Answer ok;
    std::optional<Answer> cancel;
    RefPtr<SentRequest> failedRequest;  // null if the error does not belong to a request
};

// --- Errors

// The request or its reply has been lost.
void WaittingLayer::connectFail(Ref*) {
    const bool isOwnServerMissing = startServer != nullptr;
    if (isOwnServerMissing) {
        startServerOrTell();
    } else if (isUpdating()) {  // "The server does not answer. Try again? Cancel ends the game."
        ask(LocalMultiLanguage::getInstance()->ConvertByLanguage("key_L22"), Answer::SendAgain,
            Answer::EndGame);
    } else {  // "The connection was lost. Try again? Cancel leads back to the login screen."
        ask(textOf("key824"), Answer::SendAgain, Answer::LogIn);
    }
}

// The server has refused the request, and the player has to log in again ("key641"). The updater cannot open
// the login screen yet, so it sends the request again.
void WaittingLayer::connectError(Ref* text) {
    ask(textFrom(text, "key641"), isUpdating() ? Answer::SendAgain : Answer::LogIn);
}

// The server has refused the request, but the player can continue on this screen ("key642").
void WaittingLayer::connectErrorNotBack(Ref* text) {
    ask(textFrom(text, "key642"), Answer::StayOnScreen);
}

// The server has refused a request of the tutorial, which cannot continue without the reply.
void WaittingLayer::connectErrorAgain(Ref* text) {
    ask(textFrom(text, "key642"), Answer::SendAgain);
}

// --- Message boxes

// Opens a message box with an OK button and, if there is an answer for it, a cancel button.
void WaittingLayer::ask(const std::string& words, Answer ok, std::optional<Answer> cancel) {
    unschedule(&WaittingLayer::update);  // the spinner
    setVisible(true);
    auto* box = TIPLayer::create(words, cancel ? TIPLayer::CancelAndOk : TIPLayer::Ok);
    box->setUserObject(owned(new Question(ok, cancel, NetworkManager::getInstance()->answered())));
    box->ADDUITarget({this, &WaittingLayer::okClicked});
    if (cancel) box->ADDUIQuitTarget({this, &WaittingLayer::cancelClicked});
    addChild(box, boxZ);
    ++openBoxes;
}

void WaittingLayer::okClicked(Ref* box) {
    continueWith(Question::of(box)->ok, Question::of(box)->failedRequest);
}

void WaittingLayer::cancelClicked(Ref* box) {
    continueWith(*Question::of(box)->cancel, Question::of(box)->failedRequest);
}

void WaittingLayer::continueWith(Answer answer, SentRequest* failedRequest) {
    if (answer == Answer::EndGame) return Director::getInstance()->end();
    const auto step = [this, answer, request = RefPtr<SentRequest>(failedRequest)] {
        --openBoxes;
        switch (answer) {
            case Answer::SendAgain: return requeset(request);
            case Answer::LogIn: return quitToLogin();
            case Answer::StayOnScreen: return quitThisLayer();
            case Answer::StartServer: return startServerOrTell();
            case Answer::EndGame: return;
        }
    };
    callAfter(pauseAfterBox, step);
}

// --- Answers

void WaittingLayer::requeset(SentRequest* request) {
    if (!request) return leave();
    startCounting();
    NetworkManager::getInstance()->send(request);
}

void WaittingLayer::quitToLogin() {
    leave();
    SceneManager::getInctanse()->RunScece(Stage::Login);
}

// Unlocks the screen when the last message box has been closed. If the server has refused the result of a
// duel, "cmd_refusalread" makes the game report it again.
void WaittingLayer::quitThisLayer() {
    if (openBoxes > 0) return;
    if (NetworkManager::getInstance()->waiting() == 0) leave();
    post("cmd_refusalread");
}

// Starts the game's own server. If that fails, tells the player why. After they have closed the box, tries
// again, because they may have freed some space.
void WaittingLayer::startServerOrTell() {
    if (!startServer()) return ask(wordsFor(whyNotWritten(bytesForServer)), Answer::StartServer);
    startServer = nullptr;
    leave();
}
