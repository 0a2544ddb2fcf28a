#pragma once

// A player who wants to fight others: in the war, on the ladder and in the elite arena. By the server's clock
// all rivals go the same way, so that they meet.
class Rival {
public:
    // Has let so much time pass. False while there is nothing to do for him: in a battle, after it, or when
    // he has had enough for a while.
    bool act(float seconds);

private:
    void goOn();

    double time = 0, next = 0;  // seconds
};
