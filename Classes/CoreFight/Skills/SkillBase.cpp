/*
 * Copies the situation of a skill between its holders and turns its cards and gem into the numbers
 * of duel commands. `setArmy` has to come first, because without the armies both card indices are
 * -1.
 */
#include "CoreFight/Skills/SkillBase.h"

#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"

namespace {

constexpr int none = -1, ofOtherArmy = 10;

}  // namespace

SkillBase::SkillBase() : buffData(std::make_shared<BuffData>()) {}
SkillBase::~SkillBase() = default;

// Leaves out `buffData`, so `other` keeps the counts it has.
void SkillBase::synData(SkillBase* other, bool withTable) {
    other->myArmy = myArmy;
    other->enemyArmy = enemyArmy;
    other->haveCardSprite = haveCardSprite;
    other->twoclickCardSprite = twoclickCardSprite;
    other->twoclickSushiSprite = twoclickSushiSprite;
    if (withTable) other->table = table;
}

void SkillBase::setArmy(Army* mine, Army* enemy) {
    myArmy = mine;
    enemyArmy = enemy;
}

void SkillBase::setTable(SushiSprite** board) {
    table = board;
}

// Makes a new object instead of clearing the old one, so a slot that shares the old one keeps its
// counts.
void SkillBase::resetData() {
    buffData = std::make_shared<BuffData>();
}

Army* SkillBase::armyOf(const CardSprite* card) const {
    return card->isOnOwnSide() ? myArmy : enemyArmy;
}

// A caster that is not in `myArmy` counts as an enemy: slot 2 becomes 12.
int SkillBase::gethaveCardSpriteIndex() {
    if (!haveCardSprite || !myArmy) return none;
    return haveCardSprite->arrayID + (myArmy->ISAmryCard(haveCardSprite) ? 0 : ofOtherArmy);
}

int SkillBase::gettwoclickCardSpriteIndex() {
    if (!twoclickCardSprite || !enemyArmy) return none;
    return twoclickCardSprite->arrayID + (enemyArmy->ISAmryCard(twoclickCardSprite) ? ofOtherArmy : 0);
}

int SkillBase::gettwoclickShushiIndex() {
    return twoclickSushiSprite ? twoclickSushiSprite->getCellIndex() : none;
}
