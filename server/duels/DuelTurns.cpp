// Keeps track of the turns in a duel, and of what the fight is waiting for. After the player's action, the
// opponent has to respond, and then either of them may continue:
//     awaited    what happens                    next state
//     action     the player makes a move         response
//     response   the player makes a move         response (see `maxCost`)
//                the opponent sends a command    either
//                the opponent takes the turn     action (by the opponent)
//     either     the opponent takes the turn     action (by the opponent)
//                the player has an extra turn    response
#include "duels/DuelTurns.h"

#include <algorithm>

#include "duels/DuelCommand.h"

namespace {

constexpr Seconds actionTime = 45;  // for one action, including the animations before it
constexpr Seconds maxDelay = 120;   // the total by which a player's actions may exceed `actionTime`

// The opponent's device plays only two commands per second, so a player could hold it up by sending many.
// Each command therefore has a cost, and a player may not exceed `maxCost` before the opponent's device
// responds. Random numbers cost little, because the device needs almost no time for them.
constexpr int commandCost = 10, randomNumberCost = 1, maxCost = 20 * commandCost;

}  // namespace

void DuelTurns::begin(int player, Seconds now) {
    turn = player;
    stage = duelCommands::firstStage;  // in the first turn, this stage starts without a command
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

// Only the player whose turn it is may act, start the next stage and report the result of an action. After an
// action, the opponent may take over the turn. Both players may send all other commands at any time.
bool DuelTurns::isExpected(int player, const Json& command) const {
    const std::string& name = command["command"].text();
    const bool hasTurn = player == turn;
    if (name == duelCommands::takeTurn) return !hasTurn && awaited != Awaited::action;
    if (name == duelCommands::startStage) return hasTurn && command["stage"] == stage + 1;
    const bool needsTurn = isAction(command) || name == duelCommands::report;
    return hasTurn || !needsTurn;
}

bool DuelTurns::acceptAction(int player, Seconds now) {
    const bool isLastActionPlayed = awaited != Awaited::response;
    if (isLastActionPlayed) {
        costs = {};  // both devices are up to date
    } else if (!addCost(player, commandCost)) {
        return false;
    }
    delays[static_cast<std::size_t>(player)] += std::max<Seconds>(0, now - lastActionTime - actionTime);
    lastActionTime = now;
    awaited = Awaited::response;
    return true;
}

void DuelTurns::startTurn(int player) {
    turn = player;
    ++turns;
    stage = duelCommands::firstStage - 1;  // no stage has started yet
    awaited = Awaited::action;
}

// Returns false if the player has sent more commands than the opponent's device can play in time.
bool DuelTurns::addCost(int player, int cost) {
    int& sum = costs[static_cast<std::size_t>(player)];
    sum += cost;
    return sum <= maxCost;
}

bool DuelTurns::isTooSlow(int player) const {
    return delays[static_cast<std::size_t>(player)] > maxDelay;
}

int DuelTurns::awaitedPlayer() const {
    switch (awaited) {
        case Awaited::action: return turn;
        case Awaited::response: return opponentOf(turn);
        case Awaited::either: return nobody;
    }
    return nobody;
}
