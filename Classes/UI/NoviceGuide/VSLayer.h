#pragma once

#include "UI/UIBaseLayer.h"

// Who fights whom, before a scripted battle.
class VSLayer : public UIBaseLayer {
public:
    static VSLayer* create();
};
