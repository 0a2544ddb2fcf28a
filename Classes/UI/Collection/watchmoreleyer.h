#pragma once

#include "UI/UIBaseLayer.h"

// The full picture of a card, with its story.
class watchmoreleyer : public UIBaseLayer {
public:
    static watchmoreleyer* create(int cardNumber);
    using Layer::init;
    bool init(int cardNumber);
    void menuCallBack(Ref*);
};
