#pragma once

#include "store/Json.h"

// The commands of a duel, which one device sends and the other one plays, too.
namespace duelCommands {

constexpr const char* move = "CMD_MoveCell";
constexpr const char* cast = "CMD_FightSkill";
constexpr const char* report = "CMD_MoveActionOver";  // the values of all cards after an action
constexpr const char* takeTurn = "CMD_SetTurnStage";
constexpr const char* startStage = "CMD_ChangeStage";
constexpr const char* randomNumber = "CMD_CreateRan";
constexpr const char* extraTurn = "CMD_SynControlRight";
constexpr const char* statusUpdate = "CMD_BuffUpdate";

constexpr int firstStage = 5, lastStage = 7;  // the stages of a turn

}  // namespace duelCommands

// True if the opponent's device can play this command: it is known, and all its members have valid values.
bool isPlayableCommand(const Json& command);
// True for a move or a cast of a skill.
bool isAction(const Json& command);
