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

// Side panels slide a little past their final position and back. Before they slide out, they first move a
// little further in.
constexpr float overshoot = 20;
constexpr Vec2 fromLeft{overshoot, 0}, fromRight{-overshoot, 0};

constexpr float slideSeconds = 0.15f;
constexpr float windUpSeconds = 0.05f;
constexpr float panelSeconds = windUpSeconds + slideSeconds;

ActionInterval* slideTo(Vec2 place) {
    return easeIn(moveTo(slideSeconds, place), 3);
}

// Slides in the top or the bottom panel.
void slideInBar(Node* bar, Vec2 from, Vec2 to) {
    if (!bar) return;
    bar->setPosition(from);
    bar->runAction(fadeIn(slideSeconds));
    bar->runAction(slideTo(to));
}

void slideInSidePanel(Node* panel, Vec2 from, Vec2 to, Vec2 pastEnd) {
    if (!panel) return;
    constexpr float returnSeconds = 0.1f;
    panel->setPosition(from);
    panel->runAction(fadeIn(slideSeconds + returnSeconds));
    panel->runAction(sequence(slideTo(to + pastEnd), moveTo(returnSeconds, to)));
}

}  // namespace

// --- Sliding in

void UIBaseLayer::topShow(Node* node, Vec2 from, Vec2 to, bool animate) {
    setTopNode(node);
    m_topPos = from;
    releaseTouches();  // in case the screen stays open after `exitLayer`
    if (animate) slideInBar(node, from, to);
}

void UIBaseLayer::dropTopBar(Node* bar, Vec2 place) {
    constexpr Vec2 barHeight{0, 96};
    topShow(bar, place + barHeight, place);
}

void UIBaseLayer::downShow(Node* node, Vec2 from, Vec2 to, bool animate) {
    setDownNode(node);
    m_downPos = from;
    if (animate) slideInBar(node, from, to);
}

void UIBaseLayer::leftShow(Node* node, Vec2 from, Vec2 to) {
    setLeftNode(node);
    m_leftPos = from;
    slideInSidePanel(node, from, to, fromLeft);
}

void UIBaseLayer::rightShow(Node* node, Vec2 from, Vec2 to) {
    setRightNode(node);
    m_rightPos = from;
    slideInSidePanel(node, from, to, fromRight);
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
    blockTouches();
    m_departed.clear();
    constexpr float emptyScreenSeconds = 0.05f;
    callAfter(slidePanelsOut() + emptyScreenSeconds, [this] {
        m_isExiting = false;
        m_exitCallback(this);
    });
}

float UIBaseLayer::slidePanelsOut() {
    slideOutBar(getTopNode(), m_topPos);
    slideOutBar(getDownNode(), m_downPos);
    slideOutSidePanel(getRightNode(), m_rightPos, fromRight);
    slideOutSidePanel(getLeftNode(), m_leftPos, fromLeft);
    fadeOutPanel(getMidNode());
    if (TableView* list = getTableNode()) return fadeOutList(list);
    return m_departed.empty() ? 0 : panelSeconds;
}

void UIBaseLayer::slideOutBar(Node* bar, Vec2 outside) {
    if (!bar) return;
    m_departed.push_back({.panel = bar, .place = bar->getPosition(), .haveChildrenFaded = false});
    bar->runAction(fadeOut(slideSeconds));
    bar->runAction(slideTo(outside));
}

void UIBaseLayer::slideOutSidePanel(Node* panel, Vec2 outside, Vec2 windUp) {
    if (!panel) return;
    fadeOutPanel(panel);
    const Vec2 inward = panel->getPosition() + windUp;
    panel->runAction(sequence(moveTo(windUpSeconds, inward), slideTo(outside)));
}

void UIBaseLayer::fadeOutPanel(Node* panel) {
    if (!panel) return;
    m_departed.push_back({.panel = panel, .place = panel->getPosition(), .haveChildrenFaded = true});
    fadeOutAction(panel, panelSeconds);
}

// The list grows for a moment before it fades out. Returns how many seconds this takes, with a pause at the
// start and at the end.
float UIBaseLayer::fadeOutList(TableView* list) {
    constexpr float pauseSeconds = 0.05f, growSeconds = 0.1f, shrinkSeconds = 0.05f, fadeSeconds = 0.15f;
    m_departed.push_back({.panel = list, .place = list->getPosition(), .haveChildrenFaded = true});
    list->setAnchorPoint({0.5f, 0.5f});
    list->runAction(sequence(wait(pauseSeconds), scaleTo(growSeconds, 1.1f), scaleTo(shrinkSeconds, 1.f),
                             call([this, list] { fadeOutAction(list, fadeSeconds); })));
    return pauseSeconds + growSeconds + shrinkSeconds + fadeSeconds + pauseSeconds;
}

void UIBaseLayer::blockTouches() {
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
    bool isPanelMissing = false;
    for (const Departed& departed : std::exchange(m_departed, {})) {
        Node* panel = departed.panel;
        // The screen may have called `backEnter` itself, so some panels may be back already.
        const bool isOutside = panel && panel->getOpacity() == 0;
        if (!isOutside) continue;
        isPanelMissing = true;
        panel->setPosition(departed.place);
        if (departed.haveChildrenFaded) {
            panel->setOpacity(255);
            fadeInAction(panel, 0.2f);
        }
    }
    if (isPanelMissing) backEnter(nullptr);  // also fades in the top and the bottom bar
}

// Slides all panels, even those that have not left, from outside the screen to their current positions.
// `returnPanels` therefore first resets panels that are still outside.
void UIBaseLayer::backEnter(Ref*) {
    releaseTouches();
    if (Node* top = getTopNode()) topShow(top, m_topPos, top->getPosition());
    if (Node* down = getDownNode()) downShow(down, m_downPos, down->getPosition());
    if (Node* right = getRightNode()) rightShow(right, m_rightPos, right->getPosition());
    if (Node* left = getLeftNode()) leftShow(left, m_leftPos, left->getPosition());
    if (Node* mid = getMidNode()) midShow(mid);
}
