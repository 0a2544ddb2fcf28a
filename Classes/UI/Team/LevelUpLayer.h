#pragma once

#include "UI/UIBaseLayer.h"

// The player has gained a level. Any touch closes it, once it has been seen.
class LevelUpLayer : public UIBaseLayer {
public:
    static LevelUpLayer* create();
    bool init() override;
    void menuCallback(Ref*);

private:
    void initCsb();
    void addLights(Node* layout);

    bool isSeen = false;
};
