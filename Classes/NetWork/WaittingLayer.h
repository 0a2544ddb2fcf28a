#pragma once

#include <functional>
#include <string>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Layer.h"

// Covers the screen while the game waits for a reply. It blocks all touches, shows a spinner if the reply is
// slow, and shows errors in message boxes.
//
// There is at most one overlay, in `SystemManager::waitOverlay`. Each message box belongs to one request.
// Depending on the error, its OK button sends that request again, closes the overlay or returns to the login
// screen.
class WaittingLayer : public Layer {
public:
    static WaittingLayer* create();
    ~WaittingLayer() override;
    bool init() override;
    void onExit() override;
    void update(float) override;

    void showWaitting(Ref* sender);
    void hideWaitting(Ref* sender);
    bool isAsking() const { return openBoxes > 0; }  // a message box is open
    void setConnectString(const std::string&) {}

    // A host with its own server sets this function if the server could not start. The function tries to
    // start it again. If that succeeds, it restarts the game and returns true.
    static inline std::function<bool()> startServer;

private:
    using Layer::create;

    void initObserver();
    void startCounting();  // shows the spinner after some seconds
    void addPicture();

    void connectFail(Ref*);
    void startServerOrTell();
    void connectError(Ref* text);
    void connectErrorNotBack(Ref* text);
    void connectErrorAgain(Ref* text);
    void ask(const std::string& words, int type, Callback ok, Callback cancel);

    void tryToStartServer(Ref* box);
    void requeset(Ref* box);
    void quitToLogin(Ref* box);
    void quitThisLayer(Ref* box);
    void endGame(Ref*);
    void afterBox(std::function<void()> step);  // runs the step shortly after a message box has closed
    void leave();

    int secondsWaited = 0;
    int openBoxes = 0;
    WeakPtr<Layer> holderLayer;
    WeakPtr<Sprite> spinner;
};
