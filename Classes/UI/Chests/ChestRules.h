#pragma once

#include <string>

#include "UI/ScreenTools.h"

// Rules and pictures that the screens for ladder chests share. The chests are in `CGameData::chestList`.

// Marks chests as ready when their countdown has ended, because the server sends no message about it.
void markReadyChests();

// Returns how many diamonds it costs to open a chest with this much time left. A chest that is ready is free.
int priceOfOpening(long secondsLeft);

// Returns the picture of a chest with this quality, "a" to "d", or "" for an invalid quality. The suffix is
// "" for a closed chest and "_open" for an open one.
std::string chestPicture(const std::string& quality, const char* suffix = "");
