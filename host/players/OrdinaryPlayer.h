#pragma once

class PlayLayer;

// A simulated player who plays like most people: thinks for two seconds, then makes a sensible move.
class OrdinaryPlayer {
public:
    void act(PlayLayer& battle, float seconds);   // call once per frame with the time since the last call
    static bool canAct(const PlayLayer& battle);  // the battle is waiting for a move or the target of a skill

private:
    float thinkingSeconds = 0;
};
