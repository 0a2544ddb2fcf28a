#pragma once

#include <string>

#include "Prelude.h"

// "Day one" to "Day eight", in the words of a text with room for the number's word.
std::string dayWords(const char* key, int day);

// An award's name in a small place: the longer, the smaller.
void setFittedText(Node* root, const std::string& text, const std::string& words, float points);
