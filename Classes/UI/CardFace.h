#pragma once

#include <string>
#include <vector>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

// The large picture of a card: art, frame and icon of its quality, energy stone, values, name and people.
// Packs, awards, the handbook and a card's own screen all show it, each in a layout of its own with the same
// widgets.
struct CardFace {
    const CardBase* card = nullptr;  // null: an empty face
    int attack = 0, armour = 0, hp = 0;
    int lv = 1, num = 1;
    int quality = 0;  // as the pictures count it

    static CardFace of(const std::string& cardId);  // at the level that he has, if he has been here before
    static CardFace ofFirstLevel(const CardBase* definition);
    static CardFace ofOwned(CardSprite* card);  // with the bonuses that it has now

    void show(Node* panel) const;        // once: it adds the stone
    void showValues(Node* panel) const;  // what a level or a copy more changes
};

// Qualities have pictures, sounds and lights from 0 to 4: 5 shows as 4, 6 as 2.
int shownQuality(int quality);

// The stone of a card's first colour, with half a stone of its second on it; null without a colour. Its lower
// left corner stands on its parent's origin.
Node* costStone(const std::vector<int>& colours);
