// The picture, the text and the progress bar that the loading screens share.
#include "UI/Hub/LoadingPage.h"

#include "UI/ScreenTools.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/LoadingBar.h"
#include "engine/ui/Text.h"

namespace {

constexpr float pointsPerPercent = 13.34f;  // the progress bar is as wide as the screen

}  // namespace

void LoadingPage::openPage(const std::string& picture, const std::string& firstWords) {
    Node* panel = find(addLayout(this, "Loading.csb"), "Panel_tujian");
    if (!picture.empty()) setPicture(panel, "Image_BG", picture);
    words = find<Text>(panel, "Text_2");
    if (words) words->setString(firstWords);
    bar = find<LoadingBar>(panel, "LoadingBar_1");
    light = CREATE_COMMON_SPINE("interface_loading", this, /*additive=*/true);
    if (light) light->playForever("animation");
    showProgress(0);
    swallowTouches(this);
}

void LoadingPage::showProgress(float percent) {
    if (bar) bar->setPercent(percent);
    if (light) light->setPosition(percent * pointsPerPercent, 0);
}
