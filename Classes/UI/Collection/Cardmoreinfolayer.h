#pragma once

#include "UI/UIBaseLayer.h"

// A card in full: portrait, values, skills, and what its owner can do with it. The modes: 0 to 2 from the
// handbook, 3 from the team, 4 from the arena, 6 from a shop, 7 from the events, 8 from the defence team.
class Cardmoreinfolayer : public UIBaseLayer {
public:
    // The callback gets this screen when the card joined or left a team, null when only its data have
    // changed.
    static Cardmoreinfolayer* create(int cardNumber, int mode, Callback callback);

    int getCardId() const { return cardNumber; }
    void setShowDesc(bool) {}

    int lastActionTag = 0;  // 6: the card joins

private:
    int cardNumber = 0;
};
