#pragma once

#include <string>
#include <vector>

#include "Parse/GameRecords.h"

// Returns a text such as "Day one" or "Day eight". `key` belongs to a text with a placeholder for the number.
std::string dayWords(const char* key, int day);

// Returns one font size for the names of all these awards. The longest name determines it.
float sizeForNames(const std::vector<itemMap>& awards, float largestSize);
void setAwardName(Node* root, const std::string& text, const itemMap& award, float fontSize);
