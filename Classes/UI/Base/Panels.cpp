// The part of `UIBaseLayer` that moves panels. A screen has up to five panels (at the top, at the bottom, on
// both sides and in the middle) and a list. Each panel slides in when the screen opens. `exitLayer` slides
// all of them out before the next screen opens. If the player stays after all, because the server has refused
// a request, `returnPanels` slides them in again.

#include <utility>

#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/base/Log.h"
#include "engine/scene/Actions.h"
#include "engine/ui/TableView.h"

namespace {

constexpr int exitCoverZ = 999;  // above the panels, but below pop-ups that open after the panels have left
constexpr float overshoot = 20;  // how far side panels slide past their final position
constexpr Vec2 fromLeft{overshoot, 0}, fromRight{-overshoot, 0};

constexpr float slideSeconds = 0.15f;
constexpr float windUpSeconds = 0.05f;  // a side panel first moves a little further in
constexpr float panelSeconds = windUpSeconds + slideSeconds;
constexpr float listSeconds = 0.4f;  // a little more than the list's animation in `slidePanelsOut`

// Slides the top or the bottom panel in or out.
void slide(Node* node, Vec2 to, ActionInterval* fade) {
    node->runAction(fade);
    node->runAction(easeIn(moveTo(slideSeconds, to), 3));
}

// Slides in the top or the bottom panel.
void slideIn(Node* node, Vec2 from, Vec2 to) {
    if (!node) return;
    node->setPosition(from);
    slide(node, to, fadeIn(slideSeconds));
}

// Slides in a side panel. It moves a little past its final position and back.
void swingIn(Node* node, Vec2 from, Vec2 to, Vec2 swing) {
    if (!node) return;
    node->setPosition(from);
    node->runAction(fadeIn(0.25f));
    node->runAction(sequence(easeIn(moveTo(slideSeconds, to + swing), 3), moveTo(0.1f, to)));
}

// Slides out a side panel. It moves a little further in first.
void swingOut(Node* node, Vec2 to, Vec2 swing) {
    const Vec2 inward = node->getPosition() + swing;
    node->runAction(sequence(moveTo(windUpSeconds, inward), easeIn(moveTo(slideSeconds, to), 3)));
}

}  // namespace

// --- Sliding in

void UIBaseLayer::topShow(Node* node, Vec2 from, Vec2 to, bool animate) {
    setTopNode(node);
    m_topPos = from;
    releaseTouches();  // a screen that gets a new top bar stays open, even after `exitLayer`
    if (animate) slideIn(node, from, to);
}

void UIBaseLayer::dropTopBar(Node* bar, Vec2 place) {
    constexpr Vec2 barHeight{0, 96};
    topShow(bar, place + barHeight, place);
}

void UIBaseLayer::downShow(Node* node, Vec2 from, Vec2 to, bool animate) {
    setDownNode(node);
    m_downPos = from;
    if (animate) slideIn(node, from, to);
}

void UIBaseLayer::leftShow(Node* node, Vec2 from, Vec2 to) {
    setLeftNode(node);
    m_leftPos = from;
    swingIn(node, from, to, fromLeft);
}

void UIBaseLayer::rightShow(Node* node, Vec2 from, Vec2 to) {
    setRightNode(node);
    m_rightPos = from;
    swingIn(node, from, to, fromRight);
}

void UIBaseLayer::midShow(Node* node) {
    setMidNode(node);
    if (node) fadeInAction(node, 0.2f);
}

// --- Sliding out

void UIBaseLayer::exitLayer(Callback callback) {
    if (m_isExiting) return;
    m_isExiting = true;
    if (Ref* listener = callback.getTarget()) {  // a count that grows with each visit reveals a leak
        log("m_pListener now getReferenceCount() = %d", listener->getReferenceCount());
    }
    if (callback) m_exitCallback = callback;  // without a new callback, the previous one runs again
    holdTouches();
    const float seconds = slidePanelsOut();
    runAction(sequence(wait(seconds + 0.05f), call([this] {
                           m_isExiting = false;
                           m_exitCallback(this);
                       })));
}

// Returns how many seconds the panels take to slide out.
float UIBaseLayer::slidePanelsOut() {
    m_departed.clear();
    if (Node* top = departing(getTopNode())) slide(top, m_topPos, fadeOut(slideSeconds));
    if (Node* down = departing(getDownNode())) slide(down, m_downPos, fadeOut(slideSeconds));
    const auto slideOutSidePanel = [this](Node* panel, Vec2 outside, Vec2 swing) {
        if (!departing(panel)) return;
        fadeOutAction(panel, panelSeconds);
        swingOut(panel, outside, swing);
    };
    slideOutSidePanel(getRightNode(), m_rightPos, fromRight);
    slideOutSidePanel(getLeftNode(), m_leftPos, fromLeft);
    if (Node* mid = departing(getMidNode())) fadeOutAction(mid, panelSeconds);
    TableView* table = getTableNode();
    if (!table) return m_departed.empty() ? 0 : panelSeconds;
    departing(table);
    table->setAnchorPoint({0.5f, 0.5f});
    table->runAction(sequence(wait(0.05f), scaleTo(0.1f, 1.1f), scaleTo(0.05f, 1.f),
                              call([this, table] { fadeOutAction(table, 0.15f); })));
    return listSeconds;
}

Node* UIBaseLayer::departing(Node* panel) {
    if (panel) m_departed.push_back({panel, panel->getPosition()});
    return panel;
}

void UIBaseLayer::holdTouches() {
    if (m_exitCover) return;  // touches are already blocked
    m_exitCover = Node::create();
    addChild(m_exitCover, exitCoverZ);
    swallowTouches(m_exitCover);
}

void UIBaseLayer::releaseTouches() {
    if (m_exitCover) m_exitCover->removeFromParent();
}

// --- Sliding in again, because the player stays

// Runs when the server has refused a request, for example the one that `exitLayer`'s callback has sent.
void UIBaseLayer::returnPanels(Ref*) {
    if (m_isExiting) return;
    releaseTouches();
    auto panels = std::exchange(m_departed, {});
    const auto isBack = [](const Placed& panel) {  // panels fade out while they leave
        return !panel.node || panel.node->getOpacity() > 0;
    };
    std::erase_if(panels, isBack);
    if (panels.empty()) return;
    for (const Placed& panel : panels) {
        panel.node->setPosition(panel.place);
        // The top and the bottom panel have faded out without their children, so `backEnter` can fade them
        // in. In all other panels, `fadeOutAction` has also faded out everything below them.
        const bool haveChildrenFaded = panel.node != getTopNode() && panel.node != getDownNode();
        if (haveChildrenFaded) {
            panel.node->setOpacity(255);
            fadeInAction(panel.node, 0.2f);
        }
    }
    backEnter(nullptr);
}

// Lets all panels slide in from outside the screen, even those that have not left it. Each one slides to its
// current position, so `returnPanels` first resets the positions of panels that are still outside.
void UIBaseLayer::backEnter(Ref*) {
    releaseTouches();
    if (Node* top = getTopNode()) topShow(top, m_topPos, top->getPosition());
    if (Node* down = getDownNode()) downShow(down, m_downPos, down->getPosition());
    if (Node* right = getRightNode()) rightShow(right, m_rightPos, right->getPosition());
    if (Node* left = getLeftNode()) leftShow(left, m_leftPos, left->getPosition());
    if (Node* mid = getMidNode()) midShow(mid);
}
