#pragma once

#include <string>
#include <vector>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"
#include "UI/UIBaseLayer.h"

// Pop-ups that the screen base opens and that are not built yet: each is a message box that names what it
// would show.
class PlainPopup : public UIBaseLayer {
public:
    using Layer::init;
    bool init(const std::string& words);

private:
    void done(Ref*);
};

struct RewardTipLayer : PlainPopup {
    static RewardTipLayer* create(const std::vector<itemMap>& items, bool celebrate);
    void SetTitle(const std::string&) {}
};

struct RewardUI : PlainPopup {
    static RewardUI* create(const LoginAward& award);
};

struct RecommendCard : PlainPopup {
    static RecommendCard* create();
};

struct TaskRemindLayer : PlainPopup {
    static TaskRemindLayer* create();
};
