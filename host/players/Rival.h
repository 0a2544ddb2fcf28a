#pragma once

#include <vector>

// A player who wants to fight others: in the war, on the ladder and in the elite arena. By the server's clock
// all rivals go the same way, so that they meet.
class Rival {
public:
    // Has let so much time pass. False while somebody else may have the fingers: in a battle, when something
    // lies in the way, and for ten seconds of each minute.
    bool act(float seconds);
    // The first of these buttons that is there. False when none is.
    static bool press(const std::vector<const char*>& names);

private:
    static void setOut();

    double time = 0, next = 0;  // seconds
};
