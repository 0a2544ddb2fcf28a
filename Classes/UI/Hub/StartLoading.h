#pragma once

#include "NetWork/NetworkManager.h"
#include "UI/Hub/LoadingPage.h"

// The loading screen that logs the player in. It sends the login request, reads the reply into the game state
// step by step and then opens the next screen. It covers the login screen. If the server refuses the login,
// it disappears, so that the player can try again.
//
// If the connection was lost during the last session, the server may not have received the start or the end
// of a battle. `KeptRequests` has stored these requests, and this screen sends them again first:
// - the end of a battle, so that its result still counts
// - the start of a battle, after telling the player about it. The battle then begins.
// After several errors, the stored requests wait for the next login.
class StartLoading : public LoadingPage {
public:
    static StartLoading* create();
    bool init() override;
    void onEnterTransitionDidFinish() override;

private:
    void step(float);
    void sendNextOrLeave();
    RefPtr<SentRequest> nextStoredRequest() const;
    void openNextScreen();
    void logInAgain();
    void announceBattle();
    void startAnnouncedBattle(Ref*);
    void sendStoredRequest();
    void battleCounted(Ref*);
    void battleBegins(Ref*);
    void refused(Ref*);

    RefPtr<SentRequest> storedRequest;  // the stored request that was sent last; null during a login
    int refusals = 0;
    enum class Phase { SendsRequests, AnnouncesBattle, OpensNextScreen };
    Phase phase = Phase::SendsRequests;
};
