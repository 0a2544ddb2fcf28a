#include "duels/DuelTurns.h"

#include <algorithm>

#include "duels/DuelCommand.h"

namespace {

constexpr int firstStage = 5;       // the stages of a turn are 5, 6 and 7
constexpr Seconds actionTime = 45;  // for one action, including the animations before it
constexpr Seconds maxDelay = 120;   // how long a player may exceed this time in total

// The opponent's device plays only two commands per second, so a player could hold it up by sending many.
// Each command therefore has a cost, and a player whose costs exceed the maximum is stopped. Random numbers
// take almost no time.
constexpr int commandCost = 10, randomNumberCost = 1, maxCost = 20 * commandCost;

}  // namespace

void DuelTurns::begin(int player, Seconds now) {
    turn = player;
    stage = firstStage;  // both devices start the first turn by themselves
    lastActionTime = now;
}

bool DuelTurns::accept(int player, const Json& command, Seconds now) {
    if (!isExpected(player, command)) return false;
    const std::string& name = command["command"].text();
    if (isAction(command)) return acceptAction(player, now);
    if (name == duelCommands::takeTurn) {
        turn = player;
        ++turns;
        stage = firstStage - 1;  // the player announces the first stage next
        awaited = Awaited::action;
        return true;
    }
    if (name == duelCommands::startStage) {
        ++stage;
        return true;
    }
    if (!addCost(player, name == duelCommands::randomNumber ? randomNumberCost : commandCost)) return false;
    if (player != turn && awaited == Awaited::response) awaited = Awaited::either;
    return true;
}

// Only the player whose turn it is may act and report. The opponent may take the turn after an action.
bool DuelTurns::isExpected(int player, const Json& command) const {
    const std::string& name = command["command"].text();
    if (name == duelCommands::takeTurn) return player != turn && awaited != Awaited::action;
    if (name == duelCommands::startStage) return player == turn && command["stage"] == stage + 1;
    return player == turn || (!isAction(command) && name != duelCommands::report);
}

bool DuelTurns::acceptAction(int player, Seconds now) {
    // A device responds after it has played everything before. The costs of both players then start again at
    // 0. An action without a response to the last one is possible, but costs as much as other commands.
    if (awaited != Awaited::response) {
        costs = {};
    } else if (!addCost(player, commandCost)) {
        return false;
    }
    delays[static_cast<std::size_t>(player)] += std::max<Seconds>(0, now - lastActionTime - actionTime);
    lastActionTime = now;
    awaited = Awaited::response;
    return true;
}

// Returns false if the player's costs exceed the maximum.
bool DuelTurns::addCost(int player, int cost) {
    int& sum = costs[static_cast<std::size_t>(player)];
    sum += cost;
    return sum <= maxCost;
}

bool DuelTurns::isTooSlow(int player) const {
    return delays[static_cast<std::size_t>(player)] > maxDelay;
}

int DuelTurns::idlePlayer() const {
    switch (awaited) {
        case Awaited::action: return turn;
        case Awaited::response: return 1 - turn;
        case Awaited::either: break;
    }
    return nobody;
}
