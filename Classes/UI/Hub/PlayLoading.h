#pragma once

#include "UI/Hub/LoadingPage.h"

// The loading screen before and after a battle. While it is shown, it frees the pictures of the old screen
// and loads those of the new one.
//
// If `CGameData::loadingToBattle` is true, the battle follows, otherwise `SceneManager::m_nextStage`. Set
// them before you open this screen.
class PlayLoading : public LoadingPage {
public:
    static PlayLoading* create();
    bool init() override;

    void loadNextPic();

private:
    void step(float);
    void openNextScreen();

    int progress = 0, steps = 0;
};
