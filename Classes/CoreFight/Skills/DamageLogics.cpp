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

// Skill logics that deal damage or heal, and rows that change the amounts of other rows. Above each logic,
// examples show what the codes and amounts of its rows mean.

// --- Damage

// Code 0 is a `DamageKind`, code 2 says how much damage each target takes:
//
//     ArmourThenHp, -1, Fixed              6 damage
//     ArmourThenHp, -1, Range              3 to 8 damage (amounts 0 and 1)
//     ArmourThenHp, -1, FirstAndOthers     6 damage to the picked card and 2 to its neighbours
//     ArmourThenHp, -1, Bolts              1 damage for each hit; amount 0 is the number of hits
//
// For `Fixed`, code 2 can also be 2, 3 or 7 to 10, and for `Range`, 4 or 5.
void logics::damage(const Cast& cast) {
    enum HowMuch : int { Fixed = 0, Range = 1, FirstAndOthers = 6, Bolts = 11 };
    Skill& row = cast.row;
    const int kind = cast.code(0);
    BuffData& counted = *row.buffData;  // the result of the skill's `CountForOthers` row, if it has one
    const bool countsOnTargets = counted.buffType != -1;
    for (size_t i = 0; i < cast.targets.size(); ++i) {
        CardSprite* target = cast.targets[i];
        if (!target) continue;
        target->attacker = cast.caster;
        target->isSkillHurt = true;
        const int extra = countsOnTargets ? counted.getCSBuffNum(target) : counted.getBuffNum(row.logicStage);
        auto amount = [&](size_t place) {
            return row.modified(cast.amount(place) + extra, target, ModifiedLogic::Damage);
        };
        switch (cast.code(2)) {
            case Fixed:
            case 2:
            case 3:
            case 7:
            case 8:
            case 9:
            case 10: row.hurtstageF(kind, amount(0), target); break;
            case Range:
            case 4:
            case 5: row.hurtstageF(kind, amount(0), amount(1), target); break;
            case FirstAndOthers: row.hurtstageF(kind, amount(i == 0 ? 0 : 1), target); break;
            // `targets` has one entry for each hit. `ModifyAmounts` rows do not change bolts.
            case Bolts: row.hurtstageF(kind, 1, target); break;
        }
    }
    // `ModifyAmounts` rows apply until the next damage row has run, or until the end of the skill.
    SkillManage::getInstance()->resetAllSPHurtMember();
}

// "One enemy strikes its own neighbours."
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

// "Destroy every frozen enemy." If code 0 is not negative, this kills only the card whose id is in the place
// of an amount.
void logics::kill(const Cast& cast) {
    const bool isForOneCard = cast.code(0) >= 0;
    const auto& ids = cast.row.NumP1;
    for (CardSprite* target : cast.targets) {
        const bool isMeant = !isForOneCard || (!ids.empty() && target && target->id == ids[0]);
        if (target && isMeant) cast.row.killAtOnce(target);
    }
}

// --- Healing and draining

// The amount -1 heals completely. Other negative amounts take life away.
void logics::heal(const Cast& cast) {
    constexpr int completely = -1;
    for (CardSprite* target : cast.targets) {
        if (!target) continue;
        const int amount = cast.amount(0), most = target->getMaxHp();
        const int healed = amount == completely ? most : std::min(target->currentHp + amount, most);
        target->setCurrentHp(healed, false, true);
    }
}

