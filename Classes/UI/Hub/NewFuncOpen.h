#pragma once

#include <string>

#include "UI/UIBaseLayer.h"

// A part of the game has opened.
class NewFuncOpen : public UIBaseLayer {
public:
    static NewFuncOpen* create(const std::string& feature);
};
