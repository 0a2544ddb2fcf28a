/*
 * Keeps the battle state of one card: values, statuses, triggers and temporary amounts. Attack,
 * armour, hit points and magic share `valueOf`, `setValue` and `loseValue`, which reach the right
 * members through a `Value`. A hit goes through `loseCurrentHp`, which runs the triggers, takes
 * the points and marks the card dead at 0. Statuses come in through `addDebuff` and leave through
 * `endStatuses`, which lets them undo their effects, whereas `reset` just deletes them.
 */
#include "CoreFight/Cards/CardSprite.h"

#include <algorithm>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSendData.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Skills/Trigger.h"
#include "Numbers.h"
#include "engine/scene/Layer.h"

// One of the four values of a card: the members that contain its base, what is left of its bonus and its full
// bonus.
struct CardSprite::Value {
    int CardData::* base;
    int BeBuffData::* bonus;
    int BeBuffData::* full;
    static const Value attack, armour, hp, magic;
};
const CardSprite::Value CardSprite::Value::attack{&CardData::currentAttack, &BeBuffData::addAttack,
                                                  &BeBuffData::fullAttack};
const CardSprite::Value CardSprite::Value::armour{&CardData::currentArror, &BeBuffData::addArror,
                                                  &BeBuffData::fullArror};
const CardSprite::Value CardSprite::Value::hp{&CardData::currentHp, &BeBuffData::addHp, &BeBuffData::fullHp};
const CardSprite::Value CardSprite::Value::magic{&CardData::currentMagic, &BeBuffData::addMagic,
                                                 &BeBuffData::fullMagic};

CardSprite::CardSprite()
    : hurtMember(std::make_unique<HurtMember>()), tempBufferManager(std::make_unique<TempBufferManager>()) {}

CardSprite::~CardSprite() {
    ShareBBD::getInstance()->forgetCard(this);
    for (Debuff* status : debuffArray) delete status;
}

// --- Its place in the battle

void CardSprite::standAt(int place) {
    // With four slots in an army, place 6 gives `tagID` 6 and `arrayID` 2, the enemy's third slot.
    tagID = place;
    arrayID = place % Army::slots;
}

bool CardSprite::isOnOwnSide() const {
    return tagID < Army::slots;
}

// --- Values

int CardSprite::valueOf(const Value& value, bool withBonus) const {
    bool counts = withBonus && beBuffData->isBuffActive;
    return this->*value.base + (counts ? beBuffData.get()->*value.bonus : 0);
}

void CardSprite::setValue(const Value& value, int amount) {
    // `amount` replaces the base alone, so callers must pass a value without the bonus. Passing 7
    // for a card with base 5 and a full bonus of 2 would make it 9.
    this->*value.base = bounded(amount);
    if (beBuffData->isBuffActive) beBuffData.get()->*value.bonus = beBuffData.get()->*value.full;
}

// Reduces the bonus first. The base can become negative, which the callers correct.
void CardSprite::loseValue(const Value& value, int amount) {
    // With bonus 3 and amount 5, `left` is -2: the bonus drops to 0 and the base loses 2. With
    // amount 2, `left` is 1: the bonus keeps 1 and the base loses nothing.
    if (beBuffData->isBuffActive) {
        int& bonus = beBuffData.get()->*value.bonus;
        const int left = bonus - amount;
        bonus = std::max(left, 0);
        amount = std::max(-left, 0);
    }
    this->*value.base -= amount;
}

int CardSprite::getCurrentAttack(bool withBonus) {
    return valueOf(Value::attack, withBonus);
}
int CardSprite::getCurrentArror(bool withBonus) {
    return valueOf(Value::armour, withBonus);
}
int CardSprite::getCurrentHp(bool withBonus) {
    return valueOf(Value::hp, withBonus);
}
int CardSprite::getCurrentMagic(bool withBonus) {
    return valueOf(Value::magic, withBonus);
}

// A bound card gets its attack back when the vines let go. The new value replaces the one that they saved.
void CardSprite::setCurrentAttack(int value) {
    setValue(Value::attack, value);
    if (Debuff* vines = getTargetBuffer(Status::Cirrus)) vines->savedAttack = value;
}
void CardSprite::setCurrentArror(int value) {
    setValue(Value::armour, value);
}
void CardSprite::setCurrentMagic(int value) {
    setValue(Value::magic, value);
}

