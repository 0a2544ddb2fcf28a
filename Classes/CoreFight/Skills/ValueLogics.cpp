#include <algorithm>
#include <array>
#include <cassert>
#include <memory>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/BeBuffData.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"
#include "engine/base/NotificationCenter.h"

// Skill logics that change statuses and the values of cards, and the bonuses that cards grant. Amount 0 is
// the size of the change.

// --- Raising and lowering

namespace {

struct Raise {
    int (CardSprite::*get)(bool withBonus);
    void (*set)(CardSprite*, int);
    const char* message;
};

void raiseValue(const Cast& cast, CardSprite* card, int value) {
    static const std::array<Raise, 4> raises{{
        {&CardSprite::getCurrentAttack, [](CardSprite* c, int n) { c->setCurrentAttack(n); },
         "cmd_skilleffect_enhance_attack"},
        {&CardSprite::getCurrentArror, [](CardSprite* c, int n) { c->setCurrentArror(n); },
         "cmd_sskilleffect_enhance_arror"},
        {&CardSprite::getCurrentHp, [](CardSprite* c, int n) { c->setCurrentHp(n, true, false); },
         "cmd_skilleffect_enhance_hp"},
        {&CardSprite::getCurrentMagic, [](CardSprite* c, int n) { c->setCurrentMagic(n); },
         "cmd_skilleffect_enhance_magic"},
    }};
    assert(value >= CardValue::Attack && value <= CardValue::Magic);
    const Raise& raise = raises[static_cast<size_t>(value)];
    const int raised = (card->*raise.get)(false) + cast.amountWithCount(0);
    // This modifies the whole new value, not only the raise, as assets/tables/skills.md says.
    raise.set(card, cast.row.modified(raised, card, ModifiedLogic::Raise));
    post(raise.message, card);
}

void raiseEnergy(const Cast& cast, CardSprite* card) {
    if (!card->isCanAddMp) return;
    const int amount = cast.row.modified(cast.amountWithCount(0), card, ModifiedLogic::Raise);
    card->mp = bounded(card->mp + amount);
    post("cmd_skilleffect_enhance_power", card);
}

}  // namespace

// Code 0 is a value, or one of three groups of values. Code 1 is 1 if the row runs after all others.
void logics::raise(const Cast& cast) {
    enum Raised : int {
        Attack = CardValue::Attack,
        Armour = CardValue::Armour,
        Hp = CardValue::Hp,
        Magic = CardValue::Magic,
        AllOfThem,
        AnyOfThem,
        Energy
    };
    const auto what = cast.code<Raised>(0);
    for (CardSprite* card : cast.targets) {
        if (!card) continue;
        switch (what) {
            case Attack:
                // A bound card cannot gain attack, except together with other values.
                if (!card->IShaveTargetDebuff(Status::Cirrus)) raiseValue(cast, card, Attack);
                break;
            case Armour:
            case Hp:
            case Magic: raiseValue(cast, card, what); break;
            case AllOfThem:
                for (int each = Attack; each <= Magic; ++each) raiseValue(cast, card, each);
                break;
            case AnyOfThem: raiseValue(cast, card, SkillManage::draw(Attack, Magic)); break;
            case Energy: raiseEnergy(cast, card); break;
        }
    }
}

void logics::lower(const Cast& cast) {
    enum Lowered : int { Attack, Armour, Magic, Energy };
    const auto what = cast.code<Lowered>(0);
    for (CardSprite* card : cast.targets) {
        if (!card) continue;
        const int amount = cast.row.modified(cast.amountWithCount(0), card, ModifiedLogic::Lower);
        auto lost = [amount](int value) { return isWholeValue(amount) ? value : amount; };
        switch (what) {
            case Attack:
                card->loseCurrentAttack(lost(card->getCurrentAttack(true)));
                post("cmd_skilleffect_weaken_attack", card);
                break;
            case Armour:
                card->loseCurrentArror(lost(card->getCurrentArror(true)));
                post("cmd_sskilleffect_weaken_arror", card);
                break;
            case Magic:
                card->loseCurrentMagic(lost(card->getCurrentMagic(true)));
                post("cmd_skilleffect_weaken_magic", card);
                break;
            case Energy: card->mp = std::max(card->mp - lost(card->mp), 0); break;
        }
    }
}

