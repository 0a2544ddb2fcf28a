#pragma once

#include <cstddef>

#include "Numbers.h"

// Names for the numbers in a row of the skill table. `tools/packing/skills.py` writes these numbers from
// words; `assets/tables/skills.md` explains the words.

// The purpose of a row.
struct RowKind {
    enum Value : int {
        Cast = 0,
        Silent = 1,  // shows nothing: a bonus, or a skill that follows an event
        InstallTrigger = 2,
    };
};

// --- Target cards

// The places of the values that choose a row's targets. The filters are off if their value is -1.
struct Selector {
    enum Place : size_t {
        Side = 0,
        Choice = 1,
        RaceFilter = 2,
        ColourFilter = 3,
        CampFilter = 4,
        StatusFilter = 5,
        AttackTypeFilter = 6,
        AttackAnimationFilter = 7,
        NotCaster = 8,
    };
};

// The side on which a row looks for its targets, seen from the side that casts.
struct TargetSide {
    enum Value : int {
        Friends = 0,
        Enemies = 1,
        Both = 2,
        LendsColour = 7,  // for rows that recolour gems: they take the colour of the picked card
    };
};

// The choice of targets among the cards of that side.
struct CardChoice {
    enum Value : int {
        Everybody = 0,
        Picked = 1,
        Caster = 2,
        Random = 3,
        First = 4,
        Last = 5,
        PickedAndNeighbours = 6,
        PickedAndRandom = 7,
        PickedAndSlot = 8,
        Weakest = 9,
        Strongest = 10,
        RandomWithRepeats = 11,
        CastersNeighbours = 12,
    };
};

// --- Gems

// A row names gems by their colour (`GemColour`) or by one of these groups.
struct GemGroup {
    enum Value : int {
        AnyColour = 7,  // the colour comes from the pick, or is random
        ColourOfPickedCard = 8,
        PickedRow = 9,
        PickedColumn = 10,
        PickedRowAndColumn = 11,
        WithNeighbours = 99,  // not in the table: a gem and the eight around it
    };
};

// The number of gems that a row takes from the group.
struct GemChoice {
    enum Value : int { All = 0, Picked = 1, Some = 2 };
};

// --- Values and amounts

struct CardValue {
    enum Value : int { Attack = 0, Armour = 1, Hp = 2, Magic = 3, Energy = 4 };
};

// The table writes the amount "all" as -1. `ModifyAmounts` rows can change the number, but not its sign.
inline bool isWholeValue(int amount) {
    return amount < 0;
}

// The values of a card that damage reduces.
struct DamageKind {
    enum Value : int { ArmourThenHp = 0, HpOnly = 1, ArmourOnly = 2 };
};

// The logics whose amounts a `ModifyAmounts` row can change.
struct ModifiedLogic {
    enum Value : int { Damage = 0, Raise = 1, Lower = 2, Drain = 3 };
};

// The things that a `CountForOthers` row can count.
struct Counted {
    enum Value : int {
        RecolouredGems = 1,
        ClearedGems = 3,
        BombedGems = 4,
        BurnedGems = 5,
        GemsOnBoard = 101,
        CastersValue = 102,
        ArmysValue = 103,
        TargetsValue = 104,
    };
};

// The value that a `CountForOthers` row reads from a card.
struct CountedValue {
    enum Value : int { Attack = 7, Armour = 8, Hp = 9, Energy = 10 };
};
