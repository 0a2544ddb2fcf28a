#pragma once

#include "UI/UIBaseLayer.h"

// The page with the mission of a scripted battle. When the player closes it, the battle's guide continues.
class ConditionFightLayer : public UIBaseLayer {
public:
    static ConditionFightLayer* create();
    bool init() override;
    void backClickCallBack(Ref*);

private:
    WeakPtr<Node> root;
    bool isClosing = false;
};
