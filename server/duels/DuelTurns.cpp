#include "duels/DuelTurns.h"

#include <algorithm>

#include "duels/DuelCommand.h"

namespace {

constexpr int firstStage = 5;  // of three: to the other device they are its enemy's
// From one action to the next: the gems fall, and the clock leaves half a minute. What a player takes beyond
// it adds up.
constexpr Seconds actionTime = 45, longestDelay = 120;
// For words that can come at any time. The other device takes in two a second; rolls, which come in many at
// once, hardly hold it up.
constexpr int word = 10, roll = 1, mostChatter = 20 * word;

}  // namespace

void DuelTurns::begin(int first, Seconds now) {
    turn = first;
    stage = firstStage;  // it begins on both devices by itself
    acted = now;
}

bool DuelTurns::accept(int player, const Json& command, Seconds now) {
    if (!mayCome(player, command)) return false;
    const std::string& name = command["command"].text();
    const auto side = static_cast<std::size_t>(player);
    if (isAction(command)) {
        // Until the other device has answered, a further one is a word like others.
        if (isOpen || isAnswered) {
            chatter = {};
        } else if ((chatter[side] += word) > mostChatter) {
            return false;
        }
        delays[side] += std::max<Seconds>(0, now - acted - actionTime);
        acted = now;
        isOpen = isAnswered = false;
    } else if (name == "CMD_SetTurnStage") {
        turn = player;
        ++turns;
        stage = firstStage - 1;
        isOpen = true;
    } else if (name == "CMD_ChangeStage") {
        ++stage;
    } else {
        chatter[side] += name == "CMD_CreateRan" ? roll : word;
        if (chatter[side] > mostChatter) return false;
        if (player != turn) isAnswered = true;
    }
    return true;
}

// Only who has the turn acts and reports. The other one takes it over when he has seen the action.
bool DuelTurns::mayCome(int player, const Json& command) const {
    const std::string& name = command["command"].text();
    if (name == "CMD_SetTurnStage") return player != turn && !isOpen;
    if (name == "CMD_ChangeStage") return player == turn && command["stage"] == stage + 1;
    return player == turn || (!isAction(command) && name != "CMD_MoveActionOver");
}

bool DuelTurns::hasDawdled(int player) const {
    return delays[static_cast<std::size_t>(player)] > longestDelay;
}

int DuelTurns::idler() const {
    if (isOpen) return turn;
    return isAnswered ? nobody : 1 - turn;
}
