#pragma once

#include <string>

#include "UI/UIBaseLayer.h"

// The base class of the loading screens: a picture, a line of text and a progress bar with a light at its
// end. It blocks all touches below it.
class LoadingPage : public UIBaseLayer {
protected:
    bool delaysRewards() const override { return true; }
    // If `picture` is empty, the page keeps the picture of its layout.
    void openPage(const std::string& picture, const std::string& words);
    void showProgress(float percent);

    WeakPtr<Text> words;

private:
    WeakPtr<LoadingBar> bar;
    WeakPtr<Spine> light;
};
