#pragma once

#include "UI/UIBaseLayer.h"

// A page of rules above the darkened screen. Its button or a tap outside the page closes it.
class ExplainLayer : public UIBaseLayer {
public:
    enum Page { Arena, Ladder, Profile, CityWar, Help };
    static ExplainLayer* create(int page);
    using Layer::init;
    bool init(int page);
    void menuCallback(Ref* sender);

private:
    WeakPtr<Node> pageImage;
};
