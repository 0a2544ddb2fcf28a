#pragma once

#include "UI/Hub/LoadingPage.h"

// The loading screen before and after a battle. While it is shown, it frees the pictures of the old screen
// and loads those of the new one.
//
// The battle follows if `CGameData::loadingToBattle` is true, otherwise the screen
// `SceneManager::m_nextStage`. Set both before you open this screen.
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
