#pragma once

// What moves on the result screens, step by step, as plain numbers.

// The bar of the player's experience. Levels end where the table says; past its end there is nothing to gain.
class ExpBar {
public:
    ExpBar(int level, int exp, int goal);

    enum Step { Rises, LevelGained, Done };
    Step step();  // one point

    int level() const { return shownLevel; }
    int percent() const;

private:
    void enterLevel();

    int shownLevel, within = 0, span = 0;
    int reached, goal;
};

// A place on the ladder: the grade, of which 1 is the best, and its stars.
struct Standing {
    int grade = 0, lit = 0, unlit = 0;

    bool operator==(const Standing&) const = default;
    int stars() const { return lit + unlit; }
    int badge() const;  // 0 to 3: which of the badges shows so many stars
    bool countsStars() const { return badge() == 3; }
};

enum class StarStep { None, Lit, Unlit, GradeChanged };
// One star, or one grade, from where the player was towards where he is.
StarStep moveTowards(Standing& shown, const Standing& target);
// Else more than this one duel lies between them: a week has ended meanwhile.
bool isOneStarAway(Standing shown, const Standing& target);
