#pragma once

#include <string>

#include "Forward.h"
#include "Prelude.h"

// Pictures and words for the items and cards that players win, buy or own.

// Returns the file name of a player's portrait: "zhujue_01.png" for `pattern` "zhujue_0%d.png" and picture 0.
std::string portraitOfPlayer(const char* pattern, int picture);
// Returns the picture of a reward. For a card, this is the portrait of its hero.
std::string pictureOf(const itemMap& item);
std::string cardIdOf(int number);    // "12_card" for card 12
bool isCard(const std::string& id);  // true for the id of a card, false for the id of an item
// Returns the text that says how many victories unlock a hero's skill, or "" if it needs none.
std::string favourWords(int skill);
// Shows a reward in the widgets "Image_JL0" (picture), "Text_JL0" (quantity) and "Text_MC0" (name, optional).
// The next reward uses "Image_JL1" and so on; `place` is the number at the end of these names.
void showItem(Node* root, const itemMap& item, int place = 0);
