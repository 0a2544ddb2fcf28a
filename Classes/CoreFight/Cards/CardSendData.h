#pragma once

#include <vector>

#include "Forward.h"

// The values of a card, as one device of a duel reports them to the other one.
struct CardSendData {
    void setCardSendData(CardSprite* card);
    bool operator==(const CardSendData&) const = default;

    int arrayID = 0, c_hp = 0, c_attack = 0, c_arror = 0, c_magic = 0;
    int c_cast = 0;  // energy
    std::vector<int> debuffArray;
};
