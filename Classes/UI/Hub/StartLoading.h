#pragma once

#include "UI/Hub/LoadingPage.h"

// Logs the player in: sends the request, takes its reply into the game state one step at a time, and decides
// where he goes. It lies over the login screen until the next screen comes; should the server refuse him, it
// makes way, so that he can try again.
class StartLoading : public LoadingPage {
public:
    static StartLoading* create();
    bool init() override;
    void onEnterTransitionDidFinish() override;

private:
    void step(float);
    void leadOn();
    void refused(Ref*);

    bool isDecided = false;
};