// Swaps two values of one card, or a value of the first target with a value of the second one. Codes 0 and 1
// are these values.
void logics::swapValues(const Cast& cast) {
    if (cast.targets.empty()) return;
    CardSprite* first = cast.targets.front();
    CardSprite* second = cast.targets.size() > 1 ? cast.targets[1].get() : first;
    if (!first || !second) return;
    const int valueOfFirst = cast.code(0), valueOfSecond = cast.code(1);
    const int fromFirst = Skill::getTCSStageNum(first, valueOfFirst);
    const int fromSecond = Skill::getTCSStageNum(second, valueOfSecond);
    Skill::setTCSStage(first, valueOfFirst, fromSecond);
    Skill::setTCSStage(second, valueOfSecond, fromFirst);
}

// --- Statuses

// Code 0 is the `Status`. Two more codes make it last until the end of the battle (code 1 is 1), or protect
// it from `logics::cleanse` (code 2 is 0).
void logics::addStatus(const Cast& cast) {
    const int wanted = cast.code(0);
    const bool lastsForEver = cast.code(1) == 1, canBeCleansed = cast.code(2) != 0;
    for (CardSprite* card : cast.targets) {
        if (!card) continue;
        const bool isRandom = wanted == Status::Random;
        auto* status = new Debuff(isRandom ? SkillManage::draw(Status::Poison, Status::Dizzy) : wanted);
        status->initDeBuffStage(card);
        if (lastsForEver) status->noRelieve = 1;
        if (!canBeCleansed) status->canClean = 0;
        card->addDebuff(status);
    }
}

void logics::cleanse(const Cast& cast) {
    for (CardSprite* card : cast.targets) {
        if (!card) continue;
        const std::vector<Debuff*> statuses = card->debuffArray;
        for (Debuff* status : statuses) {
            if (status->canClean == 0) continue;
            std::erase(card->debuffArray, status);
            status->removeDefbuffStage(card);
            delete status;
        }
    }
}

// --- The turn

void logics::keepTurn(const Cast&) {
    SkillManage::getInstance()->isChangeRight = false;
}

// --- Bonuses

// Code 3 is the value that the bonus raises. Some bonuses are for all cards of a kind: code 1 is the kind (a
// `BeBuffData::MatchKind`) and code 2 its number:
//
//     -1, -1, -1, Attack            this card has 1 more attack
//     -1, Camp, Thornwick, Hp       your Thornwick cards have 3 more life (the row shares its targets)
void logics::grantBonus(const Cast& cast) {
    enum Granted : int { Attack, Armour, Hp, Magic = 4 };  // 3 is not used
    if (!cast.caster) return;
    auto bonus = std::make_shared<BeBuffData>();
    switch (cast.code<Granted>(3)) {
        case Attack: bonus->addAttack = cast.amount(0); break;
        case Armour: bonus->addArror = cast.amount(0); break;
        case Hp: bonus->addHp = cast.amount(0); break;
        case Magic: bonus->addMagic = cast.amount(0); break;
    }
    bonus->matchKind = cast.code(1);
    bonus->matchValue = cast.code(2);
    bonus->isBuffActive = true;
    bonus->ownerCard = cast.caster;
    const bool isForAllOfAKind = cast.row.isShareTarget;
    if (!isForAllOfAKind) {
        cast.caster->beBuffData->beBuffArray.push_back(bonus);
        return;
    }
    // The matching cards receive it when the battle starts.
    auto* shared = ShareBBD::getInstance();
    const bool isOwn = cast.row.myArmy && cast.row.myArmy->ISAmryCard(cast.caster);
    (isOwn ? shared->myBeBuffArray : shared->enemyBeBuffArray).push_back(bonus);
}
