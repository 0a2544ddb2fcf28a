#pragma once

#include <array>

#include "store/Json.h"
#include "store/World.h"

// Whose turn it is in a duel, and which words may come next.
//
// Whoever has seen the other one act takes the turn over, tells of its three stages as they begin, and acts:
// once, or more often where he earns it. An honest device leaves no stage out, tells of none twice and never
// gives its turn away. The other one would lose his move by that, or his time.
class DuelTurns {
public:
    static constexpr int nobody = -1;

    void begin(int first, Seconds now);
    // Notes a playable command. False for one that no honest device sends now.
    bool accept(int player, const Json& command, Seconds now);

    int count() const { return turns; }
    Seconds lastAction() const { return acted; }
    // Was too slow for too long. An honest device acts for whoever lets his time run out.
    bool hasDawdled(int player) const;
    // Who is to blame when neither goes on: has not acted, or has not answered an action. After that only the
    // two know whose turn it is.
    int idler() const;

private:
    bool mayCome(int player, const Json& command) const;

    int turn = 0;
    int turns = 1;  // begun
    int stage = 0;
    bool isOpen = true;      // he has not acted yet: it cannot pass
    bool isAnswered = true;  // the other one has spoken since the last action
    Seconds acted = 0;
    std::array<Seconds, 2> delays{};
    std::array<int, 2> chatter{};  // since the last action
};
