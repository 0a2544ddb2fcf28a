#pragma once

#include <string>

#include "UI/ScreenTools.h"

// What the screens of the ladder's chests have in common.

// Diamonds for opening a chest that needs so many seconds more. One that needs none is free.
int priceOfOpening(long seconds);

// One chest counts down at a time; the first place goes by itself.
bool isAnotherCounting(int place);

// Of its quality, "a" to "d"; "" for any other, which keeps the layout's picture. The state is "" or "_open".
std::string chestPicture(const std::string& quality, const char* state = "");
