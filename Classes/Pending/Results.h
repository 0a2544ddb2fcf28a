#pragma once

#include "UI/UIBaseLayer.h"

// The screens after a battle, until they are built: the outcome in one line, and a way on.
class PlainResult : public UIBaseLayer {
public:
    using Layer::init;
    bool init(bool won);

private:
    void goOn(Ref*);
};

struct WinLayer : PlainResult {
    static WinLayer* create();
};
struct LoseLayer : PlainResult {
    static LoseLayer* create();
};
