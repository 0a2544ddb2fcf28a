#pragma once

#include "UI/UIBaseLayer.h"

// The whole picture of a card, with his story.
class watchmoreleyer : public UIBaseLayer {
public:
    static watchmoreleyer* create(int cardNumber);
    using Layer::init;
    bool init(int cardNumber);
    void menuCallBack(Ref*);
};
