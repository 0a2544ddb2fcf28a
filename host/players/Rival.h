#pragma once

// Makes a simulated player look for fights against other players: in the city war, on the ladder and in the
// Elite Arena. All rivals on a server choose the same mode at the same time, so that they find each other.
class Rival {
public:
    // Call this once per frame with the time since the last call. Returns false if a `Monkey` should act for
    // this player instead: in a battle, when something covers the screen, and for ten seconds of each minute.
    bool act(float seconds);

private:
    static bool takeNextStep();
    static void startSearch();

    double time = 0, nextTap = 0;  // seconds
};
