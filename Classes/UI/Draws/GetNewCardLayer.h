#pragma once

#include <vector>

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"

// Shows cards that the player has just won, one after the other. Its end is told by a message: after a battle
// "cmd_showuserlevelup", after a summoning "removecardmore".
class GetNewCardLayer : public UIBaseLayer {
public:
    static GetNewCardLayer* create(const std::vector<itemMap>& cards, bool award);
};
