/*
 * Maps the number of a logic to its entry in one constant table, and gives the logics access to
 * the amounts and codes of their row. The small functions at the top go into the table as
 * pointers. Each turns the codes of a row into a `Choice`, which `Skill` uses to find the cards or
 * gems that can be picked. A logic reads its values through `Cast`, which passes the request on to
 * the row.
 */
#include "CoreFight/Skills/SkillLogics.h"

#include <array>

#include "CoreFight/Skills/Skill.h"
#include "Numbers.h"

// The table of everything that a row of a skill can do. For each logic, it contains the function that runs,
// what the player can pick for it, and its traits.

// --- What the player can pick

namespace {

// Only `Enemies` and `Both` let the player pick enemies. Every other value, even the -1 of a row
// without a side, offers friends only.
Choice chosenSide(const Skill& row) {
    const int side = row.selectValue(Selector::Side);
    return {.friends = side != TargetSide::Enemies,
            .enemies = side == TargetSide::Enemies || side == TargetSide::Both};
}

constexpr Choice anyCard{.friends = true, .enemies = true};

// With the codes 2, 4, 1 the player picks among the gems of colour 2. With 7, 4, 1 the old colour
// is open, so every gem that is not yet of colour 4 can be picked.
Choice gemToRecolour(const Skill& row) {
    // This comes first, because such a row needs a card for its colour, whatever its gem codes
    // say.
    if (row.selectValue(Selector::Side) == TargetSide::LendsColour) return anyCard;
    const int from = row.logicValue(0), into = row.logicValue(1), which = row.logicValue(2);
    const bool isFixedColour = which == GemChoice::Picked && from != GemGroup::AnyColour;
    if (isFixedColour) return {.gems = Choice::OfColour, .colour = from};
    return {.gems = Choice::OfOtherColour, .colour = into};  // every gem that would change
}

Choice colourOfCard(const Skill& row) {
    const int into = row.logicValue(1);
    // If the pick decides the new colour, cards of both sides will do, and the side in the row
    // does not matter.
    return into == GemGroup::AnyColour ? anyCard : chosenSide(row);
}

// For a row or column group, the picked gem only sets the position, so its colour is free.
Choice gemToClear(const Skill& row) {
    const int group = row.logicValue(0);
    // Has to come before the last return, which would ask for a gem instead of a card.
    if (group == GemGroup::ColourOfPickedCard) return anyCard;
    const bool isOneColour = group <= GemColour::Attack;
    if (isOneColour) return {.gems = Choice::OfColour, .colour = group};
    return {.gems = Choice::AnyGem};
}

}  // namespace

// --- The table

// The comments are the numbers in `Logic`. Empty rows are free for new logics. Row 24 does nothing itself,
// but chooses cards that other rows can share.
const SkillLogic& skillLogic(int id) {
    using enum SkillLogic::Trait;
    // Stands in for numbers outside the table, such as -1 or 34, so that callers get a valid
    // reference and need no null check.
    static const SkillLogic nothing{};
    // The position of an entry is its number, so the empty entries must stay: without entry 6,
    // `cleanse` would run for rows with the number 6.
    static const auto table = std::to_array<SkillLogic>({
        {logics::damage, chosenSide, ChoosesCards | HasModifiers},                // 0
        {logics::recolour, gemToRecolour},                                        // 1
        {logics::recolourRandom, colourOfCard},                                   // 2
        {logics::clearGems, gemToClear},                                          // 3
        {logics::bombGems, gemToClear},                                           // 4
        {logics::burnGems, gemToClear},                                           // 5
        {},                                                                       // 6
        {logics::cleanse, chosenSide, ChoosesCards | HelpsFriends},               // 7
        {logics::heal, chosenSide, ChoosesCards | HelpsFriends},                  // 8
        {logics::raise, chosenSide, ChoosesCards | HelpsFriends | HasModifiers},  // 9
        {logics::lower, chosenSide, ChoosesCards | HasModifiers},                 // 10
        {logics::addStatus, chosenSide, ChoosesCards},                            // 11
        {logics::countForOthers},                                                 // 12
        {logics::drain, chosenSide, ChoosesCards | HasModifiers},                 // 13
        {logics::keepTurn},                                                       // 14
        {logics::hitNeighbours, chosenSide, ChoosesCards},                        // 15
        {logics::swapValues, chosenSide, ChoosesCards},                           // 16
        {},                                                                       // 17
        {},                                                                       // 18
        {logics::modifyAmounts},                                                  // 19
        {},                                                                       // 20
        {logics::installTrigger},                                                 // 21
        {logics::grantBonus},                                                     // 22
        {},                                                                       // 23
        {.traits = ChoosesCards},                                                 // 24
        {},                                                                       // 25
        {},                                                                       // 26
        {},                                                                       // 27
        {logics::transform, chosenSide, ChoosesCards},                            // 28
        {logics::absorb, chosenSide, ChoosesCards | HelpsFriends},                // 29
        {logics::kill, chosenSide, ChoosesCards},                                 // 30
        {logics::duel, chosenSide, ChoosesCards},                                 // 31
        {logics::castOneOfFour},                                                  // 32
        {logics::changePlaces, chosenSide, ChoosesCards},                         // 33
    });
    // This compares only the sizes. Two entries in the wrong order still compile.
    static_assert(std::tuple_size_v<decltype(table)> == Logic::count, "a row without a number in `Logic`");
    return id >= 0 && id < static_cast<int>(table.size()) ? table[static_cast<size_t>(id)] : nothing;
}

// --- The values of a row

int Cast::readCode(size_t place) const {
    // Gives -1 if the row is too short, which differs from the 0 that a missing amount gives.
    return row.logicValue(place);
}

// The text is parsed anew at each call, so "40m" follows the caster's magic.
int Cast::amount(size_t place) const {
    return row.number(place);
}

// Adds what has been counted for this row's logic: "40" with a count of 3 gives 43, and a missing
// amount gives the count alone.
int Cast::amountWithCount(size_t place) const {
    return row.numberWithCount(place);
}
