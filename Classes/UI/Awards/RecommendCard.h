#pragma once

#include "UI/UIBaseLayer.h"

// Cards offered at a discount.
class RecommendCard : public UIBaseLayer {
public:
    static RecommendCard* create();
};
