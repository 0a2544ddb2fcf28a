#pragma once

#include "UI/UIBaseLayer.h"

// All cards of the game. Mode 0 is the screen, mode 1 picks a card for a team.
class Handbook : public UIBaseLayer {
public:
    static Handbook* create() { return create(0, nullptr); }
    static Handbook* create(int mode, Callback callback);  // gets this screen once a card is picked

    int getCardId() const { return cardNumber; }

private:
    int cardNumber = 0;
};
