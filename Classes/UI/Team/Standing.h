#pragma once

enum class StarStep { None, Lit, Unlit, GradeChanged };

// A player's standing on the ladder: the grade, of which 1 is the best, and its stars.
struct Standing {
    int grade = 0, lit = 0, unlit = 0;

    bool operator==(const Standing&) const = default;
    int stars() const { return lit + unlit; }

    // The badge is the picture that shows the stars. Badges 0, 1 and 2 have places for 3, 4 and 5 stars. The
    // last badge shows the number of lit stars as text.
    static constexpr int numberBadge = 3;
    int badge() const;
    bool hasNumberBadge() const { return badge() == numberBadge; }

    // Changes this standing by one star or one grade, and returns what has changed. `None` means that no
    // single star has changed, so there is nothing to animate.
    StarStep moveTowards(const Standing& target);
};
// True if a single duel can lead from `shown` to `target`. False if, for example, a new week has begun.
bool isOneDuelAway(Standing shown, const Standing& target);
