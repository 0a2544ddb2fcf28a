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

void lockSides(Skill& row, bool mine, bool enemy) {
    if (row.myArmy) row.myArmy->setLock(mine);
    if (row.enemyArmy) row.enemyArmy->setLock(enemy);
}

void openCards(Skill& row) {
    row.isTableLock = true;
    row.isOpenTwoclickCardSprite = true;
    row.isOpenTwoclickSushiSprite = false;
    if (row.sparesCaster() && row.haveCardSprite) row.haveCardSprite->isLock = true;
}

void pickOfChosenSide(Skill& row) {
    const bool picksEnemy = row.selectValue(0) == 1;
    lockSides(row, picksEnemy, !picksEnemy);
    openCards(row);
}

void pickAnyCard(Skill& row) {
    lockSides(row, false, false);
    openCards(row);
}

void pickFriend(Skill& row) {
    if (CGameData::getInstance()->isMyTurn && row.enemyArmy) row.enemyArmy->setLock(true);
    openCards(row);
}

void pickForRecolour(Skill& row) {
    if (row.selectValue(0) == openColour) return pickAnyCard(row);
    lockSides(row, true, true);
    row.isOpenTwoclickSushiSprite = true;
    const int from = row.logicValue(0), to = row.logicValue(1);
    if (row.logicValue(2) == 1 && from != openColour) {
        row.lockTargetOtherCell(from);
    } else {
        row.lockSameCellExceptAttack(to);
    }
}

void pickForRandomRecolour(Skill& row) {
    if (row.logicValue(1) != openColour) return pickOfChosenSide(row);
    row.isColorFromCard = true;
    pickAnyCard(row);
}

void pickGem(Skill& row) {
    if (row.logicValue(0) == cardInstead) return pickAnyCard(row);
    lockSides(row, true, true);
    row.isOpenTwoclickSushiSprite = true;
    if (row.logicValue(0) <= GemColour::Attack) row.lockTargetOtherCell(row.logicValue(0));
}

}  // namespace

// --- The table

const SkillLogic& skillLogic(int id) {
    static const SkillLogic nothing{};
    static const std::array<SkillLogic, 34> table{{
        {logics::damage, pickOfChosenSide},               // 0
        {logics::recolour, pickForRecolour},              // 1
        {logics::recolourRandom, pickForRandomRecolour},  // 2
        {logics::clearGems, pickGem},                     // 3
        {logics::bombGems, pickGem},                      // 4
        {logics::burnGems, pickGem},                      // 5
        {},                                               // 6
        {logics::cleanse, pickFriend},                    // 7
        {logics::heal, pickFriend},                       // 8
        {logics::raise, pickOfChosenSide},                // 9
        {logics::lower, pickOfChosenSide},                // 10
        {logics::addStatus, pickOfChosenSide},            // 11
        {logics::countForOthers},                         // 12
        {logics::drain, pickOfChosenSide},                // 13
        {logics::keepTurn},                               // 14
        {logics::hitNeighbours, pickOfChosenSide},        // 15
        {logics::swapValues, pickOfChosenSide},           // 16
        {},                                               // 17
        {},                                               // 18
        {logics::modifyAmounts},                          // 19
        {},                                               // 20
        {logics::installTrigger},                         // 21
        {logics::grantBonus},                             // 22
        {},                                               // 23
        {},                                               // 24
        {},                                               // 25
        {},                                               // 26
        {},                                               // 27
        {logics::transform, pickOfChosenSide},            // 28
        {logics::absorb, pickOfChosenSide},               // 29
        {logics::kill, pickOfChosenSide},                 // 30
        {logics::duel, pickOfChosenSide},                 // 31
        {logics::castOneOfFour},                          // 32
        {logics::changePlaces, pickOfChosenSide},         // 33
    }};
    return id >= 0 && id < static_cast<int>(table.size()) ? table[static_cast<size_t>(id)] : nothing;
}
