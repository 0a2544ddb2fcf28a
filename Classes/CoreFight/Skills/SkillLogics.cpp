#include "CoreFight/Skills/SkillLogics.h"

#include <array>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/Skill.h"
#include "Numbers.h"
#include "Parse/CGameData.h"

// --- What the player may pick

namespace {

constexpr int openColour = 7, cardInstead = 8;  // in the place of a colour

Choice chosenSide(const Skill& row) {
    constexpr int enemies = 1, both = 2;
    const int side = row.selectValue(0);
    return {.friends = side != enemies, .enemies = side == enemies || side == both};
}

Choice anyCard(const Skill&) {
    return {.friends = true, .enemies = true};
}

Choice gemToRecolour(const Skill& row) {
    if (row.selectValue(0) == openColour) return anyCard(row);
    const int from = row.logicValue(0), to = row.logicValue(1);
    if (row.logicValue(2) == 1 && from != openColour) return {.gems = Choice::OfColour, .colour = from};
    return {.gems = Choice::OfOtherColour, .colour = to};
}

Choice colourOfCard(const Skill& row) {
    if (row.logicValue(1) != openColour) return chosenSide(row);
    return {.friends = true, .enemies = true, .givesColour = true};
}

Choice gemToClear(const Skill& row) {
    const int colour = row.logicValue(0);
    if (colour == cardInstead) return anyCard(row);
    if (colour <= GemColour::Attack) return {.gems = Choice::OfColour, .colour = colour};
    return {.gems = Choice::AnyGem};
}

}  // namespace

// --- The table

const SkillLogic& skillLogic(int id) {
    using enum SkillLogic::Trait;
    static const SkillLogic nothing{};
    static const auto table = std::to_array<SkillLogic>({
        {logics::damage, chosenSide, ChoosesCards | RunsLate},                  // 0
        {logics::recolour, gemToRecolour},                                      // 1
        {logics::recolourRandom, colourOfCard},                                 // 2
        {logics::clearGems, gemToClear},                                        // 3
        {logics::bombGems, gemToClear},                                         // 4
        {logics::burnGems, gemToClear},                                         // 5
        {},                                                                     // 6
        {logics::cleanse, chosenSide, ChoosesCards | HelpsFriends},             // 7
        {logics::heal, chosenSide, ChoosesCards | HelpsFriends},                // 8
        {logics::raise, chosenSide, ChoosesCards | HelpsFriends | CanRunLast},  // 9
        {logics::lower, chosenSide, ChoosesCards},                              // 10
        {logics::addStatus, chosenSide, ChoosesCards},                          // 11
        {logics::countForOthers},                                               // 12
        {logics::drain, chosenSide, ChoosesCards},                              // 13
        {logics::keepTurn},                                                     // 14
        {logics::hitNeighbours, chosenSide, ChoosesCards},                      // 15
        {logics::swapValues, chosenSide, ChoosesCards},                         // 16
        {},                                                                     // 17
        {},                                                                     // 18
        {logics::modifyAmounts},                                                // 19
        {},                                                                     // 20
        {logics::installTrigger},                                               // 21
        {logics::grantBonus},                                                   // 22
        {},                                                                     // 23
        {nullptr, nullptr, ChoosesCards},                                       // 24
        {},                                                                     // 25
        {},                                                                     // 26
        {},                                                                     // 27
        {logics::transform, chosenSide, ChoosesCards | RunsLater},              // 28
        {logics::absorb, chosenSide, ChoosesCards | HelpsFriends},              // 29
        {logics::kill, chosenSide, ChoosesCards},                               // 30
        {logics::duel, chosenSide, ChoosesCards},                               // 31
        {logics::castOneOfFour},                                                // 32
        {logics::changePlaces, chosenSide, ChoosesCards},                       // 33
    });
    static_assert(std::tuple_size_v<decltype(table)> == Logic::count, "a row without a number in `Logic`");
    return id >= 0 && id < static_cast<int>(table.size()) ? table[static_cast<size_t>(id)] : nothing;
}
