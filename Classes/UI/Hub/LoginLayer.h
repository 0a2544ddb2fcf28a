#pragma once

#include <string>

#include "Prelude.h"
#include "UI/UIBaseLayer.h"

// The login screen with the button that starts the game. If the game was distributed by a platform that has
// its own accounts, the player first signs in there or chooses to play as a guest.
class LoginLayer : public UIBaseLayer {
public:
    static LoginLayer* create();
    bool init() override;
    void onExit() override;

    void initCsb();
    void sdkLoginSuccess(Ref*);
    void loginInClickBack(Ref*);
    // Handles both sign-in buttons. The button's name decides whether the player uses their account of the
    // platform or plays as a guest.
    void fbLoginInClickBack(Ref* button);
    void fbLogoutClickBack(Ref*);
    void MainLayerShowNotice(Ref*);
    void DleteNoticeUI(Ref*);

protected:
    bool delaysRewards() const override { return true; }  // no rewards before the login

private:
    void addSignInPanel();
    void playAsGuest();
    std::string nameOfAccount();
    void logIn(Ref*);
    void showAccount();
    enum class Step { SignIn, Start };
    void openStep(Step step);  // shows the panels of this step and hides those of the other one

    WeakPtr<Node> startButton, accountPanel, signInPanel;
    WeakPtr<Layer> loading, notices;
    std::string platformBeforeGuest;  // restored when a guest logs out
};
