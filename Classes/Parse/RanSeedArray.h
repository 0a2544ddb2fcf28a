#pragma once

#include <deque>

// Decides the colour of every new gem.
//
// - In a battle against the computer, the colours are random. After the first board, the same colour never
//   comes three times in a row.
// - In a duel, the server sends the same list of colours to both players, so that both boards get the same
//   gems. No other code may take colours from the list, or the boards get out of sync.
// - A scripted battle first uses the colours of its script, then random ones.
class RanSeedArray {
public:
    void reset();

    // Appends a colour to the list. An invalid number is converted to a valid colour in the same way on both
    // devices of a duel, so their boards stay equal.
    void addseed(int colour);

    // Returns the next colour, 0 to 6.
    int getRanNum();

private:
    int draw(int drawnBefore);
    int drawForDuel(int drawnBefore);
    int drawFreely(int drawnBefore);
    bool isThirdInARow(int colour, int drawnBefore) const;
    int takeFirst();

    std::deque<int> colours;  // the remaining colours from the server or the script
};
