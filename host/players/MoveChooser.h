#pragma once

#include "Forward.h"
#include "Prelude.h"

class PlayLayer;

// Chooses the next move of a simulated player in a battle. It asks the AI of the computer opponent, but from
// the player's point of view.
struct MoveChooser {
    struct Move {
        enum class Kind {
            Wait,      // the player cannot do anything at the moment
            Swap,      // swap `gem` with its neighbour `otherGem`
            Cast,      // cast the skill of `card`
            PickCard,  // select `card` as the target of a skill
            PickGem,   // select `gem` as the target of a skill
        };
        Kind kind = Kind::Wait;
        WeakPtr<CardSprite> card = {};
        WeakPtr<SushiSprite> gem = {}, otherGem = {};
    };
    enum class Casting {
        AsOftenAsComputer,
        WheneverPossible,  // casts every skill that is ready
    };
    static Move choose(PlayLayer& battle, Casting casting = Casting::AsOftenAsComputer);
    static bool mustPickTarget();  // a skill is waiting until the player has selected its target
    // Makes the move by calling the functions that the player's touches would call.
    static void perform(PlayLayer& battle, const Move& move);
};
