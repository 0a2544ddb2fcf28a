#pragma once

#include <string>

#include "rules/Turn.h"

// A player's name, once and for good. Nobody else has it, or one that looks like it.

// So names are kept, and lines of the chat.
std::string withoutOuterBlanks(const std::string& text);

void getNames(Turn& turn);
void initCharacter(Turn& turn);
void rename(Turn& turn);
