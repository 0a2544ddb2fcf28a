#pragma once

#include <vector>

#include "Forward.h"

// A card's values as a duel sends them to the other device.
struct CardSendData {
    void setCardSendData(CardSprite* card);
    bool operator==(const CardSendData&) const = default;

    int arrayID = 0, c_hp = 0, c_attack = 0, c_arror = 0, c_magic = 0;
    int c_cast = 0;  // energy
    std::vector<int> debuffArray;
};
