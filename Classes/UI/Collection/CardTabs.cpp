// The tabs of a card's pop-up. `CardDetails.cpp`, `CardLevelUp.cpp` and `CardDecompose.cpp` create their
// contents.

#include "Parse/CGameData.h"
#include "UI/Collection/CardPopupParts.h"
#include "UI/ScreenTools.h"
#include "engine/draw/ClippingNode.h"
#include "engine/draw/DrawNode.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Widget.h"

namespace {

constexpr float idleTabY = 100, openTabY = 85;
struct TabLook {
    const char* name;     // part of its widgets' names
    const char* caption;  // a text key
};
constexpr TabLook tabLooks[] = {
    {"XQ", "key541"},  // Details
    {"SJ", "key542"},  // LevelUp
    {"FJ", "key543"},  // Decompose
    {"JJ", "key544"},  // Advance
};

constexpr int firstSkill = 0;

}  // namespace

void Cardmoreinfolayer::addTabs(Node* root) {
    auto* visibleArea = DrawNode::create();
    visibleArea->drawPolygon({{410, 170}, {1110, 170}, {1110, 700}, {410, 700}}, {255, 255, 255, 255});
    auto* window = ClippingNode::create(visibleArea);
    root->addChild(window);
    tabArea = window;

    static_assert(std::size(tabLooks) == tabCount);
    for (int i = 0; i < tabCount; ++i) {
        const std::string name = tabLooks[i].name, caption = textOf(tabLooks[i].caption);
        setText(root, "Text_" + name, caption);
        setText(root, "Text_" + name + "2", caption);
        tabWidgets[i] = {.button = bindClick(root, "btn_" + name, [this, i](Ref*) { pressTab(i); }),
                         .mark = find(root, "Image_" + name)};
        setShown(root, "btn_" + name, CardPopupParts::of(mode).hasTab(i));
    }
}

// Continues the guide about cards, whose next step explains the tab `LevelUp`. If this pop-up has no such
// tab, the guide waits until the player opens one that has it.
void Cardmoreinfolayer::goOnWithGuide() {
    if (CardPopupParts::of(mode).hasTab(LevelUp) && isCurrentGuide("cards")) continueGuide("cards");
}

// Runs when the player taps on a tab.
void Cardmoreinfolayer::pressTab(int chosen) {
    removeAllEffect();
    endPause();
    chooseNowLayer(chosen);
    if (chosen == LevelUp) lastActionTag = OpenLevelUp;
    if (chosen == Decompose) lastActionTag = OpenDecompose;
    if (chosen == LevelUp) goOnWithGuide();
}

void Cardmoreinfolayer::chooseNowLayer(int chosen) {
    if (chosen == tab || !tabArea) return;
    tab = chosen;
    shownSkill = none;
    // After a level-up, the old panel updates the card's picture with a delay. Because the panel is removed
    // now, the picture has to be updated here.
    setCardInfo();
    if (isMaxLevel()) showGoldenFace();
    markTab();
    constexpr const char *placeOfDetails = "FileNode_xiangqing", *placeOfOthers = "FileNode_fenjie";
    switch (tab) {
        case Details:
            openPanel(detailCard(), placeOfDetails);
            detailBntCallBack(firstSkill);
            break;
        case LevelUp:
            openPanel(levelUpCard(), placeOfOthers);
            setLevelUp();
            break;
        case Decompose:
            openPanel(decomposeCard(), placeOfOthers);
            showSouls();
            break;
        case Advance: openPanel(Layouts::load("jinjie.csb"), placeOfOthers); break;  // "Coming soon"
        default: break;
    }
}

void Cardmoreinfolayer::openPanel(Node* newPanel, const char* place) {
    if (panel) panel->removeFromParent();
    panel = newPanel;
    tabArea->addChild(newPanel);
    moveToMarker(newPanel, tabArea->getParent(), place);
}

// Marks the open tab and moves its button down a little.
void Cardmoreinfolayer::markTab() {
    for (int i = 0; i < tabCount; ++i) {
        const bool isOpen = i == tab;
        Node *button = tabWidgets[i].button, *mark = tabWidgets[i].mark;
        if (mark) mark->setVisible(isOpen && button && button->isVisible());
        if (!button) continue;
        button->stopAllActions();
        button->setPositionY(idleTabY);
        if (isOpen) button->runAction(moveTo(0.1f, {button->getPositionX(), openTabY}));
    }
}
