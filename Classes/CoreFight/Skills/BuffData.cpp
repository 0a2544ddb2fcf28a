/*
 * Turns the result of a counting row into an extra amount: a plain number for the one logic it
 * targets, or a share of each target's own value, which damage rows use once `buffType` is set.
 */
#include "CoreFight/Skills/BuffData.h"

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Skills/SkillCodes.h"

int countedValue(CardSprite* card, int which) {
    switch (which) {
        case CountedValue::Attack: return card->getCurrentAttack(true);
        case CountedValue::Armour: return card->getCurrentArror(true);
        case CountedValue::Hp: return card->getCurrentHp(true);
        case CountedValue::Energy: return card->mp;
        default: return 0;
    }
}

int BuffData::getBuffNum(int logicId) {
    isMatch = logicId == targetLogicStage;
    return getBuffNum();
}

int BuffData::getCSBuffNum(CardSprite* card) const {
    // With 12 life and a rate of 0.5 this gives 6; a `buffType` of -1 gives 0.
    return bounded(static_cast<float>(countedValue(card, buffType)) * buffRate);
}

void BuffData::setBuffData(BuffData* other) {
    // The assignment overwrites every field, so the answer to this object's own last query is
    // saved first.
    const bool ownMatch = isMatch;
    *this = *other;
    isMatch = ownMatch;
}
