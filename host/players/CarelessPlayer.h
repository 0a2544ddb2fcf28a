#pragma once

#include <cstdint>

#include "engine/base/Geometry.h"
#include "host/players/BattlePlayer.h"

// Plays with a finger and without patience: casts whenever the button is lit, touches what moves, opens and
// closes panels and settings at any moment, and lets his time run out. Between all that he makes the moves
// that make sense.
class CarelessPlayer {
public:
    void act(PlayLayer& battle, float seconds);  // has let so much time pass
    uint64_t course() const { return touches; }  // tells two courses apart

private:
    void touchAnything(PlayLayer& battle);
    void makeMove(PlayLayer& battle);
    void touch(engine::Vec2 from, engine::Vec2 to);
    void tap(engine::Node* node);

    BattlePlayer sense;
    float rest = 0;
    uint64_t touches = 0;
};
