#pragma once

#include "UI/UIBaseLayer.h"

// What a scripted battle asks for. Its button closes it, and the lesson goes on.
class ConditionFightLayer : public UIBaseLayer {
public:
    static ConditionFightLayer* create();
    bool init() override;
    void backClickCallBack(Ref*);

private:
    WeakPtr<Node> root;
    bool isClosing = false;
};
