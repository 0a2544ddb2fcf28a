#pragma once

#include <functional>
#include <string>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Layer.h"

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
    // These functions do nothing while a request is waiting or a message box is open.
    static void hideOverlay();    // keeps the overlay for the next request
    static void removeOverlay();  // deletes it

    static WaittingLayer* create();
    ~WaittingLayer() override;
    bool init() override;
    void onExit() override;
    void update(float) override;

    void showWaitting(Ref* sender);
    void hideWaitting(Ref* sender);                  // deletes the overlay, even while a request is waiting
    bool isAsking() const { return openBoxes > 0; }  // a message box is open
    void setConnectString(const std::string&) {}

    // An app that runs its own game server sets this function when that server has failed to start. The
    // function tries again. If it succeeds, it restarts the game and returns true.
    static inline std::function<bool()> startServer;

private:
    using Layer::create;

    // --- WaittingLayer.cpp: the cover and its spinner
    void initObserver();
    void startCounting();  // shows the spinner after some seconds
    void addSpinner();
    void leave();

    // --- WaittingLayerErrors.cpp: the message boxes
    void connectFail(Ref*);
    void startServerOrTell();
    void connectError(Ref* text);
    void connectErrorNotBack(Ref* text);
    void connectErrorAgain(Ref* text);
    void ask(const std::string& words, int type, Callback ok, Callback cancel);
    void afterBox(std::function<void()> step);

    void tryToStartServer(Ref* box);
    void requeset(Ref* box);
    void quitToLogin(Ref* box);
    void quitThisLayer(Ref* box);
    void endGame(Ref*);

    int secondsWaited = 0;
    int openBoxes = 0;  // `ask` opens a message box, and `afterBox` runs when the player has closed it
    WeakPtr<Layer> spinnerLayer;  // null if the overlay only shows message boxes
    WeakPtr<Sprite> spinner;
};
