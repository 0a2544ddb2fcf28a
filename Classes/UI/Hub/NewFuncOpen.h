#pragma once

#include <string>

#include "UI/UIBaseLayer.h"

// The pop-up that celebrates a newly unlocked feature. The player cannot close it. When its animation has
// ended, it posts "cmd_newfuncopen" with the name of the feature.
class NewFuncOpen : public UIBaseLayer {
public:
    static NewFuncOpen* create(const std::string& feature);
    using Layer::init;
    bool init(const std::string& feature);

private:
    void initEffect();
    void leave();

    std::string m_newFunc;
};
