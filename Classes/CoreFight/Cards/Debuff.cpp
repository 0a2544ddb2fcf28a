/*
 * Carries out what a status does to a card. `initDeBuffStage` sets the card's flags when the
 * status begins, `debuffLogic` performs its action, and `removeDefbuffStage` takes the flags and
 * the effect back. `ISTrigger` and `ISRelieve` decide by chance whether it acts or ends. The card
 * owns the status, and the flags are shared by all its statuses, so removing one has to take the
 * others into account.
 */
#include "CoreFight/Cards/Debuff.h"

#include <algorithm>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Skills/SkillManage.h"
#include "engine/base/NotificationCenter.h"

namespace {

// The effect that shows a status, or 0 if there is none.
int effectOf(int status) {
    switch (status) {
        case Status::Poison: return EffectKind::Poison;
        case Status::Firing: return EffectKind::Firing;
        case Status::Frozen: return EffectKind::Frozen;
        case Status::Silence: return EffectKind::Silence;
        case Status::Cirrus: return EffectKind::Cirrus;
        case Status::Dizzy: return EffectKind::Dizzy;
        case Status::DivineShield: return EffectKind::DivineShield;
        case Status::SignHero: return EffectKind::SignHero;
        default: return 0;
    }
}

// Statuses can stop a card's attacks and casts.
bool stopsStrikes(int status) {
    return status == Status::Frozen || status == Status::Cirrus || status == Status::Dizzy;
}
bool stopsCasts(int status) {
    return status == Status::Frozen || status == Status::Dizzy;
}
bool stopsEnergy(int status) {
    return status == Status::Silence;
}

// In a duel, only the device of the player whose turn it is decides by chance. It reports what has happened,
// so this is always true on the other device.
bool happens(int percent) {
    constexpr bool isReportedLater = true;
    const bool isDrawn = GameMath::getInstance()->ISInPercent(percent);
    return SkillManage::getInstance()->getPVPRanPercentNum(isDrawn, isReportedLater) != 0;
}

}  // namespace

// Poison and fire act in half of the cases, the other statuses in all of them.
Debuff::Debuff(int type)
    : type(type), triggerChance(type == Status::Poison || type == Status::Firing ? 50 : 100) {}

void Debuff::show(CardSprite* card) const {
    if (int effect = effectOf(type)) {
        CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectcyType(effect), card, nullptr,
                                                                   nullptr);
    }
}

void Debuff::initDeBuffStage(CardSprite* card) {
    if (stopsStrikes(type)) card->isCanAttack = false;
    if (stopsCasts(type)) card->isCanSkill = false;
    if (stopsEnergy(type)) {
        card->isCanAddMp = false;
        // Silence also takes the energy that the card already has, and its removal does not give
        // it back.
        card->mp = 0;
    }
    switch (type) {
        case Status::Cirrus:
            // The base is saved without the bonus, because `setCurrentAttack` later sets the base
            // and refills the bonus by itself.
            savedAttack = card->getCurrentAttack(false);
            card->isWrap = true;
            break;
        case Status::Dizzy: card->isNotStun = false; break;
        case Status::DivineShield: card->isDivineShield = true; break;
        case Status::SignHero: card->isSignHero = true; break;
        default: break;
    }
}

void Debuff::removeDefbuffStage(CardSprite* card) {
    // Another status can still stop the same thing.
    auto isStopped = [this, card](bool (*stops)(int status)) {
        // A status does not count itself, so the result is the same whether or not it has already
        // left the list.
        return std::ranges::any_of(card->debuffArray,
                                   [&](const Debuff* one) { return one != this && stops(one->type); });
    };
    // If a card is both frozen and dizzy and the ice ends, dizziness still stops attacks and
    // casts, so both flags stay false.
    card->isCanAttack = !isStopped(stopsStrikes);
    card->isCanSkill = !isStopped(stopsCasts);
    card->isCanAddMp = !isStopped(stopsEnergy);
    switch (type) {
        case Status::Cirrus:
            card->setCurrentAttack(savedAttack);
            card->isWrap = false;
            break;
        case Status::Dizzy: card->isNotStun = true; break;
        case Status::DivineShield: card->isDivineShield = false; break;
        case Status::SignHero: card->isSignHero = false; break;
        default: break;
    }
    if (int effect = effectOf(type)) {
        CardEffectcyManger::getInstance()->RemoveSpecialEfficiency(EffectcyType(effect), card);
    }
}

bool Debuff::ISRelieve() {
    // A status that lasts for ever returns early, without drawing a chance.
    const bool lastsForEver = noRelieve == 1;
    return !lastsForEver && happens(relieveChance);
}

bool Debuff::ISTrigger() {
    return happens(triggerChance);
}

void Debuff::addRelieve() {
    // From 0, three calls make the chance 30 percent, and ten make it certain.
    relieveChance += 10;
}

void Debuff::debuffLogic(CardSprite* card) {
    auto hurt = [card](int damage) {
        card->addHurtNum(damage);
        post("cmd_dishurt", card);
    };
    // This comes before the loss, because `loseCurrentHp` runs triggers at once.
    if (type == Status::Poison || type == Status::Firing) card->isSkillHurt = false;
    switch (type) {
        case Status::Poison:
            // Poison passes by the armour and takes the hit point directly.
            card->loseCurrentHp(1);
            CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectKind::PoisonAction, card,
                                                                       nullptr, nullptr);
            hurt(1);
            break;
        case Status::Firing: {
            // Fire burns armour first. With armour 1, one point is not absorbed and costs a hit
            // point; with armour 2 or more, 0 is passed on, which still runs the triggers for a
            // hit. The number shown is 2 in both cases.
            const int notAbsorbed = card->loseCurrentArror(2);
            card->loseCurrentHp(notAbsorbed);
            hurt(2);
            break;
        }
        default: show(card);
    }
}
