/*
 * Takes a snapshot of a card: its values with their bonuses, its energy and the types of its
 * statuses, replacing whatever was stored before.
 */
#include "CoreFight/Cards/CardSendData.h"

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/Debuff.h"

void CardSendData::setCardSendData(CardSprite* card) {
    arrayID = card->arrayID;
    c_hp = card->getCurrentHp(true);
    c_attack = card->getCurrentAttack(true);
    c_arror = card->getCurrentArror(true);
    c_magic = card->getCurrentMagic(true);
    c_cast = card->mp;
    debuffArray.clear();
    for (const Debuff* status : card->debuffArray) debuffArray.push_back(status->type);
}
