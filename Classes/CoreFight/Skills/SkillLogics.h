#pragma once

#include "Forward.h"

// What the player has picked for a row; both null when the row runs without a pick.
struct Pick {
    CardSprite* card = nullptr;
    SushiSprite* gem = nullptr;
};

// One of the 34 things that a skill row can do. The row (`Skill`) knows its numbers, its caster and its
// targets; a logic keeps nothing between two rows.
//
// A row that wants a pick first shows what may be picked (`openPick`), and runs when the player has chosen.
// A logic without `openPick` needs none and runs at once.
struct SkillLogic {
    void (*run)(Skill&, Pick) = nullptr;  // null: does nothing
    void (*openPick)(Skill&) = nullptr;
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
    ChangePlaces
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
