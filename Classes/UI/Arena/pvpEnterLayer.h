#pragma once

#include "UI/UIBaseLayer.h"

// The screen on which the player pays for a new run in the Elite Arena, with a ticket or with gold. After the
// payment, the server sends the cards to pick from.
class pvpEnterLayer : public UIBaseLayer {
public:
    static pvpEnterLayer* create();
    ~pvpEnterLayer() override;
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;
    void rightShow(Node* node, Vec2 from, Vec2 to) override;  // slides in faster, and later out to the left

private:
    enum Button { Back, Pay, Rules };

    void initCsb();
    void addPrice(Vec2 place);
    void addBars();
    void menuCallback(Ref* sender);
    void exitCb(Ref*);
    void nextCb(Ref*);
};
