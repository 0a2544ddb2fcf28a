#pragma once

#include <functional>
#include <optional>
#include <string>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Layer.h"

struct SentRequest;

// The wait overlay. It covers the screen while the game waits for a reply: it blocks all touches, shows a
// spinner if the reply is slow, and reports errors in message boxes.
//
// There is at most one overlay, in `SystemManager::waitOverlay`. Each message box belongs to one request.
// Depending on the error, its OK button sends that request again, closes the overlay or returns to the login
// screen.
class WaittingLayer : public Layer {
public:
    // --- The shared overlay
    static void showOverlay();  // covers the screen
    static bool isNeeded();     // true while a request is waiting or a message box is open
    // These functions do nothing while the overlay is needed.
    static void hideOverlay();    // keeps the overlay for the next request
    static void removeOverlay();  // deletes it

    static WaittingLayer* create();
    bool init() override;
    void onExit() override;
    void update(float) override;

    void showWaitting(Ref*) { startCounting(); }
    void hideWaitting(Ref*) { leave(); }             // deletes the overlay, even while a request is waiting
    bool isAsking() const { return openBoxes > 0; }  // a message box is open
    void setConnectString(const std::string&) {}

    // Tries again to start the game server that runs inside the app. If that succeeds, restarts the game and
    // returns true. The app sets this function when the server has failed to start.
    static inline std::function<bool()> startServer;

private:
    using Layer::create;

    // --- WaittingLayer.cpp: the cover and its spinner
    void initObserver();
    void startCounting();  // shows the spinner after some seconds
    void addSpinner();
    void leave();

    // --- WaittingLayerErrors.cpp: the message boxes
    // How the game continues when the player has closed a message box.
    enum class Answer { SendAgain, LogIn, StayOnScreen, StartServer, EndGame };
    struct Question;

    void connectFail(Ref*);
    void connectError(Ref* text);
    void connectErrorNotBack(Ref* text);
    void connectErrorAgain(Ref* text);

    void ask(const std::string& words, Answer ok, std::optional<Answer> cancel = {});
    void okClicked(Ref* box);
    void cancelClicked(Ref* box);
    void continueWith(Answer answer, SentRequest* failedRequest);
    void requeset(SentRequest* request);
    void quitToLogin();
    void quitThisLayer();
    void startServerOrTell();

    int secondsWaited = 0;
    int openBoxes = 0;
    WeakPtr<Sprite> spinner;
};
