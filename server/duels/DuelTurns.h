#pragma once

#include <array>

#include "store/Clock.h"
#include "store/Json.h"

// The players of a duel are numbered 0 and 1.
constexpr int opponentOf(int player) {
    return 1 - player;
}

// Keeps track of whose turn it is in a duel, and which commands may come next.
//
// A turn has three stages. The player whose turn it is announces each of them and then acts: makes a move or
// casts a skill. The opponent's device repeats the action. Then the opponent either takes the turn or, if the
// action has earned an extra turn, sends another command and waits for the next action.
//
// A modified client could skip or repeat stages, keep the turn, or send more commands than the opponent's
// device can play. This would cost the opponent time or a move, so the server does not pass such commands on.
class DuelTurns {
public:
    static constexpr int nobody = -1;

    // Starts the first turn. Called once.
    void begin(int player, Seconds now);
    // Updates the state for a valid command. Returns false if an unmodified client would not send it now.
    bool accept(int player, const Json& command, Seconds now);

    int count() const { return turns; }  // how many turns have started
    Seconds lastAction() const { return lastActionTime; }
    // True if the delays of the player's actions add up to too much. Thinking for too long cannot cause this,
    // because the client then makes a move by itself.
    bool isTooSlow(int player) const;
    // Returns the player whom the fight is waiting for, or `nobody` if either of them could continue it.
    int awaitedPlayer() const;

private:
    // The next event that the duel is waiting for.
    enum class Awaited {
        action,    // the player whose turn it is makes a move or casts a skill
        response,  // the opponent sends a command, which shows that their device has played the action
        either     // the opponent takes the turn, or the player acts again in an extra turn
    };

    bool isExpected(int player, const Json& command) const;
    bool acceptAction(int player, Seconds now);
    void startTurn(int player);
    bool addCost(int player, int cost);

    Awaited awaited = Awaited::action;
    int turn = 0;  // the player whose turn it is
    int turns = 1;
    int stage = 0;  // the last stage of this turn that has started
    Seconds lastActionTime = 0;
    // For each player:
    std::array<Seconds, 2> delays{};  // the total time by which actions have exceeded their limit
    std::array<int, 2> costs{};       // of the commands that the opponent's device may not have played yet
};
