#pragma once

#include "Forward.h"
#include "Prelude.h"

class PlayLayer;

// Says what a player would do next in a battle: the computer's choice among all that a player may do.
// Whoever asks does it, with a finger or by a call.
class BattlePlayer {
public:
    enum class Deed { Wait, Swap, Cast, PickCard, PickGem };
    struct Move {
        Deed deed = Deed::Wait;
        WeakPtr<CardSprite> card;         // that casts or is picked
        WeakPtr<SushiSprite> gem, other;  // that is picked, or changes places with the other
    };
    Move next(PlayLayer& battle);
    static void carryOut(PlayLayer& battle, const Move& move);  // by the calls that a finger leads to

    bool lovesSkills = false;  // casts whatever is charged; else as seldom as the computer

private:
    Move choose(PlayLayer& battle);
};
