#pragma once

#include <array>

#include "UI/TabMarks.h"
#include "UI/UIBaseLayer.h"

class GiftPage;
class SignInPage;

// The events: signing in day by day, the gifts of the first days, the offer for a first purchase, and the
// awards for drawing cards. Each is a page of its own; a menu at the left turns to it.
class DailyActiveLayer : public UIBaseLayer {
public:
    static DailyActiveLayer* create();
    bool init() override;

    void showPage(int page);

private:
    enum Page { SignIn, Gifts, FirstPurchase, Draws, Count };

    void newDay(Ref*);
    void addMenu(Vec2 place);
    void addTopBar();
    void showWhatWaits(float);
    Node* createPurchasePage(Vec2 place);

    TabMarks marks;
    std::array<WeakPtr<Node>, Count> pages;
    WeakPtr<Node> menuPanels;
    WeakPtr<SignInPage> signIn;
    WeakPtr<GiftPage> gifts;
};
