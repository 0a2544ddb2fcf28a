#pragma once

#include "UI/UIBaseLayer.h"

// What a new run in the elite arena costs: a ticket, or gold without one. Paying asks the server for the
// cards to choose from.
class pvpEnterLayer : public UIBaseLayer {
public:
    static pvpEnterLayer* create();
    ~pvpEnterLayer() override;
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;
    void rightShow(Node* node, Vec2 from, Vec2 to) override;  // comes in quickly, and leaves to the left

private:
    enum Button { Back, Pay, Rules };

    void initCsb();
    void addPrice(Vec2 place);
    void addBars();
    void menuCallback(Ref* sender);
    void exitCb(Ref*);
    void nextCb(Ref*);
};
