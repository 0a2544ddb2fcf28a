// Whose turn it is in a duel, and which commands may come next. After the player's action, the opponent has
// to respond, and then either of them may continue:
//     awaited    who continues                    next state
//     action     the player makes a move          response
//     response   the opponent sends any command   either
//     either     the opponent takes the turn      action (by the opponent)
//                the player has an extra turn     response
#include "duels/DuelTurns.h"

#include <algorithm>

#include "duels/DuelCommand.h"

namespace {

constexpr Seconds actionTime = 45;  // for one action, including the animations before it
constexpr Seconds maxDelay = 120;   // by how much all actions of a player together may exceed this time

// The opponent's device plays only two commands per second, so a player could hold it up by sending many.
// Each command therefore has a cost, and a player may not exceed `maxCost` before the opponent's device
// responds. Random numbers cost little, because the device needs almost no time for them.
constexpr int commandCost = 10, randomNumberCost = 1, maxCost = 20 * commandCost;

}  // namespace

void DuelTurns::begin(int player, Seconds now) {
    turn = player;
    stage = duelCommands::firstStage;  // both devices start the first turn by themselves
    lastActionTime = now;
}

bool DuelTurns::accept(int player, const Json& command, Seconds now) {
    if (!isExpected(player, command)) return false;
    const std::string& name = command["command"].text();
    if (isAction(command)) return acceptAction(player, now);
    if (name == duelCommands::takeTurn) {
        startTurn(player);
        return true;
    }
    if (name == duelCommands::startStage) {
        ++stage;
        return true;
    }
    const int cost = name == duelCommands::randomNumber ? randomNumberCost : commandCost;
    if (!addCost(player, cost)) return false;
    const bool isResponse = player != turn && awaited == Awaited::response;
    if (isResponse) awaited = Awaited::either;
    return true;
}

// Only the player whose turn it is may act, start the next stage and report the result of an action. The
// opponent may take the turn after an action. Both players may send all other commands at any time.
bool DuelTurns::isExpected(int player, const Json& command) const {
    const std::string& name = command["command"].text();
    const bool hasTurn = player == turn;
    if (name == duelCommands::takeTurn) return !hasTurn && awaited != Awaited::action;
    if (name == duelCommands::startStage) return hasTurn && command["stage"] == stage + 1;
    const bool needsTurn = isAction(command) || name == duelCommands::report;
    return hasTurn || !needsTurn;
}

bool DuelTurns::acceptAction(int player, Seconds now) {
    if (awaited == Awaited::response) {
        // The opponent's device has not responded to the last action yet, so this one costs as much as any
        // other command.
        if (!addCost(player, commandCost)) return false;
    } else {
        costs = {};  // the opponent's device has played everything up to the last action
    }
    delays[static_cast<std::size_t>(player)] += std::max<Seconds>(0, now - lastActionTime - actionTime);
    lastActionTime = now;
    awaited = Awaited::response;
    return true;
}

void DuelTurns::startTurn(int player) {
    turn = player;
    ++turns;
    stage = duelCommands::firstStage - 1;  // the player's next command starts the first stage
    awaited = Awaited::action;
}

// Returns false if the player has sent more than the opponent's device can play.
bool DuelTurns::addCost(int player, int cost) {
    int& sum = costs[static_cast<std::size_t>(player)];
    sum += cost;
    return sum <= maxCost;
}

bool DuelTurns::isTooSlow(int player) const {
    return delays[static_cast<std::size_t>(player)] > maxDelay;
}

int DuelTurns::awaitedPlayer() const {
    const int opponent = 1 - turn;
    switch (awaited) {
        case Awaited::action: return turn;
        case Awaited::response: return opponent;
        case Awaited::either: return nobody;
    }
    return nobody;
}
