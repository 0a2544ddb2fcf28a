#include "duels/DuelTurns.h"

#include <algorithm>

#include "duels/DuelCommand.h"

namespace {

constexpr int firstStage = 5;       // the stages of a turn are 5, 6 and 7
constexpr Seconds actionTime = 45;  // for one action, including the animations before it
constexpr Seconds maxDelay = 120;   // how long a player may exceed this time in total
// Some commands may be sent at any time. Because the opponent's device plays only two of them per second,
// each has a cost, and a player can hold the opponent up only until the maximum is reached. Random numbers
// take almost no time.
constexpr int commandCost = 10, randomNumberCost = 1, maxCost = 20 * commandCost;

}  // namespace

void DuelTurns::begin(int first, Seconds now) {
    turn = first;
    stage = firstStage;  // both devices start the first turn by themselves
    lastActionTime = now;
}

bool DuelTurns::accept(int player, const Json& command, Seconds now) {
    if (!isExpected(player, command)) return false;
    const std::string& name = command["command"].text();
    const auto side = static_cast<std::size_t>(player);
    if (isAction(command)) {
        const bool isNormalPace = isActionDue || hasOpponentResponded;
        if (isNormalPace) {
            costs = {};
        } else {
            costs[side] += commandCost;
            if (costs[side] > maxCost) return false;
        }
        delays[side] += std::max<Seconds>(0, now - lastActionTime - actionTime);
        lastActionTime = now;
        isActionDue = hasOpponentResponded = false;
    } else if (name == duelCommands::takeTurn) {
        turn = player;
        ++turns;
        stage = firstStage - 1;
        isActionDue = true;
    } else if (name == duelCommands::startStage) {
        ++stage;
    } else {
        costs[side] += name == duelCommands::randomNumber ? randomNumberCost : commandCost;
        if (costs[side] > maxCost) return false;
        if (player != turn) hasOpponentResponded = true;
    }
    return true;
}

// Only the player whose turn it is may act and report. The opponent may take the turn after an action.
bool DuelTurns::isExpected(int player, const Json& command) const {
    const std::string& name = command["command"].text();
    if (name == duelCommands::takeTurn) return player != turn && !isActionDue;
    if (name == duelCommands::startStage) return player == turn && command["stage"] == stage + 1;
    return player == turn || (!isAction(command) && name != duelCommands::report);
}

bool DuelTurns::isTooSlow(int player) const {
    return delays[static_cast<std::size_t>(player)] > maxDelay;
}

int DuelTurns::idlePlayer() const {
    if (isActionDue) return turn;
    return hasOpponentResponded ? nobody : 1 - turn;
}
