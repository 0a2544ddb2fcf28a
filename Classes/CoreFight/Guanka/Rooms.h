#pragma once

#include <memory>
#include <string>

#include "CoreFight/Guanka/GuankaManager.h"

// The script of a room by its city, floor and number, "1_1_1" to "5_4_5"; null for anything else.
std::unique_ptr<GuankaBase> scriptOfRoom(const std::string& id);

// Of a room that tells a story; null when it has none. They all stand in the first city.
std::unique_ptr<GuankaBase> storyOfRoom(const std::string& id);
