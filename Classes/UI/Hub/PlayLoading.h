#pragma once

#include "UI/Hub/LoadingPage.h"

// The way into a battle and out of it. Whoever comes here has said where it leads: into the battle with
// `loadingToBattle`, else to the switcher's next stage. Meanwhile the pictures of the one screen make room
// for those of the other.
class PlayLoading : public LoadingPage {
public:
    static PlayLoading* create();
    bool init() override;

    void loadNextPic();

private:
    void step(float);
    void leadOn();

    int progress = 0, steps = 0;
};
