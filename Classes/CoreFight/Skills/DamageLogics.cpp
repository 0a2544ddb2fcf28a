#include <algorithm>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/FightStatistics.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"
#include "Parse/CGameData.h"

// Skill logics that deal damage or heal, and rows that change the amounts of other rows.

namespace {

// --- Counting for other rows

int countedValueOf(Army* army, int which) {
    if (!army) return 0;
    switch (which) {
        case CountedValue::Attack: return army->getAttack();
        case CountedValue::Armour: return army->getArror();
        case CountedValue::Hp: return army->getHp();
        case CountedValue::Energy: return army->getMp();
        default: return 0;
    }
}

// A cast counts the values of the opposing army, a skill that follows an event those of its own card's army.
Army* countedArmy(const Skill& row) {
    const auto* manager = SkillManage::getInstance();
    if (manager->isUseSkill) return manager->useSkillCard ? row.armyOf(manager->useSkillCard) : nullptr;
    return CGameData::getInstance()->isMyTurn ? row.enemyArmy : row.myArmy;
}

int count(const Cast& cast) {
    auto* statistics = FightStatistics::getInstance();
    const auto thing = cast.code<Counted::Value>(1);
    const int which = cast.code(2);  // a colour, or a `CountedValue`
    const bool isColour = which <= GemColour::Attack;
    switch (thing) {
        case Counted::RecolouredGems: return statistics->changedNum;
        case Counted::ClearedGems:
        case Counted::BurnedGems: return statistics->removedNum;
        case Counted::BombedGems: return isColour ? statistics->getCountformBomCell(which) : 0;
        case Counted::GemsOnBoard:
            return isColour && cast.row.table ? statistics->getCountTableCell(cast.row.table, which) : 0;
        case Counted::CastersValue: return cast.caster ? countedValue(cast.caster, which) : 0;
        case Counted::ArmysValue: return countedValueOf(countedArmy(cast.row), which);
        default: return 0;
    }
}

// If the player has not picked a card, the first target becomes the picked card, also for the rows that
// follow.
void pickFirstTargetIfNoneIsPicked(const Cast& cast) {
    auto* manager = SkillManage::getInstance();
    if (!manager->twoclickCardSprite && !cast.targets.empty())
        manager->twoclickCardSprite = cast.targets.front();
}

// Prepares damage that depends on each target, for example "half of its life": stores the value and the
// share, which `logics::damage` later applies to every target. Returns the same share of the picked card's
// value. Only rows of single hits use it, because they need the number of hits before they draw the targets.
int countOnTargets(const Cast& cast) {
    pickFirstTargetIfNoneIsPicked(cast);
    CardSprite* picked = SkillManage::getInstance()->twoclickCardSprite;
    const int which = cast.code(2), divisor = cast.amount(0);
    BuffData& share = *cast.row.buffData;
    share.buffType = which;
    const bool isValue = which >= CountedValue::Attack && which <= CountedValue::Energy;
    if (!isValue || divisor == 0) return 0;
    share.buffRate = static_cast<float>(cast.amount(1)) / static_cast<float>(divisor);
    if (!picked) return 0;
    const int value =
        which == CountedValue::Energy ? picked->getCurrentMagic(true) : countedValue(picked, which);
    return bounded(share.buffRate * static_cast<float>(value));
}

// --- Changing the amounts of other rows

// The property by which a `ModifyAmounts` row chooses the cards that it applies to.
struct ModifierTest {
    enum Value : int { Colour, Status, Camp, Race, Myth, HpUpTo, ArmourUpTo, AttackUpTo };
};

bool passes(CardSprite* card, ModifierTest::Value test, int value) {
    switch (test) {
        case ModifierTest::Colour: return card->ISHaveType(value);
        case ModifierTest::Status: return card->IShaveTargetDebuff(value);
        case ModifierTest::Camp: return card->camp == value;
        case ModifierTest::Race: return card->race == value;
        case ModifierTest::Myth: return card->myth == value;
        case ModifierTest::HpUpTo: return card->getCurrentHp(true) <= value;
        case ModifierTest::ArmourUpTo: return card->getCurrentArror(true) <= value;
        case ModifierTest::AttackUpTo: return card->getCurrentAttack(true) <= value;
        default: return false;
    }
}

// --- Damage

// How much damage each target takes: the row's amount, a random amount between two, one amount for the first
// target and another for the others, or 1.
struct DamageAmount {
    enum Value : int { Fixed, Range, FirstAndOthers, One, Nothing };
};

// The tables use only the codes 0, 1, 6 and 11. The others have the same effect as one of these.
DamageAmount::Value damageAmount(int code) {
    switch (code) {
        case 1:
        case 4:
        case 5: return DamageAmount::Range;
        case 6: return DamageAmount::FirstAndOthers;
        case 11: return DamageAmount::One;
        default: return code >= 0 && code <= 10 ? DamageAmount::Fixed : DamageAmount::Nothing;
    }
}

void takeFrom(CardSprite* card, int value, int amount, CardSprite* taker) {
    switch (value) {
        case CardValue::Attack: return card->loseCurrentAttack(amount);
        case CardValue::Armour: card->loseCurrentArror(amount); return;
        case CardValue::Magic: return card->loseCurrentMagic(amount);
        case CardValue::Energy: card->mp = std::max(card->mp - amount, 0); return;
        case CardValue::Hp:
            card->attacker = taker;
            card->loseCurrentHp(amount);
            card->addHurtNum(amount);
            return;
        default: return;
    }
}

}  // namespace

