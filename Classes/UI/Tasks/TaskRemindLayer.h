#pragma once

#include "UI/UIBaseLayer.h"

// Tells which tasks were just done.
class TaskRemindLayer : public UIBaseLayer {
public:
    static TaskRemindLayer* create();
};
