// The tabs of a card's pop-up. `CardDetails.cpp`, `CardLevelUp.cpp` and `CardDecompose.cpp` create their
// contents.

#include "Parse/CGameData.h"
#include "UI/Collection/CardPopupParts.h"
#include "UI/ScreenTools.h"
#include "engine/draw/ClippingNode.h"
#include "engine/draw/DrawNode.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Widget.h"

namespace {

constexpr float idleTabY = 100, openTabY = 85;
struct TabLook {
    const char* name;     // in the names of its widgets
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
    for (size_t i = 0; i < tabCount; ++i) {
        const int which = static_cast<int>(i);
        const std::string name = tabLooks[i].name, caption = textOf(tabLooks[i].caption);
        setText(root, "Text_" + name, caption);
        setText(root, "Text_" + name + "2", caption);
        tabButtons[i] = bindClick(root, "btn_" + name, [this, which](Ref*) { pressTab(which); });
        tabMarks[i] = find(root, "Image_" + name);
        setShown(root, "btn_" + name, CardPopupParts::of(mode).hasTab(which));
    }
}

// Continues the guide about cards, whose next step explains how to level up a card. If this card has no such
// tab, the guide waits until the player opens a card that has one.
void Cardmoreinfolayer::goOnWithGuide() {
    if (CardPopupParts::of(mode).hasTab(LevelUp) && isCurrentGuide("cards")) continueGuide("cards");
}

// Runs when the player taps on a tab.
void Cardmoreinfolayer::pressTab(int chosen) {
    removeAllEffect();
    isLevelUpRequested = false;
    resumeButtons();
    chooseNowLayer(chosen);
    if (chosen == LevelUp) goOnWithGuide();
}

void Cardmoreinfolayer::chooseNowLayer(int chosen) {
    if (chosen == tab || !tabArea) return;
    tab = chosen;
    shownSkill = -1;
    // After a level-up, the old panel updates the card's picture with a delay. Because the panel is removed
    // now, the picture has to be updated here.
    setCardInfo();
    if (isMaxLevel()) showGoldenFace();
    markTab();
    if (panel) panel->removeFromParent();
    panel = createPanel();
    tabArea->addChild(panel.get());
    // The layout only has two places: one for the details, and one for all other tabs.
    const char* place = tab == Details ? "FileNode_xiangqing" : "FileNode_fenjie";
    if (const Node* home = find(tabArea->getParent(), place)) panel->setPosition(home->getPosition());
    if (tab == Details) detailBntCallBack(firstSkill);
    if (tab == LevelUp) setLevelUp();
    if (tab == Decompose) showSouls();
}

// Marks the open tab and moves its button down a little.
void Cardmoreinfolayer::markTab() {
    for (size_t i = 0; i < tabCount; ++i) {
        const bool isOpen = static_cast<int>(i) == tab;
        Node *button = tabButtons[i], *mark = tabMarks[i];
        if (mark) mark->setVisible(isOpen && button && button->isVisible());
        if (!button) continue;
        button->stopAllActions();
        button->setPositionY(idleTabY);
        if (isOpen) button->runAction(moveTo(0.1f, {button->getPositionX(), openTabY}));
    }
}

Node* Cardmoreinfolayer::createPanel() {
    switch (tab) {
        case LevelUp: return levelUpCard();
        case Decompose: return decomposeCard();
        case Advance: {  // only a board that says "Coming soon"
            Node* layer = Node::create();
            addLayout(layer, "jinjie.csb");
            return layer;
        }
        default: return detailCard();
    }
}
