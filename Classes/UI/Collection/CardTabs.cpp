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

}  // namespace

void Cardmoreinfolayer::addTabs(Node* root) {
    auto* shape = DrawNode::create();
    shape->drawPolygon({{410, 170}, {1110, 170}, {1110, 700}, {410, 700}}, {255, 255, 255, 255});
    auto* window = ClippingNode::create(shape);
    root->addChild(window);
    tabArea = window;

    for (int i = 0; i < tabCount; ++i) {
        const std::string name = tabLooks[i].name, caption = textOf(tabLooks[i].caption);
        const auto place = static_cast<size_t>(i);
        setText(root, "Text_" + name, caption);
        setText(root, "Text_" + name + "2", caption);
        tabButtons[place] = bindClick(root, "btn_" + name, [this, i](Ref*) { pressTab(i); });
        tabMarks[place] = find(root, "Image_" + name);
        setShown(root, "btn_" + name, CardPopupParts::of(mode).hasTab(i));
    }
}

// Continues the guide about cards. Its next step explains the second tab, so cards without this tab have to
// wait.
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
    setCardInfo();  // after a level-up, the old panel shows the new values with a delay, but now it
                    // disappears
    if (isMaxLevel()) showGoldenFace();
    markTab();
    if (panel) panel->removeFromParent();
    panel = createPanel();
    tabArea->addChild(panel.get());
    // The layout only has two places: one for the details, and one for all other tabs.
    const char* place = tab == Details ? "FileNode_xiangqing" : "FileNode_fenjie";
    if (const Node* home = find(tabArea->getParent(), place)) panel->setPosition(home->getPosition());
    if (tab == Details) detailBntCallBack(0);
    if (tab == LevelUp) setLevelUp();
    if (tab == Decompose) showSouls();
}

// Marks the open tab and moves its button down a little.
void Cardmoreinfolayer::markTab() {
    for (int i = 0; i < tabCount; ++i) {
        const auto place = static_cast<size_t>(i);
        Node *button = tabButtons[place], *mark = tabMarks[place];
        if (mark) mark->setVisible(i == tab && button && button->isVisible());
        if (!button) continue;
        button->stopAllActions();
        button->setPositionY(idleTabY);
        if (i == tab) button->runAction(moveTo(0.1f, {button->getPositionX(), openTabY}));
    }
}

Node* Cardmoreinfolayer::createPanel() {
    switch (tab) {
        case LevelUp: return levelUpCard();
        case Decompose: return decomposeCard();
        case Advance: {  // a text that says that cards cannot do this yet
            Node* layer = Node::create();
            addLayout(layer, "jinjie.csb");
            return layer;
        }
        default: return detailCard();
    }
}
