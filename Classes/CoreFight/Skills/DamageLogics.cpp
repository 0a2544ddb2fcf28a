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
#include "CoreFight/Skills/Trigger.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "engine/base/NotificationCenter.h"

namespace {

// What a modifying row names the logic whose amounts it changes.
constexpr int ofDamage = 0, ofDrain = 3;

using Targets = std::vector<WeakPtr<CardSprite>>;  // a row may lose some of them while it runs

// A value of a card as the counting rows name it.
int valueNamed(CardSprite* card, int name) {
    switch (name) {
        case 7: return card->getCurrentAttack(true);
        case 8: return card->getCurrentArror(true);
        case 9: return card->getCurrentHp(true);
        case 10: return card->mp;
        default: return 0;
    }
}

int armyValueNamed(Army* army, int name) {
    if (!army) return 0;
    switch (name) {
        case 7: return army->getAttack();
        case 8: return army->getArror();
        case 9: return army->getHp();
        case 10: return army->getMp();
        default: return 0;
    }
}

// The army that a counting row looks at: that of a late skill's card, else the one that is attacked.
Army* countedArmy(Skill& row) {
    auto* manager = SkillManage::getInstance();
    if (manager->isUseSkill) {
        if (!manager->useSkillCard) return nullptr;
        return manager->useSkillCard->isOnOwnSide() ? row.myArmy : row.enemyArmy;
    }
    return CGameData::getInstance()->isMyTurn ? row.enemyArmy : row.myArmy;
}

int counted(Skill& row) {
    auto* statistics = FightStatistics::getInstance();
    auto* manager = SkillManage::getInstance();
    const int what = row.logicValue(2);
    const bool isColour = what <= GemColour::Attack;
    switch (row.logicValue(1)) {
        case 1: return statistics->changedNum;
        case 3:
        case 5: return statistics->removedNum;
        case 4: return isColour ? statistics->getCountformBomCell(what) : 0;
        case 101: return isColour && row.table ? statistics->getCountTableCell(row.table, what) : 0;
        case 102: return manager->haveCardSprite ? valueNamed(manager->haveCardSprite, what) : 0;
        case 103: return armyValueNamed(countedArmy(row), what);
        default: return 0;
    }
}

// The counted number becomes a share that each target measures on itself.
int countForEach(Skill& row) {
    auto* manager = SkillManage::getInstance();
    if (!manager->twoclickCardSprite && !row.tempcsArray.empty())
        manager->twoclickCardSprite = row.tempcsArray.front();
    const int what = row.logicValue(2), divisor = row.number(0);
    row.buffData->buffType = what;
    if (what < 7 || what > 10 || divisor == 0) return 0;
    row.buffData->buffRate = static_cast<float>(row.number(1)) / static_cast<float>(divisor);
    CardSprite* picked = manager->twoclickCardSprite;
    if (!picked) return 0;
    const int base = what == 10 ? picked->getCurrentMagic(true) : valueNamed(picked, what);
    return bounded(row.buffData->buffRate * static_cast<float>(base));
}

bool isTouched(Skill& modifier, CardSprite* card) {
    const int value = modifier.logicValue(1);
    switch (modifier.logicValue(0)) {
        case 0: return card->ISHaveType(value);
        case 1: return card->IShaveTargetDebuff(value);
        case 2: return card->camp == value;
        case 3: return card->race == value;
        case 4: return card->myth == value;
        case 5: return card->getCurrentHp(true) <= value;
        case 6: return card->getCurrentArror(true) <= value;
        case 7: return card->getCurrentAttack(true) <= value;
        default: return false;
    }
}

void takeFrom(CardSprite* card, int value, int amount, CardSprite* taker) {
    switch (value) {
        case Skill::Attack: return card->loseCurrentAttack(amount);
        case Skill::Armour: card->loseCurrentArror(amount); return;
        case Skill::Magic: return card->loseCurrentMagic(amount);
        case Skill::Energy: card->mp = std::max(card->mp - amount, 0); return;
        case Skill::Hp: break;
        default: return;
    }
    card->attacker = taker;
    card->loseCurrentHp(amount);
    card->addHurtNum(amount);
}

}  // namespace

