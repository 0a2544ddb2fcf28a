#pragma once

#include <functional>
#include <string>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Layer.h"

// Covers the screen while a request is under way: it takes every touch, shows a spinner when the reply
// is slow, and turns errors of the connection into message boxes.
//
// There is one at a time, in SystemManager::waitOverlay. Each box belongs to one request: its OK sends that
// one again, closes the overlay or leads back to the login screen, as the trouble was.
class WaittingLayer : public Layer {
public:
    static WaittingLayer* create();
    ~WaittingLayer() override;
    bool init() override;
    void onExit() override;
    void update(float) override;

    void showWaitting(Ref* sender);
    void hideWaitting(Ref* sender);
    bool isAsking() const { return openBoxes > 0; }  // the player has an error before him
    void setConnectString(const std::string&) {}

    // Where a host has a server for this player alone that did not start: tries once more, and begins the
    // game anew when it runs.
    static inline std::function<bool()> startServer;

private:
    using Layer::create;

    void initObserver();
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
    void soon(std::function<void()> step);
    void leave();

    int tickCount = 0;
    int openBoxes = 0;
    WeakPtr<Layer> holderLayer;
    WeakPtr<Sprite> spinner;
};
