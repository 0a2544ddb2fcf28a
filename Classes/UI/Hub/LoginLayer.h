#pragma once

#include <string>

#include "Prelude.h"
#include "UI/UIBaseLayer.h"

// The first screen that the player uses: one button to press. Where the game comes through a channel with
// accounts of its own, he signs in there first or plays as a guest.
class LoginLayer : public UIBaseLayer {
public:
    static LoginLayer* create();
    bool init() override;
    void onExit() override;

    void initCsb();
    void sdkLoginSuccess(Ref*);
    void loginInClickBack(Ref*);
    void fbLoginInClickBack(Ref* sender);
    void fbLogoutClickBack(Ref*);
    void MainLayerShowNotice(Ref*);
    void DleteNoticeUI(Ref*);

protected:
    bool isShowingGain() const override { return true; }  // awards wait until he is inside

private:
    void addAccountPanel();
    void logIn(Ref*);
    void showAccountPanel(bool isShown);  // the channel's panel instead of the start button

    WeakPtr<Node> startButton, accountPanel, channelPanel;
    WeakPtr<Layer> loading, notices;
    std::string guestsPlatform;  // which a guest has left
};
