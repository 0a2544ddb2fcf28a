#pragma once

#include <string>

#include "UI/UIBaseLayer.h"

// Celebrates that a part of the game has opened. It cannot be tapped away; its end is told by the message
// "cmd_newfuncopen" with the feature's name.
class NewFuncOpen : public UIBaseLayer {
public:
    static NewFuncOpen* create(const std::string& feature);
    using Layer::init;
    bool init(const std::string& feature);

private:
    void initEffect();

    std::string m_newFunc;
};
