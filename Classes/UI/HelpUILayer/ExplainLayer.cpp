/*
 * Turns a page number into a layout file, shows that layout above a dark layer, and removes itself
 * when the button is clicked or a touch ends outside the page's picture.
 */
#include "UI/HelpUILayer/ExplainLayer.h"

#include <algorithm>
#include <array>

#include "Tools/PathTools.h"
#include "UI/ScreenTools.h"
#include "engine/draw/ColorLayer.h"
#include "engine/scene/Touch.h"

namespace {

// The order must match `Page`, whose values are the indices. The assertion below checks only the
// number of entries.
constexpr std::array layouts{
    "jingjiSM.csb",     // Arena
    "tiantiSM.csb",     // Ladder
    "zhujueSM.csb",     // Profile
    "chengzhanSM.csb",  // CityWar
    "bangzhuSM.csb",    // Help
};
static_assert(layouts.size() == ExplainLayer::Help + 1);

}  // namespace

ExplainLayer* ExplainLayer::create(int page) {
    return make<ExplainLayer>(page);
}

bool ExplainLayer::init(int page) {
    if (!Layer::init()) return false;
    addChild(ColorLayer::create({0, 0, 0, 200}));
    // Numbers out of range show the nearest page: -1 gives `Arena`, 9 gives `Help`.
    const char* file = layouts[static_cast<size_t>(std::clamp(page, int{Arena}, int{Help}))];
    Node* layout = addLayout(this, PathTools::getInstance()->convertRealPath(file, PathKind::CsbUpdate));
    Node* panel = find(layout, "Panel_1");
    pageImage = find(panel, "Image_BG");
    bindClick(panel, "Button_FH", {this, &ExplainLayer::menuCallback});

    swallowTouches(this)->onTouchEnded = [this](Touch* touch, Event*) {
        // If the layout has no picture, any tap closes the page.
        if (!pageImage || !pageImage->getBoundingBox().contains(touch->getLocation())) removeFromParent();
    };
    return true;
}

void ExplainLayer::menuCallback(Ref*) {
    removeFromParent();
}
