#pragma once

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"

// One award with its words and items, in the order in which they wait. Its end brings the next one.
class RewardUI : public UIBaseLayer {
public:
    static RewardUI* create(const LoginAward& award);

    bool isWaiting = false;  // made from the first of the waiting awards, which it takes off the list

private:
    void done(Ref*);
};
