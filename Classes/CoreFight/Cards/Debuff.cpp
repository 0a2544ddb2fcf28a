#include "CoreFight/Cards/Debuff.h"

#include <algorithm>
#include <initializer_list>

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

// In a duel, only the device of the player whose turn it is decides by chance.
bool happens(int percent) {
    constexpr bool isReportedLater = true;
    const bool isDrawn = GameMath::getInstance()->ISInPercent(percent);
    return SkillManage::getInstance()->getPVPRanPercentNum(isDrawn, isReportedLater) != 0;
}

}  // namespace

Debuff::Debuff(int type)
    : type(type), triggerChance(type == Status::Poison || type == Status::Firing ? 50 : 100) {}

void Debuff::show(CardSprite* card) const {
    if (int effect = effectOf(type)) {
        CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectcyType(effect), card, nullptr,
                                                                   nullptr);
    }
}

void Debuff::initDeBuffStage(CardSprite* card) {
    switch (type) {
        case Status::Frozen: card->isCanAttack = card->isCanSkill = false; break;
        case Status::Silence:
            card->mp = 0;
            card->isCanAddMp = false;
            break;
        case Status::Cirrus:
            savedAttack = card->getCurrentAttack(false);
            card->isCanAttack = false;
            card->isWrap = true;
            break;
        case Status::Dizzy: card->isCanAttack = card->isCanSkill = card->isNotStun = false; break;
        case Status::DivineShield: card->isDivineShield = true; break;
        case Status::SignHero: card->isSignHero = true; break;
        default: break;
    }
}

// The card stays blocked if another status still blocks the same thing.
void Debuff::removeDefbuffStage(CardSprite* card) {
    auto isFreeOf = [this, card](std::initializer_list<int> statuses) {
        return std::none_of(card->debuffArray.begin(), card->debuffArray.end(), [&](const Debuff* one) {
            return one && one != this && std::count(statuses.begin(), statuses.end(), one->type) > 0;
        });
    };
    card->isCanAttack = isFreeOf({Status::Frozen, Status::Cirrus, Status::Dizzy});
    card->isCanSkill = isFreeOf({Status::Frozen, Status::Dizzy});
    card->isCanAddMp = isFreeOf({Status::Silence});
    card->isNotStun = isFreeOf({Status::Dizzy});
    switch (type) {
        case Status::Cirrus:
            card->setCurrentAttack(savedAttack);
            card->isWrap = false;
            break;
        case Status::DivineShield: card->isDivineShield = false; break;
        case Status::SignHero: card->isSignHero = false; break;
        default: break;
    }
    if (int effect = effectOf(type)) {
        CardEffectcyManger::getInstance()->RemoveSpecialEfficiency(EffectcyType(effect), card);
    }
}

bool Debuff::ISRelieve() {
    return noRelieve != 1 && happens(relieveChance);
}

bool Debuff::ISTrigger() {
    return happens(triggerChance);
}

void Debuff::addRelieve() {
    relieveChance += 10;
}

void Debuff::debuffLogic(CardSprite* card) {
    auto hurt = [card](int damage) {
        card->addHurtNum(damage);
        post("cmd_dishurt", card);
    };
    if (type == Status::Poison || type == Status::Firing) card->isSkillHurt = false;
    switch (type) {
        case Status::Poison:
            card->loseCurrentHp(1);
            CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectKind::PoisonAction, card,
                                                                       nullptr, nullptr);
            hurt(1);
            break;
        case Status::Firing:
            card->loseCurrentHp(card->loseCurrentArror(2));
            hurt(2);
            break;
        default: show(card);
    }
}
