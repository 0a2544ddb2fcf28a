#include "CoreFight/Cards/Formula.h"

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillManage.h"

// Normal damage reduces the armour first and then the hit points, true damage only the hit points, and PoJia
// damage only the armour.
//
// The names end in F (physical, with the attacker's attack) or M (magical, with their magic). This only
// decides how high the damage is. So the first three functions, which get the amount, serve both.

namespace {

// Returns the damage that is left after the divine shield. The shield absorbs one whole hit and ends.
// The hit still counts, so it breaks ice.
int useShield(int amount, CardSprite* target) {
    if (!target->isDivineShield) return amount;
    target->removeShieldBuff();
    return 0;
}

// Skills that a death triggers can change `attacker`, so set it to the killer again.
void rememberKiller(CardSprite* attacker, CardSprite* target) {
    if (!target->isLive) target->attacker = attacker;
}

}  // namespace

Formula* Formula::getInstance() {
    static auto* formula = new Formula;
    return formula;
}

void Formula::hurt_normalF(int amount, CardSprite* target) {
    amount = useShield(amount, target);
    const int notAbsorbed = target->loseCurrentArror(amount);
    target->loseCurrentHp(notAbsorbed);
    target->addHurtNum(amount);
    target->removeIceDebuff();
}

void Formula::hurt_trueF(int amount, CardSprite* target) {
    amount = useShield(amount, target);
    target->lastHurtData->trueHurtNum = amount;  // for apps that use the game as a library
    target->loseCurrentHp(amount);
    target->removeIceDebuff();
    target->addHurtNum(amount);
}

void Formula::hurt_PoJiaF(int amount, CardSprite* target) {
    amount = useShield(amount, target);
    target->lastHurtData->pojiaHurtNum = amount;  // for apps, too
    target->loseCurrentArror(amount);
    target->removeIceDebuff();
    target->addHurtNum(amount);
}

void Formula::hurt_normalF(CardSprite* attacker, CardSprite* target, int extra) {
    target->attacker = attacker;
    hurt_normalF(attacker->getCurrentAttack(true) + extra, target);
    rememberKiller(attacker, target);
}

// --- For apps that use the game as a library

void Formula::hurt_trueF(CardSprite* attacker, CardSprite* target) {
    target->attacker = attacker;
    hurt_trueF(attacker->getCurrentAttack(true), target);
    rememberKiller(attacker, target);
}

void Formula::hurt_PoJiaF(CardSprite* attacker, CardSprite* target) {
    target->attacker = attacker;
    hurt_PoJiaF(attacker->getCurrentAttack(true), target);
}

void Formula::hurt_normalM(CardSprite* attacker, CardSprite* target) {
    target->attacker = attacker;
    hurt_normalF(attacker->getCurrentMagic(true), target);
    rememberKiller(attacker, target);
}

// Unlike the others, this leaves it to the caller to set `attacker`.
void Formula::hurt_trueM(CardSprite* attacker, CardSprite* target) {
    hurt_trueF(attacker->getCurrentMagic(true), target);
}

void Formula::hurt_PoJiaM(CardSprite* attacker, CardSprite* target) {
    target->attacker = attacker;
    hurt_PoJiaF(attacker->getCurrentMagic(true), target);
}

void Formula::hurt_normalF(int low, int high, CardSprite* target) {
    hurt_normalF(SkillManage::draw(low, high), target);
}

void Formula::hurt_trueF(int low, int high, CardSprite* target) {
    hurt_trueF(SkillManage::draw(low, high), target);
}

void Formula::hurt_PoJiaF(int low, int high, CardSprite* target) {
    hurt_PoJiaF(SkillManage::draw(low, high), target);
}
