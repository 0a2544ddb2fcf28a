#pragma once

#include "NetWork/NetworkManager.h"
#include "UI/Hub/LoadingPage.h"

// Logs the player in: sends the request, takes its reply into the game state one step at a time, and decides
// where he goes. It lies over the login screen until the next screen comes; should the server refuse him, it
// makes way, so that he can try again.
//
// What had no answer when he was last here comes first (`KeptRequests`): the end of a battle counts, as long
// as no screen has asked how he stands, and a battle that he has not seen begins once he has read so. Where
// the server is in trouble it waits for the next login.
class StartLoading : public LoadingPage {
public:
    static StartLoading* create();
    bool init() override;
    void onEnterTransitionDidFinish() override;

private:
    void step(float);
    void leadOn();
    void logInAnew();
    void tellOfBattle();
    void battleTold(Ref*);
    void sendLeftOver();
    void battleCounted(Ref*);
    void battleBegins(Ref*);
    void refused(Ref*);

    RefPtr<SentRequest> leftOver;  // that is under way, or was last
    int refusals = 0;
    bool isTelling = false;  // of a battle that waits
    bool isDecided = false;
};
