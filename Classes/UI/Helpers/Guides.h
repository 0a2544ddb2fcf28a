#pragma once

#include <string>

// Guides explain single screens to new players. Each guide has a flag, for example "gacha". The server lists
// the guides that the player has not finished.
//
// The life cycle of a guide: another screen enables the guide; when its own screen opens, it becomes the
// current guide; then the screen continues it step by step until it is finished.

bool isGuideUnfinished(const std::string& flag);
bool isGuideEnabled(const std::string& flag);  // true if the guide will start when its screen opens
bool isCurrentGuide(const std::string& flag);  // true if the guide is running
// Starts the guide's next step when the player has done what the guide asked for. Does nothing if the guide
// is finished.
void continueGuide(const std::string& flag);
// Call this before opening a guide's screen, so that the guide starts there. Without it, the player would
// explore the screen alone, and the guide would later explain things that the player has already done.
void enableGuide(const std::string& flag);