void logics::damage(const Cast& cast) {
    Skill& row = cast.row;
    BuffData& counted = *row.buffData;
    const int kind = cast.code(0);
    const DamageAmount::Value howMuch = damageAmount(cast.code(2));
    for (size_t i = 0; i < cast.targets.size(); ++i) {
        CardSprite* target = cast.targets[i];
        if (!target) continue;
        target->attacker = cast.caster;
        target->isSkillHurt = true;
        const bool countsOnTargets = counted.buffType != -1;
        const int extra = countsOnTargets ? counted.getCSBuffNum(target) : counted.getBuffNum(row.logicStage);
        auto amount = [&](size_t place) {
            return row.modified(cast.amount(place) + extra, target, ModifiedLogic::Damage);
        };
        switch (howMuch) {
            case DamageAmount::Fixed: row.hurtstageF(kind, amount(0), target); break;
            case DamageAmount::Range: row.hurtstageF(kind, amount(0), amount(1), target); break;
            case DamageAmount::FirstAndOthers: row.hurtstageF(kind, amount(i == 0 ? 0 : 1), target); break;
            case DamageAmount::One: row.hurtstageF(kind, 1, target); break;
            case DamageAmount::Nothing: break;
        }
    }
    SkillManage::getInstance()->resetAllSPHurtMember();
}

void logics::heal(const Cast& cast) {
    constexpr int toTheFull = -1;
    for (CardSprite* target : cast.targets) {
        const int amount = cast.amount(0), most = target->getMaxHp();
        const int healed = amount == toTheFull ? most : std::min(target->currentHp + amount, most);
        target->setCurrentHp(healed, false, true);
    }
}

void logics::countForOthers(const Cast& cast) {
    BuffData& result = *cast.row.buffData;
    if (cast.code(1) == Counted::TargetsValue) {
        result.buffNum = countOnTargets(cast);
    } else {
        const int divisor = cast.amount(0);
        result.buffNum = divisor == 0 ? 0 : bounded(double(count(cast)) * cast.amount(1) / divisor);
    }
    result.targetLogicStage = cast.code(0);
    result.buffMode = cast.code(1);
}

void logics::drain(const Cast& cast) {
    constexpr int randomValue = 5;
    Skill& row = cast.row;
    int value = cast.code(0), total = 0;
    for (CardSprite* target : cast.targets) {
        if (!target) continue;
        if (value == randomValue) value = SkillManage::draw(CardValue::Attack, CardValue::Energy);
        const int amount = row.modified(cast.amount(0), target, ModifiedLogic::Drain);
        const int present = Skill::getTCSStageNum(target, value);
        const bool takesAll = amount < 0 && value != CardValue::Hp;
        total += takesAll ? present : std::min(present, amount);
        const int extra = row.buffData->getBuffNum(row.logicStage);  // lost, but not given to the caster
        takeFrom(target, value, takesAll ? present : amount + extra, cast.caster);
    }

    CardSprite* caster = cast.caster;
    if (!caster || value < CardValue::Attack || value > CardValue::Energy) return;
    const bool isEnergy = value == CardValue::Energy;
    if (isEnergy && !caster->isCanAddMp) return;
    const int raised = Skill::getTCSStageNum(caster, value) + total;
    Skill::setTCSStage(caster, value, isEnergy ? std::min(raised, caster->f_maxmp) : raised);
}

// Each target strikes its own neighbours with its attack.
void logics::hitNeighbours(const Cast& cast) {
    Skill& row = cast.row;
    for (CardSprite* target : cast.targets) {
        Army* army = target ? row.armyOf(target) : nullptr;
        if (!army) continue;
        for (int side : {-1, 1}) {
            CardSprite* neighbour = army->getTargetArrayID(target->arrayID + side);
            if (!neighbour || !neighbour->isLive) continue;
            row.hurtstageF(DamageKind::ArmourThenHp, target->getCurrentAttack(true), neighbour);
            SkillEffectManager::getInstance()->addTargetCardSprite(neighbour);
        }
    }
}

void logics::modifyAmounts(const Cast& cast) {
    enum Change : int { Multiply, Add };
    const auto test = cast.code<ModifierTest::Value>(0);
    const auto change = cast.code<Change>(2);
    for (CardSprite* card : cast.targets) {
        if (!card) continue;
        if (!passes(card, test, cast.code(1))) {
            card->ResetHurtMember();
            continue;
        }
        HurtMember& member = *card->hurtMember;
        if (change == Multiply) {
            member.hurtMultiple = cast.amount(0);
            member.hurtAdd = 0;
        } else if (change == Add) {
            member.hurtMultiple = 1;
            member.hurtAdd = cast.amount(0);
        }
        member.hurtKind = cast.code(3);
    }
}

void logics::kill(const Cast& cast) {
    const bool isForOneCard = cast.code(0) >= 0;  // named by its id in the place of an amount
    const auto& ids = cast.row.NumP1;
    for (CardSprite* target : cast.targets) {
        if (target && (!isForOneCard || (!ids.empty() && target->id == ids[0]))) cast.row.killAtOnce(target);
    }
}