void CardSprite::setCurrentHp(int value, bool restoreBonus, bool keepMaxHp) {
    value = bounded(value);
    // The maximum moves by the same difference as the current value, so this must run before
    // `currentHp` is overwritten. Going from 5 to 7 turns a maximum of 8 into 10.
    if (!keepMaxHp) maxHp = bounded(maxHp + value - currentHp);
    currentHp = value;
    if (restoreBonus && beBuffData->isBuffActive) beBuffData->addHp = beBuffData->fullHp;
}

// Corrects the card to the values that the other device of a duel has reported. All corrections of a duel
// together can use up at most `pointsLeft` points, which limits cheating.
void CardSprite::takeValues(const CardSendData& reported, int& pointsLeft) {
    const auto correction = [&pointsLeft](int ownValue, int reportedValue) {
        // The difference of two ints may not fit in an int, so it is computed in 64 bits. Once it
        // is known not to exceed `pointsLeft`, it fits again.
        const int64_t size = std::abs(int64_t{reportedValue} - ownValue);
        // A difference that is too large is skipped whole and costs nothing. With 3 points left, a
        // difference of 4 changes nothing, while a later one of 2 is still corrected and leaves 1.
        if (size > pointsLeft) return 0;
        pointsLeft -= static_cast<int>(size);
        return reportedValue - ownValue;
    };
    const auto correct = [&](const Value& value, int reportedValue) {
        const int change = correction(valueOf(value, true), reportedValue);
        // A drop uses up the bonus first, like other losses. A rise goes straight to the base,
        // because `setValue` would also refill the bonus.
        if (change < 0) loseValue(value, -change);
        if (change > 0) this->*value.base += change;
    };
    correct(Value::attack, reported.c_attack);
    correct(Value::armour, reported.c_arror);
    correct(Value::magic, reported.c_magic);
    mp += correction(mp, reported.c_cast);
    if (reported.c_hp > 0) correct(Value::hp, reported.c_hp);  // a report never kills a card
}

void CardSprite::loseCurrentAttack(int amount) {
    loseValue(Value::attack, amount);
    currentAttack = std::max(currentAttack, 0);
}

void CardSprite::loseCurrentMagic(int amount) {
    loseValue(Value::magic, amount);
    currentMagic = std::max(currentMagic, 0);
}

int CardSprite::loseCurrentArror(int amount) {
    loseValue(Value::armour, amount);
    // The negative part of the base is the damage that got through, so it is read before the
    // armour returns to 0. Armour 3 without a bonus against 5 damage gives -2, and 2 is returned.
    const int notAbsorbed = std::max(-currentArror, 0);
    currentArror = std::max(currentArror, 0);
    return notAbsorbed;
}

// Triggers react to the hit before it is shown, so the card counts as being hit while they run.
void CardSprite::loseCurrentHp(int amount) {
    const RefPtr<CardSprite> keepAlive = this;  // a trigger can remove the card
    // This is a counter, not a flag: if a trigger hits the same card again, the end of the inner
    // hit leaves the outer one marked.
    ++hitsDue;
    Trigger::trigger_Attack(this);
    loseValue(Value::hp, amount);
    if (currentHp <= 0) {
        currentHp = 0;
        // This is set before the death triggers run, so they already see a dead card.
        isLive = false;
        Trigger::trigger_TargetDead(this);
    }
    --hitsDue;
}

bool CardSprite::isBeingHit() const {
    return hitsDue > 0 || (hurtNumLayer && hurtNumLayer->isBusy());
}

// --- Statuses

bool CardSprite::IShaveTargetDebuff(int status) {
    return getTargetBuffer(status) != nullptr;
}

Debuff* CardSprite::getTargetBuffer(int status) {
    auto found = std::find_if(debuffArray.begin(), debuffArray.end(),
                              [status](Debuff* one) { return one && one->type == status; });
    return found == debuffArray.end() ? nullptr : *found;
}

void CardSprite::addDebuff(Debuff* status) {
    // The old status stays, with its saved attack, and the new object is deleted, so callers must
    // not use their pointer afterwards. The card's flags are not touched here; `initDeBuffStage`
    // sets them.
    if (Debuff* same = getTargetBuffer(status->type)) {
        same->relieveChance = 0;  // as in its first turn
        delete status;
    } else {
        debuffArray.push_back(status);
    }
}

