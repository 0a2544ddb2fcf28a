#pragma once

#include <string>
#include <vector>

#include "Parse/GameRecords.h"

// Returns a text such as "Day one" or "Day eight". The text with this key has a placeholder for the number.
std::string dayWords(const char* key, int day);

// Returns a font size for the names of awards that are shown together. The longest name decides.
float sizeForNames(const std::vector<itemMap>& awards, float largestSize);
void setAwardName(Node* root, const std::string& text, const itemMap& award, float fontSize);
