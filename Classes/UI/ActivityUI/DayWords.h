#pragma once

#include <string>
#include <vector>

#include "Parse/GameRecords.h"

// "Day one" to "Day eight", in the words of a text with room for the number's word.
std::string dayWords(const char* key, int day);

// The size for the names of awards that are seen together: the longest says how small.
float sizeForNames(const std::vector<itemMap>& awards, float points);
void setAwardName(Node* root, const std::string& text, const itemMap& award, float size);
