#pragma once

// The experience bar of the result screens. It counts the player's experience from the old total up to the
// new one, one point at a time, and starts again from empty at each new level.
class ExpBar {
public:
    ExpBar(int level, int oldTotal, int newTotal);

    enum Step { Rises, LevelGained, Done };
    Step step();  // adds one point

    int level() const { return shownLevel; }
    int percent() const;

private:
    void enterLevel();
    bool isAtHighestLevel() const;

    int shownLevel;
    int inLevel = 0, needed = 0;  // the experience gained in this level, and what the next level needs
    int shownTotal, finalTotal;
};
