#include "CoreFight/Skills/Skill.h"

#include <algorithm>
#include <cstdlib>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/FightStatistics.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/Formula.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "Numbers.h"
#include "engine/base/NotificationCenter.h"

Skill::Skill() = default;
Skill::~Skill() = default;

// --- The row

void Skill::initSkillData(SkillCoreData* row) {
    static_cast<SkillCoreData&>(*this) = *row;
}

void Skill::setData(Skill* other) {
    const bool ownSharing = isShareTarget;
    initSkillData(other);
    isShareTarget = ownSharing;
    id = other->id;
    NumP2 = other->NumP2;
}

// Reads an amount. "40m" is 40 plus the caster's magic.
int Skill::parseNumformStr(const std::string& text) const {
    const int plain = bounded(static_cast<double>(std::strtol(text.c_str(), nullptr, 10)));
    const bool growsWithMagic = !GameMath::getInstance()->ISNum(text);
    return growsWithMagic && haveCardSprite ? plain + haveCardSprite->getCurrentMagic(true) : plain;
}

void Skill::skillClear() {
    tempcsArray.clear();
    cellArray.clear();
}

// --- Running it

namespace {

// Runs the row with the pick that an earlier row asked for, or lets the player pick now. In that case,
// `twoclickSkill` continues.
void runWithPick(Skill& row) {
    auto* manager = SkillManage::getInstance();
    const Pick made{manager->twoclickCardSprite, manager->twoclickSushiSprite};
    if (manager->isTwoclickDone && (made.card || made.gem)) return row.twoclickSkill(made.card, made.gem);
    if (!manager->mayPick()) return manager->skillOver();
    const Choice choice = skillLogic(row.logicStage).offers(row);
    if (row.canPick(choice)) return row.openPick(choice);
    const bool isAlone = row.logicStage == Logic::Absorb;
    if (isAlone) return manager->cancelCast();  // so that the caster keeps its energy
    manager->skillOver();
}

}  // namespace

void Skill::skillWork(CardSprite*, bool inQueue) {
    if (wantsPick() && skillLogic(logicStage).offers) return runWithPick(*this);
    if (isValid()) runLogic({});
    if (inQueue) SkillManage::getInstance()->skillOver();
}

void Skill::twoclickSkill(CardSprite* card, SushiSprite* gem) {
    if (!wantsPick()) return;  // a late tap, after the row has run
    runLogic({card, gem});
    SkillManage::getInstance()->skillOver();
}

void Skill::runLogic(Pick pick) {
    const SkillLogic& logic = skillLogic(logicStage);
    if (!logic.run) return;
    if (logic.is(SkillLogic::ChoosesCards)) createSelectCSArray(true);
    if (logicStage == Logic::CountForOthers) createSelectCSArray(false);  // shows nothing on these targets
    if (logic.is(SkillLogic::HasModifiers)) applyModifiers();
    logic.run({.row = *this, .caster = haveCardSprite, .targets = tempcsArray, .pick = pick});
}

// --- The player's pick

bool Skill::sparesCaster() const {
    return selectValue(Selector::NotCaster) != -1 || logicStage == Logic::Absorb;  // it cannot absorb itself
}

bool Skill::canPick(const Choice& choice) const {
    return !cardsToPick(choice).empty() || !gemsToPick(choice).empty();
}

std::vector<CardSprite*> Skill::cardsToPick(const Choice& choice) const {
    // While a skill runs, the friends are the cards of the side that casts, because the skill can move its
    // caster to the other side.
    const bool isRunning = !SkillManage::getInstance()->isIdle;
    const Army* acting = isOwnActing() ? myArmy : enemyArmy;
    const Army* friends = isRunning || !haveCardSprite ? acting : armyOf(haveCardSprite);
    std::vector<CardSprite*> cards;
    auto offer = [&](const Army* army) {
        for (CardSprite* card : army ? army->cards : std::vector<CardSprite*>()) {
            if (card->isLive && !(sparesCaster() && card == haveCardSprite)) cards.push_back(card);
        }
    };
    if (choice.friends) offer(friends);
    if (choice.enemies) offer(friends == myArmy ? enemyArmy : myArmy);
    return cards;
}

Skill::Gems Skill::gemsToPick(const Choice& choice) const {
    Gems gems;
    if (choice.gems == Choice::NoGem || !table) return gems;
    std::copy_if(table, table + board::cells, std::back_inserter(gems), [&](SushiSprite* gem) {
        if (!gem) return false;
        const bool isOfColour = gem->getImgIndex() == choice.colour;
        if (choice.gems == Choice::OfColour) return isOfColour;
        return choice.gems == Choice::AnyGem || (!isOfColour && gem->getImgIndex() != GemColour::Attack);
    });
    return gems;
}

// If both sides are offered, helpful skills pick a friend and all others pick an enemy.
Pick Skill::anyPick() const {
    const SkillLogic& logic = skillLogic(logicStage);
    if (!logic.offers) return {};
    Choice choice = logic.offers(*this);
    if (choice.friends && choice.enemies) {
        Choice sensible = choice;
        sensible.friends = logic.is(SkillLogic::HelpsFriends);
        sensible.enemies = !sensible.friends;
        if (canPick(sensible)) choice = sensible;  // the caster may be the last card of its side
    }
    auto anyOf = [](const auto& list) {
        const int last = static_cast<int>(list.size()) - 1;
        return last < 0 ? nullptr : list[static_cast<size_t>(GameMath::getInstance()->getRand(0, last))];
    };
    return {anyOf(cardsToPick(choice)), anyOf(gemsToPick(choice))};
}