void CardSprite::endStatuses(int status) {
    while (Debuff* one = getTargetBuffer(status)) {
        // The status leaves the list first, so that the loop comes to an end and
        // `setCurrentAttack` no longer finds vines that are just giving the attack back. It is
        // deleted last, because `removeDefbuffStage` still uses it.
        std::erase(debuffArray, one);
        one->removeDefbuffStage(this);
        delete one;
    }
}

void CardSprite::removeIceDebuff() {
    endStatuses(Status::Frozen);
}

void CardSprite::removeShieldBuff() {
    endStatuses(Status::DivineShield);
}

void CardSprite::updateDebuff() {
    for (Debuff* status : debuffArray) {
        if (status) status->show(this);
    }
}

// --- Triggers

bool CardSprite::ISHaveTargetTrigger(int stage) {
    return getTargetTrigger(stage) != nullptr;
}

Trigger* CardSprite::getTargetTrigger(int stage) {
    auto found = std::find_if(triggerArray.begin(), triggerArray.end(),
                              [stage](Trigger* trigger) { return trigger->triggerStage == stage; });
    return found == triggerArray.end() ? nullptr : *found;
}

bool CardSprite::ISHaveSameTrigger(int turn, int stage) {
    // One trigger must match both values. Two triggers that match one value each do not count.
    return std::any_of(triggerArray.begin(), triggerArray.end(), [=](Trigger* trigger) {
        return trigger->turnStage == turn && trigger->triggerStage == stage;
    });
}

void CardSprite::removeTargetTrigger(Trigger* trigger) {
    triggerArray.eraseObject(trigger);
}

void CardSprite::removeALLTrigger() {
    triggerArray.clear();
}

// --- Start and end of the battle

void CardSprite::reset() {
    turnStage = triggerStage = -1;
    attacker = nullptr;
    isSkillHurt = false;
    hitsDue = 0;
    eventSkillsUsed = 0;
    removeALLTrigger();
    std::vector<Debuff*> statuses;
    // The swap empties the card's list before the statuses are deleted, so it never holds a
    // deleted one.
    statuses.swap(debuffArray);
    for (Debuff* status : statuses) delete status;
    ResetHurtMember();
}

void CardSprite::ResetHurtMember() {
    // With 0 added and a factor of 1, amounts stay as they are. `hurtKind` keeps its value.
    hurtMember->hurtAdd = 0;
    hurtMember->hurtMultiple = 1;
}

void CardSprite::onExit() {
    Sprite::onExit();
    SkillEffectManager::getInstance()->flightEnds(this);
    // After the reset, the temporary amounts are freed, too, and their ids start at 0 again, so an
    // id from before must not be used any more.
    reset();
    *tempBufferManager = {};
}

// --- For apps that use the game as a library

void CardSprite::cardChangeTagIdRefush(int newTagID) {
    CardEffectcyManger::getInstance()->afterCardChangeTagIdEffectRefush(this, newTagID);
}

void CardSprite::cardChangeselfRefush(const std::string& newName) {
    CardEffectcyManger::getInstance()->afterCardChangeSelfEffectRefush(this, newName);
}

void CardSprite::resetEffect() {
    effectTargetArray.clear();
    effectTargetArray2.clear();
}

// --- Temporary amounts

void CardSprite::addTempBuffer(TempBuffer* buffer) {
    // This replaces an id that the caller has set. Read it from the buffer after the call if you
    // want to use `removeTempBuffer` later.
    buffer->id = tempBufferManager->nextBufferID++;
    tempBufferManager->tempBufferArray.emplace_back(buffer);
}

void CardSprite::removeTempBuffer(int id) {
    auto& buffers = tempBufferManager->tempBufferArray;
    auto found =
        std::find_if(buffers.begin(), buffers.end(), [id](const auto& one) { return one->id == id; });
    if (found != buffers.end()) buffers.erase(found);
}

int CardSprite::tempSum(int TempBuffer::* amount) const {
    // `getCurrentAttack` and the like do not include these amounts. Buffers with 3 and -1 add up
    // to 2; without buffers, the sum is 0.
    int sum = 0;
    for (const auto& buffer : tempBufferManager->tempBufferArray) sum += buffer.get()->*amount;
    return sum;
}

int CardSprite::getTempAttack() {
    return tempSum(&TempBuffer::attack);
}
int CardSprite::getTempDefense() {
    return tempSum(&TempBuffer::defense);
}
int CardSprite::getTempHp() {
    return tempSum(&TempBuffer::hp);
}
int CardSprite::getTempMagic() {
    return tempSum(&TempBuffer::magic);
}
