#pragma once

#include <string>

#include "Forward.h"
#include "UI/UIBaseLayer.h"

// Pop-ups that the screen base opens and that are not built yet: each is a message box that names what it
// would show.
class PlainPopup : public UIBaseLayer {
public:
    using Layer::init;
    bool init(const std::string& words);

protected:
    virtual void done(Ref*);
};

// One award with its items. Its end brings the next one.
class RewardUI : public PlainPopup {
public:
    static RewardUI* create(const LoginAward& award);
    using PlainPopup::init;
    bool init(const LoginAward& award);

    bool isWaiting = false;  // made from the first of the waiting awards, which it takes off the list

private:
    void done(Ref*) override;
};

struct RecommendCard : PlainPopup {
    static RecommendCard* create();
};

struct TaskRemindLayer : PlainPopup {
    static TaskRemindLayer* create();
};
