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
    Node* panelOf(int page) const;  // its entry in the menu
    void closeGaps();
    void addTopBar();
    void showRedDots(float);  // in the menu, next to pages with an unclaimed reward
    Node* createPurchasePage(Vec2 place);

    TabMarks selection;
    std::array<WeakPtr<Node>, Count> pages;  // by `Page`
    WeakPtr<Node> menu;
};
