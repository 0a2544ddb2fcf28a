#pragma once

#include "UI/UIBaseLayer.h"

// The player's mail.
class MailLayer : public UIBaseLayer {
public:
    static MailLayer* create();
};
