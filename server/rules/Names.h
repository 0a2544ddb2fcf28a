#pragma once

#include <string>

#include "rules/Turn.h"

// The player's name. It is unique and can never be changed.

// Removes spaces at both ends of a name or a chat line.
std::string withoutOuterBlanks(const std::string& text);

void getNames(Turn& turn);
void initCharacter(Turn& turn);
void rename(Turn& turn);