namespace {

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

// Code 0 is the `CardValue` that the caster steals, or a random one. The amount can be "all"
// (`isWholeValue`).
void logics::drain(const Cast& cast) {
    constexpr int randomValue = 5;
    Skill& row = cast.row;
    int value = cast.code(0);
    if (value == randomValue && !cast.targets.empty())
        value = SkillManage::draw(CardValue::Attack, CardValue::Energy);

    int stolen = 0;
    for (CardSprite* target : cast.targets) {
        if (!target) continue;
        const int present = Skill::getTCSStageNum(target, value);
        const int amount = row.modified(cast.amount(0), target, ModifiedLogic::Drain);
        const int extra = row.buffData->getBuffNum(row.logicStage);  // lost, but not given to the caster
        stolen += isWholeValue(amount) ? present : std::min(present, amount);
        takeFrom(target, value, isWholeValue(amount) ? present : amount + extra, cast.caster);
    }

    CardSprite* caster = cast.caster;
    if (!caster) return;
    const int raised = Skill::getTCSStageNum(caster, value) + stolen;
    const bool isEnergy = value == CardValue::Energy;
    Skill::setTCSStage(caster, value, isEnergy ? std::min(raised, caster->f_maxmp) : raised);
}

// --- Rows that count for others

namespace {

// A cast counts the values of the opposing army, a skill that follows an event those of its own card's army.
Army* countedArmy(const Skill& row) {
    const auto* manager = SkillManage::getInstance();
    const bool followsEvent = manager->isUseSkill;
    if (followsEvent) return manager->useSkillCard ? row.armyOf(manager->useSkillCard) : nullptr;
    return CGameData::getInstance()->isMyTurn ? row.enemyArmy : row.myArmy;
}

int sumOf(Army* army, int which) {
    if (!army) return 0;
    switch (which) {
        case CountedValue::Attack: return army->getAttack();
        case CountedValue::Armour: return army->getArror();
        case CountedValue::Hp: return army->getHp();
        case CountedValue::Energy: return army->getMp();
        default: return 0;
    }
}

// `which` is a colour, or a `CountedValue`.
int count(const Cast& cast, Counted::Value thing, int which) {
    auto* statistics = FightStatistics::getInstance();
    const bool isColour = which <= GemColour::Attack;
    switch (thing) {
        case Counted::RecolouredGems: return statistics->changedNum;
        case Counted::ClearedGems:
        case Counted::BurnedGems: return statistics->removedNum;
        case Counted::BombedGems: return isColour ? statistics->getCountformBomCell(which) : 0;
        case Counted::GemsOnBoard:
            return isColour && cast.row.table ? statistics->getCountTableCell(cast.row.table, which) : 0;
        case Counted::CastersValue: return cast.caster ? countedValue(cast.caster, which) : 0;
        case Counted::ArmysValue: return sumOf(countedArmy(cast.row), which);
        case Counted::TargetsValue: return 0;  // differs between the targets
    }
    return 0;
}

// If no card has been picked, the first target becomes the picked card. Null if there is no target.
CardSprite* pickedCardOrFirstTarget(const Cast& cast) {
    auto* manager = SkillManage::getInstance();
    if (manager->twoclickCardSprite || cast.targets.empty()) return manager->twoclickCardSprite;
    CardSprite* first = cast.targets.front();
    // If a gem has been picked, the rows that use it must not get a card as well.
    if (!manager->twoclickSushiSprite) manager->twoclickCardSprite = first;
    return first;
}

// Damage rows add a share of each target's own value. All other rows add the same amount for every card: a
// share of the picked card's value.
int shareOfPickedCard(const Cast& cast, int which, float rate) {
    CardSprite* picked = pickedCardOrFirstTarget(cast);
    if (!picked) return 0;
    const bool readsMagic = which == CountedValue::Energy;  // damage rows read the energy
    const int value = readsMagic ? picked->getCurrentMagic(true) : countedValue(picked, which);
    return bounded(static_cast<float>(value) * rate);
}

}  // namespace

// Counts something for another row. Code 0 is the logic of that row, code 1 a `Counted`, code 2 a colour or a
// `CountedValue`. If amount 0 is 2 and amount 1 is 3, the other row gets 3 more for every 2 things counted:
//
//     Damage, RecolouredGems, -1      1 damage for every 2 recoloured gems
//     Raise, ArmysValue, Attack       1 armour for every 4 attack of the enemies
//     Damage, TargetsValue, Hp        every enemy loses a third of its life
void logics::countForOthers(const Cast& cast) {
    const auto thing = cast.code<Counted::Value>(1);
    const int which = cast.code(2), every = cast.amount(0), gives = cast.amount(1);
    BuffData& result = *cast.row.buffData;
    result.targetLogicStage = cast.code(0);
    result.buffMode = thing;
    result.buffNum = every == 0 ? 0 : bounded(double(count(cast, thing, which)) * gives / every);
    if (thing == Counted::TargetsValue) {
        result.buffType = which;
        result.buffRate = every == 0 ? 0 : static_cast<float>(gives) / static_cast<float>(every);
        result.buffNum = shareOfPickedCard(cast, which, result.buffRate);
    }
}

// --- Rows that modify others

namespace {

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

}  // namespace

// Changes the amounts of another row for some cards. Code 3 is that row, a `ModifiedLogic`:
//
//     Status, Firing, Multiply, Damage      twice as much damage to burning enemies
//     HpUpTo, 5, Add, Raise                 2 more for cards with at most 5 life
void logics::modifyAmounts(const Cast& cast) {
    enum Change : int { Multiply, Add };
    const auto test = cast.code<ModifierTest::Value>(0);
    const auto change = cast.code<Change>(2);
    for (CardSprite* card : cast.targets) {
        if (!card) continue;
        card->ResetHurtMember();  // only the last `ModifyAmounts` row counts
        if (!passes(card, test, cast.code(1))) continue;
        HurtMember& member = *card->hurtMember;
        if (change == Multiply) member.hurtMultiple = cast.amount(0);
        if (change == Add) member.hurtAdd = cast.amount(0);
        member.hurtKind = cast.code(3);
    }
}
