#pragma once

#include <string>
#include <vector>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

// The large picture of a card: its art, the frame and icon of its quality, its energy stone, values, name and
// race. Card packs, rewards, the collection and the details of a card show it in different layouts, but all
// of these layouts use the same names for its widgets.
struct CardFace {
    const CardBase* card = nullptr;  // null if the face is empty
    int attack = 0, armour = 0, hp = 0;
    int lv = 1, num = 1;
    int quality = 0;  // see `shownQuality`

    // Returns a card at the level of the player's own copy, or at level 1 if they have none.
    static CardFace of(const std::string& cardId);
    static CardFace ofFirstLevel(const CardBase* definition);
    static CardFace ofOwned(CardSprite* card);  // with its current bonuses

    void show(Node* panel) const;        // call it only once, because it adds the energy stone
    void showValues(Node* panel) const;  // updates level, copies, attack, armour and health
    static void hideCopies(Node* panel);
};

// Returns the quality whose pictures, sounds and lights a card uses. Only 0 to 4 have sets of their own:
// quality 5 uses set 4, and quality 6 uses set 2.
int shownQuality(int quality);

// Creates the energy stone of a card: a stone in its first colour, half covered by its second colour, if it
// has one. Null if the card has no colour. The stone's lower left corner is at the parent's origin.
Node* costStone(const std::vector<int>& colours);
