#pragma once

#include "Forward.h"

// What the player has picked for a row; both null when the row runs without a pick.
struct Pick {
    CardSprite* card = nullptr;
    SushiSprite* gem = nullptr;
};

// What a row lets its caster pick from: the cards of a side or of both, or else gems.
struct Choice {
    enum Gems { NoGem, AnyGem, OfColour, OfOtherColour };  // attack gems are never of another colour
    bool friends = false, enemies = false;
    Gems gems = NoGem;
    int colour = -1;
    bool givesColour = false;  // the picked card lends the row a colour
};

// One of the things that a skill row can do. The row (`Skill`) knows its numbers, its caster and its
// targets; a logic keeps nothing between two rows.
//
// A row that wants a pick first shows what may be picked (`offers`), and runs when the player has chosen.
// A logic without `offers` needs none and runs at once.
struct SkillLogic {
    enum Trait : unsigned {
        ChoosesCards = 1,  // a group of targets for the animation
        HelpsFriends = 2,  // the computer uses it on its own side
        RunsLate = 4,      // after the other rows of its skill
        RunsLater = 8,
        CanRunLast = 16,  // when the row asks for it
    };
    bool is(Trait trait) const { return (traits & trait) != 0; }

    void (*run)(Skill&, Pick) = nullptr;  // null: does nothing
    Choice (*offers)(const Skill&) = nullptr;
    unsigned traits = 0;
};

// The numbers by which the skill table names them. The others do nothing.
namespace Logic {
enum {
    Damage,
    Recolour,
    RecolourRandom,
    ClearGems,
    BombGems,
    BurnGems,
    Cleanse = 7,
    Heal,
    Raise,
    Lower,
    AddStatus,
    CountForOthers,
    Drain,
    KeepTurn,
    HitNeighbours,
    SwapValues,
    ModifyAmounts = 19,
    InstallTrigger = 21,
    GrantBonus,
    Transform = 28,
    Absorb,
    Kill,
    Duel,
    CastOneOfFour,
    ChangePlaces,
    count
};
}

const SkillLogic& skillLogic(int id);  // one that does nothing for a number without a logic

// --- DamageLogics.cpp: what hurts and heals
namespace logics {
void damage(Skill&, Pick);
void heal(Skill&, Pick);
void countForOthers(Skill&, Pick);
void drain(Skill&, Pick);
void hitNeighbours(Skill&, Pick);
void modifyAmounts(Skill&, Pick);
void kill(Skill&, Pick);

// --- BoardLogics.cpp: what changes gems
void recolour(Skill&, Pick);
void recolourRandom(Skill&, Pick);
void clearGems(Skill&, Pick);
void bombGems(Skill&, Pick);
void burnGems(Skill&, Pick);

// --- ValueLogics.cpp: statuses and values
void cleanse(Skill&, Pick);
void raise(Skill&, Pick);
void lower(Skill&, Pick);
void addStatus(Skill&, Pick);
void keepTurn(Skill&, Pick);
void swapValues(Skill&, Pick);
void grantBonus(Skill&, Pick);

// --- CardLogics.cpp: triggers, other cards, other places
void installTrigger(Skill&, Pick);
void transform(Skill&, Pick);
void absorb(Skill&, Pick);
void duel(Skill&, Pick);
void castOneOfFour(Skill&, Pick);
void changePlaces(Skill&, Pick);
}  // namespace logics
