#pragma once

#include "UI/UIBaseLayer.h"

// A page of rules over the darkened screen: 0 arena, 1 ladder, 2 profile, 3 city war, 4 help. Its button or
// a tap beside the page closes it.
class ExplainLayer : public UIBaseLayer {
public:
    static ExplainLayer* create(int kind);
    using Layer::init;
    bool init(int kind);
    void menuCallback(Ref* sender);

private:
    WeakPtr<Node> pageImage;
};
