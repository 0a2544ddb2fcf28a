#pragma once

#include "Forward.h"
#include "Numbers.h"

// Creates the guides.
class NoviceGuideManager {
public:
    static NoviceGuideManager* getInstance();

    // Returns null if the id is invalid. The caller owns the guide.
    FunctionGuide* CreateNewBieGuider(enum_Guider_State id);
    enum_Guider_State GetCurrentState() const { return currentState; }

    // The id of the guide that was created last, even if it has ended. At first, it is -1.
    enum_Guider_State currentState = enum_Guider_State(-1);
};