void logics::damage(Skill& row, Pick) {
    row.createSelectCSArray(true);
    row.applyModifiers();
    const int kind = row.logicValue(0), style = row.logicValue(2);
    const Targets targets = row.tempcsArray;
    for (size_t i = 0; i < targets.size(); ++i) {
        CardSprite* target = targets[i];
        if (!target) continue;
        target->attacker = row.haveCardSprite;
        target->isSkillHurt = true;
        const int extra = row.buffData->buffType != -1 ? row.buffData->getCSBuffNum(target)
                                                       : row.buffData->getBuffNum(row.logicStage);
        auto amount = [&](size_t text) { return row.modified(row.number(text) + extra, target, ofDamage); };
        switch (style) {
            case 0:
            case 2:
            case 3:
            case 7:
            case 8:
            case 9:
            case 10: row.hurtstageF(kind, amount(0), target); break;
            case 1:
            case 4:
            case 5: row.hurtstageF(kind, amount(0), amount(1), target); break;
            case 6: row.hurtstageF(kind, amount(i == 0 ? 0 : 1), target); break;
            case 11: row.hurtstageF(kind, 1, target); break;
            default: break;
        }
    }
    SkillManage::getInstance()->resetAllSPHurtMember();
}

void logics::heal(Skill& row, Pick) {
    row.createSelectCSArray(true);
    for (CardSprite* target : row.tempcsArray) {
        const int amount = row.number(0), most = target->getMaxHp();
        const int healed = amount == -1 ? most : std::min(target->currentHp + amount, most);
        target->setCurrentHp(healed, false, true);
    }
}

void logics::countForOthers(Skill& row, Pick) {
    row.createSelectCSArray(false);
    BuffData& counters = *row.buffData;
    constexpr int forEachTarget = 104;
    if (row.logicValue(1) == forEachTarget) {
        counters.buffNum = countForEach(row);
    } else {
        const int divisor = row.number(0);
        counters.buffNum = divisor == 0 ? 0 : bounded(double(counted(row)) * row.number(1) / divisor);
    }
    counters.targetLogicStage = row.logicValue(0);
    counters.buffMode = row.logicValue(1);
}

void logics::drain(Skill& row, Pick) {
    constexpr int anyOfThem = 5;
    row.createSelectCSArray(true);
    row.applyModifiers();
    int kind = row.logicValue(0), total = 0;
    const Targets targets = row.tempcsArray;
    for (CardSprite* target : targets) {
        if (!target) continue;
        if (kind == anyOfThem) kind = SkillManage::draw(Skill::Attack, Skill::Energy);
        const int amount = row.modified(row.number(0), target, ofDrain);
        const int value = Skill::getTCSStageNum(target, kind);
        const bool takesAll = amount < 0 && kind != Skill::Hp;
        total += takesAll ? value : std::min(value, amount);
        takeFrom(target, kind, takesAll ? value : amount + row.buffData->getBuffNum(row.logicStage),
                 row.haveCardSprite);
    }

    CardSprite* caster = SkillManage::getInstance()->haveCardSprite;
    if (!caster || kind < Skill::Attack || kind > Skill::Energy) return;
    if (kind == Skill::Energy && !caster->isCanAddMp) return;
    const int raised = Skill::getTCSStageNum(caster, kind) + total;
    Skill::setTCSStage(caster, kind, kind == Skill::Energy ? std::min(raised, caster->f_maxmp) : raised);
}

void logics::hitNeighbours(Skill& row, Pick) {
    row.createSelectCSArray(true);
    const Targets targets = row.tempcsArray;
    for (CardSprite* target : targets) {
        Army* army = target ? row.armyOf(target) : nullptr;
        if (!army) continue;
        for (int side : {-1, 1}) {
            CardSprite* neighbour = army->getTargetArrayID(target->arrayID + side);
            if (!neighbour || !neighbour->isLive) continue;
            row.hurtstageF(0, target->getCurrentAttack(true), neighbour);
            SkillEffectManager::getInstance()->addTargetCardSprite(neighbour);
        }
    }
}

void logics::modifyAmounts(Skill& row, Pick) {
    for (CardSprite* card : row.tempcsArray) {
        if (!card) continue;
        HurtMember& change = *card->hurtMember;
        if (!isTouched(row, card)) {
            card->ResetHurtMember();
            continue;
        }
        if (row.logicValue(2) == 0) {
            change.hurtMultiple = row.number(0);
            change.hurtAdd = 0;
        } else if (row.logicValue(2) == 1) {
            change.hurtMultiple = 1;
            change.hurtAdd = row.number(0);
        }
        change.hurtKind = row.logicValue(3);
    }
}

void logics::kill(Skill& row, Pick) {
    row.createSelectCSArray(true);
    const Targets targets = row.tempcsArray;
    for (CardSprite* target : targets) {
        const bool isMeant =
            target && (row.logicValue(0) < 0 || (!row.NumP1.empty() && target->id == row.NumP1[0]));
        if (isMeant) row.killAtOnce(target);
    }
}
