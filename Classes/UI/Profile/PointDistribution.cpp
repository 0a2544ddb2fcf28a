// The second mode of the panel with the elements: the player takes back all points and distributes them
// again. `draft` contains the new distribution until the player confirms it.

#include <algorithm>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/Profile/ElementPanel.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"

void ElementPanel::startDistributing() {
    const Master* player = CGameData::getInstance()->myMaster;
    if (std::ranges::all_of(player->nature, [](int owned) { return owned == 0; }))
        return CreateTIPLayer(textOf("key524"));  // "You have no element points to move yet."
    if (CGameData::getInstance()->allItems.elementRefreshItem < 1)
        return CreateTIPLayer(textOf("key525"));  // "You need element powder."
    showMode(Distributing);
}

// Switches between adding single points and distributing all of them again. A new distribution starts with no
// points in any element.
void ElementPanel::showMode(Mode newMode) {
    mode = newMode;
    held.reset();
    draft = {};
    const bool isDistributing = mode == Distributing;
    normalBar->setVisible(!isDistributing);
    distributingBar->setVisible(isDistributing);
    dropBar(isDistributing ? distributingBar : normalBar);
    slideCells();
    refresh(Silent);
}

void ElementPanel::dropBar(Node* bar) {
    const Node* home = find(layout.get(), "ProjectNode_UP");
    const Vec2 place = home ? home->getPosition() : bar->getPosition();
    bar->stopAllActions();
    bar->setPosition(place + Vec2(0, 90));
    bar->runAction(moveTo(0.15f, place));
}

// Slides in the cells of the new mode, and slides out those of the old one. All cells of an element move by
// the width of a cell, and slow down shortly before the end.
void ElementPanel::slideCells() {
    const bool isDistributing = mode == Distributing;
    const float offset = isDistributing ? -cellWidth : 0;
    const float startOfSlowPart = isDistributing ? 20 : -20;  // the cells come from the right or the left
    auto slide = [&](Node* cell, float normalX, bool staysVisible) {
        if (!cell) return;
        const Vec2 to{normalX + offset, 0};
        cell->stopAllActions();
        cell->setVisible(true);
        cell->runAction(sequence(easeIn(moveTo(0.15f, to + Vec2(startOfSlowPart, 0)), 3), moveTo(0.1f, to),
                                 staysVisible ? show() : hide()));
    };
    for (const ElementView& view : views) {
        slide(view.detail, detailX, !isDistributing);
        slide(view.edit, editX, isDistributing);
    }
}

// Handles a touch on the button that adds a point to an element (`step` is 1) or takes one back (-1). While
// the button is held, `repeatStep` changes further points.
void ElementPanel::touchStepButton(int step, int element, TouchPhase phase) {
    if (phase == TouchPhase::Moved) return;
    if (phase == TouchPhase::Began) {
        if (step > 0) continueTutorial();
        playClick();
        held = {.element = element, .step = step};
        return;
    }
    const bool isShortTap = held && !held->hasStepped;
    if (phase == TouchPhase::Ended && isShortTap) takeStep();
    held.reset();
}

void ElementPanel::repeatStep(float) {
    takeStep();
}

void ElementPanel::takeStep() {
    if (!held || mode != Distributing) return;
    int& points = draft[held->element];
    const bool isPossible = held->step > 0 ? freePoints() > 0 : points > 0;
    if (!isPossible) return;
    held->hasStepped = true;
    points += held->step;
    playSound("common_element_lvup.mp3");
    refresh(Celebrated);
}

void ElementPanel::clearPoints() {
    draft = {};
    refresh(Silent);
}

void ElementPanel::confirm() {
    sent = draft;
    RequestData::getInstance()->send_UserElement({draft.begin(), draft.end()});
}

// Runs when the server has accepted the new distribution of the points.
void ElementPanel::UpDateUILayer(Ref*) {
    showMode(Normal);
    for (int element = 0; element < elementCount; ++element) {
        if (sent[element] > 0) shine(element);
    }
}
