#pragma once

#include "host/players/BattlePlayer.h"

// Plays as most people do: looks at the board for a while and makes the computer's choice.
class OrdinaryPlayer {
public:
    void act(PlayLayer& battle, float seconds);    // has let so much time pass
    static bool isAsked(const PlayLayer& battle);  // for a move or a target

private:
    BattlePlayer sense;
    float thought = 0;
};
