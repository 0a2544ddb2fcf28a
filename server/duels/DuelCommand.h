#pragma once

#include "store/Json.h"

// True for a fight command that the other device can play: a known one, with every member in its place and
// range. Card numbers are the sender's own 0 to 3, his enemy's 10 to 13, and -1 for none.
bool isPlayableCommand(const Json& command);
// A move or a cast.
bool isAction(const Json& command);
