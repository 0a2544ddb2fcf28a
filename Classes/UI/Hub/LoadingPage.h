#pragma once

#include <string>

#include "UI/UIBaseLayer.h"

// A picture, a line of words and a bar along which a light runs: what the player sees while something is
// loaded. Nothing below it can be touched.
class LoadingPage : public UIBaseLayer {
protected:
    bool isShowingGain() const override { return true; }
    void openPage(const std::string& picture, const std::string& words);  // "" leaves the layout's picture
    void showProgress(float percent);

    WeakPtr<Text> words;

private:
    WeakPtr<LoadingBar> bar;
    WeakPtr<Spine> light;
};