void Skill::openPick(const Choice& choice) {
    if (myArmy) myArmy->setLock(!choice.friends);
    if (enemyArmy) enemyArmy->setLock(!choice.enemies);
    if (haveCardSprite) {
        haveCardSprite->staysLit = true;
        if (sparesCaster()) haveCardSprite->isLock = true;
    }
    isOpenTwoclickSushiSprite = choice.gems != Choice::NoGem;
    isOpenTwoclickCardSprite = isTableLock = !isOpenTwoclickSushiSprite;
    isColorFromCard = logicStage == Logic::RecolourRandom && logicValue(1) == GemGroup::AnyColour;
    if (choice.gems == Choice::OfColour) lockTargetOtherCell(choice.colour);
    if (choice.gems == Choice::OfOtherColour) lockSameCellExceptAttack(choice.colour);
}

void Skill::resetLockStage() {
    if (myArmy) myArmy->setLock(false);
    if (enemyArmy) enemyArmy->setLock(false);
    if (haveCardSprite) haveCardSprite->staysLit = false;
    isColorFromCard = isTableLock = isOpenTwoclickCardSprite = isOpenTwoclickSushiSprite = false;
    for (int cell = 0; table && cell < board::cells; ++cell) {
        if (table[cell]) table[cell]->isLock = false;
    }
}

// --- Rows that count for others or modify their amounts

void Skill::createBuffData() {
    runLogic({});
}

void Skill::createFightStatistics() {
    const Skill* counting = SkillManage::getInstance()->bufSkill;
    if (!counting || !table) return;
    auto* statistics = FightStatistics::getInstance();
    const int colour = counting->logicValue(2);
    const bool isEnergy = colour < GemColour::energies;  // cleared attack gems are not counted
    statistics->removedNum = isEnergy ? statistics->getCountTableRemoveCell(table, colour) : 0;
    statistics->createALLBomCell(table);
}

// Lets the skill's `ModifyAmounts` row, if there is one, mark the targets whose amounts change.
void Skill::applyModifiers() {
    auto* manager = SkillManage::getInstance();
    Skill* modifying = manager->getTargetSkill(Logic::ModifyAmounts);
    if (!modifying) return;
    modifying->tempcsArray = tempcsArray;
    manager->targetSkillWork(Logic::ModifyAmounts);
}

int Skill::modified(int amount, CardSprite* target, ModifiedLogic::Value logic) const {
    const HurtMember& change = *target->hurtMember;
    if (change.hurtKind != logic) return amount;
    return bounded((double(amount) + change.hurtAdd) * change.hurtMultiple);
}

// --- Values of the targets

void Skill::hurtstageF(int kind, int amount, CardSprite* target) {
    auto* formula = Formula::getInstance();
    target->attacker = haveCardSprite;
    switch (kind) {
        case DamageKind::ArmourThenHp: return formula->hurt_normalF(amount, target);
        case DamageKind::HpOnly: return formula->hurt_trueF(amount, target);
        case DamageKind::ArmourOnly: return formula->hurt_PoJiaF(amount, target);
        default: return;
    }
}

void Skill::hurtstageF(int kind, int low, int high, CardSprite* target) {
    hurtstageF(kind, SkillManage::draw(low, high), target);
}

void Skill::killAtOnce(CardSprite* target) {
    target->attacker = haveCardSprite;
    target->isSkillHurt = false;  // true only for damage
    target->isLive = false;
    Trigger::trigger_TargetDead(target);
    post("cmd_fightremovedeadcard", target);
}

int Skill::getTCSStageNum(CardSprite* target, int kind) {
    switch (kind) {
        case CardValue::Attack: return target->getCurrentAttack(true);
        case CardValue::Armour: return target->getCurrentArror(true);
        case CardValue::Hp: return target->getCurrentHp(true);
        case CardValue::Magic: return target->getCurrentMagic(true);
        case CardValue::Energy: return target->mp;
        default: return 0;
    }
}

// The setters add the card's full bonus to the value. `value` already includes it, so it is subtracted first.
// Otherwise a card that swaps or steals values would grow by its bonus each time.
void Skill::setTCSStage(CardSprite* target, int kind, int value) {
    const BeBuffData& bonus = *target->beBuffData;
    auto without = [&](int added) { return std::max(bonus.isBuffActive ? value - added : value, 0); };
    switch (kind) {
        case CardValue::Attack: return target->setCurrentAttack(without(bonus.fullAttack));
        case CardValue::Armour: return target->setCurrentArror(without(bonus.fullArror));
        case CardValue::Hp:
            return target->setCurrentHp(std::max(without(bonus.addHp), std::min(value, 1)), false, false);
        case CardValue::Magic: return target->setCurrentMagic(without(bonus.fullMagic));
        case CardValue::Energy:
            if (target->isCanAddMp) target->mp = value;
            return;
        default: return;
    }
}

// --- For apps that use the game as a library

void Skill::ArrayOrder(std::vector<CardSprite*>* cards,
                       const std::function<bool(CardSprite*, CardSprite*)>& outOfOrder) {
    PlayLayer::ArrayOrder(cards, outOfOrder);
}
