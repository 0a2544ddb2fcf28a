#pragma once

#include "store/Json.h"

// The commands that decide whose turn it is and who wins. The others only keep the two devices in sync.
namespace duelCommands {

constexpr const char* move = "CMD_MoveCell";
constexpr const char* cast = "CMD_FightSkill";
constexpr const char* report = "CMD_MoveActionOver";  // the values of all cards after an action
constexpr const char* takeTurn = "CMD_SetTurnStage";
constexpr const char* startStage = "CMD_ChangeStage";
constexpr const char* randomNumber = "CMD_CreateRan";

}  // namespace duelCommands

// True if the opponent's device can play this command: it is known, and all its members have valid values.
// Cards 0 to 3 belong to the sender, 10 to 13 to the opponent. -1 means no card.
bool isPlayableCommand(const Json& command);
// True for a move or a cast of a skill.
bool isAction(const Json& command);
