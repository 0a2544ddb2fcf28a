#pragma once

#include <array>

#include "UI/TabMarks.h"
#include "UI/UIBaseLayer.h"

// The screen with the events. Each has its own page, and a menu on the left switches between them: the daily
// sign-in, the gifts of the first days, the offer for a first purchase, and the rewards for opening card
// packs.
class DailyActiveLayer : public UIBaseLayer {
public:
    static DailyActiveLayer* create();
    bool init() override;

    enum Page { SignIn, Gifts, FirstPurchase, Draws, Count };
    void showPage(int page);

private:
    void addMenu(Vec2 place);
    Node* panelOf(int page) const;  // the page's menu entry
    void closeGaps();
    void addTopBar();
    void showRedDots(float);  // marks the menu entries of pages with an unclaimed reward
    Node* createPurchasePage(Vec2 place);

    TabMarks selection;
    std::array<WeakPtr<Node>, Count> pages;  // indexed by `Page`
    WeakPtr<Node> menu;
};
