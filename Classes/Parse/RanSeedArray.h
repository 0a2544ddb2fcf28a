#pragma once

#include <deque>

// Decides the colour of every new gem.
//
// A battle against the computer draws at random, but never three equal colours in a row once the board has
// been filled. A duel draws from numbers that the server sent to both players, so that both boards refill
// alike: nothing else may take a value out of the list, or the boards part. The lessons draw what their
// scripts have laid down, and then at random.
class RanSeedArray {
public:
    void reset();

    // Adds a colour to be drawn after those that wait. A value outside 0 to 6 is brought into range the same
    // way on both devices.
    void addseed(int colour);

    // The next colour, 0 to 6.
    int getRanNum();

private:
    int drawForDuel(int drawnBefore);
    int drawFreely(int drawnBefore);
    bool isThirdInARow(int colour, int drawnBefore) const;
    int takeFirst();

    std::deque<int> seeds;
};
