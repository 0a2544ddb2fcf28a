#pragma once

#include "Forward.h"
#include "Numbers.h"

// Makes the guiders.
class NoviceGuideManager {
public:
    static NoviceGuideManager* getInstance();

    FunctionGuide* CreateNewBieGuider(enum_Guider_State id);  // the caller's; null for a number without one
    enum_Guider_State GetCurrentState() const { return currentState; }

    // Of the guider that was made last, also after it has gone; -1 before the first.
    enum_Guider_State currentState = enum_Guider_State(-1);
};
