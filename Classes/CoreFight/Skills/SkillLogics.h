#pragma once

#include <cstddef>
#include <vector>

#include "Forward.h"
#include "Prelude.h"

// The card or gem that the player has picked for a row. Both are null if the row runs without a pick.
struct Pick {
    CardSprite* card = nullptr;
    SushiSprite* gem = nullptr;
};

// The cards or gems that a row offers the player to pick from.
struct Choice {
    enum Gems { NoGem, AnyGem, OfColour, OfOtherColour };  // `OfOtherColour` leaves out attack gems
    bool friends = false, enemies = false;
    Gems gems = NoGem;
    int colour = -1;
};

// Everything that a skill logic works with. `Skill::runLogic` creates it after the row has chosen its
// targets.
struct Cast {
    // A code of the row, by its place in `LogicP`. Its meaning depends on the logic; -1 if the row is too
    // short.
    template <class Code = int>
    Code code(size_t place) const {
        return static_cast<Code>(readCode(place));
    }
    // An amount of the row, by its place in `NumP1`. It can grow with the caster's magic, which a skill can
    // change while it runs, so read it when you use it.
    int amount(size_t place) const;
    int amountWithCount(size_t place) const;  // plus the number that a `CountForOthers` row adds to this row

    Skill& row;
    WeakPtr<CardSprite> caster;  // caster and targets can be destroyed while the logic runs
    std::vector<WeakPtr<CardSprite>> targets;
    Pick pick;

private:
    int readCode(size_t place) const;
};

// One of the things that a skill row can do, for example deal damage or recolour gems. A logic is a stateless
// function. The row contains its numbers, and the `Cast` contains everything else.
//
// If a row wants a pick, `offers` says which cards or gems the player can pick, and the logic runs after the
// pick. A logic without `offers` always runs at once.
struct SkillLogic {
    enum Trait : unsigned {
        ChoosesCards = 1,  // the row chooses target cards before it runs
        HelpsFriends = 2,  // the computer uses it on its own side
        HasModifiers = 4,  // `ModifyAmounts` rows of the same skill change its amounts
    };
    bool is(Trait trait) const { return (traits & trait) != 0; }

    void (*run)(const Cast&) = nullptr;  // null: does nothing
    Choice (*offers)(const Skill&) = nullptr;
    unsigned traits = 0;
};

// The numbers of the logics in the skill table. Rows with any other number do nothing.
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

// Returns a logic that does nothing if the number is unknown.
const SkillLogic& skillLogic(int id);

// --- DamageLogics.cpp: damage, healing, and rows that change the amounts of others
namespace logics {
void damage(const Cast&);
void heal(const Cast&);
void countForOthers(const Cast&);
void drain(const Cast&);
void hitNeighbours(const Cast&);
void modifyAmounts(const Cast&);
void kill(const Cast&);

// --- BoardLogics.cpp: gems
void recolour(const Cast&);
void recolourRandom(const Cast&);
void clearGems(const Cast&);
void bombGems(const Cast&);
void burnGems(const Cast&);

// --- ValueLogics.cpp: statuses and values
void cleanse(const Cast&);
void raise(const Cast&);
void lower(const Cast&);
void addStatus(const Cast&);
void keepTurn(const Cast&);
void swapValues(const Cast&);
void grantBonus(const Cast&);

// --- CardLogics.cpp: triggers, transformations, places, and logics that cast another skill
void installTrigger(const Cast&);
void transform(const Cast&);
void absorb(const Cast&);
void duel(const Cast&);
void castOneOfFour(const Cast&);
void changePlaces(const Cast&);
}  // namespace logics
