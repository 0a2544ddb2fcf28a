#pragma once

#include <string>

#include "UI/UIBaseLayer.h"

// A chest of this quality flies in: the result screens show it.
class ChestBoxShow : public UIBaseLayer {
public:
    static ChestBoxShow* create(const std::string& quality);
};
