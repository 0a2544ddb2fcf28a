#pragma once

#include "UI/UIBaseLayer.h"

// The screen on which the player pays for a new run in the Elite Arena, with a ticket or with gold. After the
// payment, the server sends the cards to pick from.
class pvpEnterLayer : public UIBaseLayer {
public:
    static pvpEnterLayer* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;
    // Slides in faster than in other screens. When the screen closes, the panel leaves to the left.
    void rightShow(Node* node, Vec2 from, Vec2 to) override;

private:
    enum Button { Back, Pay, Rules };

    void initCsb();
    void addPrice(Vec2 place);
    void addBars();
    void menuCallback(Ref* sender);
    void pay();
    void exitCb(Ref*);  // back to the entrance
    void nextCb(Ref*);  // starts the run
};
