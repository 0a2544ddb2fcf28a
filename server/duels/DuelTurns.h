#pragma once

#include <array>

#include "store/Json.h"
#include "store/World.h"

// Whose turn it is in a duel, and which commands may come next.
//
// After seeing the opponent's action, a player takes the turn, announces its three stages one by one, and
// acts. An extra turn allows another action. A modified client could skip or repeat stages or keep the turn,
// which would cost the opponent time or a move, so the server does not pass such commands on.
class DuelTurns {
public:
    static constexpr int nobody = -1;

    void begin(int first, Seconds now);
    // Updates the state for a valid command. Returns false if an unmodified client would not send it now.
    bool accept(int player, const Json& command, Seconds now);

    int count() const { return turns; }  // how many turns have started
    Seconds lastAction() const { return lastActionTime; }
    // True if the player has exceeded the time for actions by too much. This cannot happen by thinking too
    // long, because the client then makes a move by itself.
    bool isTooSlow(int player) const;
    // Returns the player who holds up the fight: the one who has not acted, or the one who has not responded
    // to an action. Returns `nobody` if both have done so, because the server then cannot know who is next.
    int idlePlayer() const;

private:
    bool isExpected(int player, const Json& command) const;

    int turn = 0;  // the player whose turn it is, 0 or 1
    int turns = 1;
    int stage = 0;
    bool isActionDue = true;           // there was no action in this turn yet, so the opponent cannot take it
    bool hasOpponentResponded = true;  // since the last action
    Seconds lastActionTime = 0;
    // For each player:
    std::array<Seconds, 2> delays{};  // time beyond `actionTime`, in the whole fight
    std::array<int, 2> costs{};       // of the commands since the last action
};
