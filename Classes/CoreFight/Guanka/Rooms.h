#pragma once

#include <memory>
#include <string>

#include "CoreFight/Guanka/GuankaManager.h"

// Creates the script of a room from its city, floor and number, "1_1_1" to "5_4_5". Null for other ids, so
// that their battles never get a bonus.
std::unique_ptr<GuankaBase> scriptOfRoom(const std::string& id);

// Creates the script of a room with a story of its own. Null for the others; only the first city has such
// rooms.
std::unique_ptr<GuankaBase> storyOfRoom(const std::string& id);
