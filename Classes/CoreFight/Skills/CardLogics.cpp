#include <algorithm>
#include <cstdlib>
#include <numeric>
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"

// Skill logics that install triggers, transform and move cards, or cast another skill.
//
// Some of them finish later, when their slot may already contain another row. So their delayed steps take
// with them everything that they need.

namespace {

using Targets = std::vector<WeakPtr<CardSprite>>;

std::vector<Army*> armies() {
    const auto* field = SkillManage::getInstance();
    std::vector<Army*> both{field->myArmy, field->enemyArmy};
    std::erase(both, nullptr);  // the battle may have ended
    return both;
}

bool isOnField(const CardSprite* card) {
    return card && std::ranges::any_of(armies(), [card](Army* army) { return army->ISAmryCard(card); });
}

void redraw() {
    for (Army* army : armies()) army->updateALLCardUI();
}

}  // namespace

// --- Triggers

// "When its skill kills: +1 attack." Code 0 is a `TurnMoment`, code 1 a `BattleEvent`, and amount 0 the skill
// that follows.
void logics::installTrigger(const Cast& cast) {
    CardSprite* card = cast.caster;
    const int turn = cast.code(0), event = cast.code(1);
    if (!card || card->ISHaveSameTrigger(turn, event)) return;
    Trigger* trigger = Trigger::create();
    if (!trigger) return;
    trigger->turnStage = turn;
    trigger->triggerStage = event;
    trigger->isClose = cast.code(2);
    trigger->skillID = cast.amount(0);
    card->triggerArray.pushBack(trigger);
}

// --- Transformations

namespace {

struct NewCard {
    std::string id;
    bool keepsLevel, keepsValues;
    int level;
};

void turnInto(CardSprite* card, const CardBase* definition, const NewCard& wish) {
    const int energy = card->mp, hp = card->currentHp, maxHp = card->maxHp, level = card->lv;
    const int attack = card->getCurrentAttack(true), armour = card->getCurrentArror(true),
              magic = card->getCurrentMagic(true);
    card->removeALLTrigger();  // they belong to the skills of the old card
    card->cardID = wish.id;
    card->setCardBase(definition);
    card->lv = wish.keepsLevel ? level : wish.level;
    card->createTexture(wish.id);
    card->updateCardDataUI();
    card->initDatafromLv(false);
    // The end of this status restores the saved attack, which must be that of the new card.
    if (Debuff* vines = card->getTargetBuffer(Status::Cirrus)) vines->savedAttack = card->currentAttack;
    if (!wish.keepsValues) return;
    card->mp = energy;
    card->currentHp = hp;
    card->maxHp = maxHp;
    Skill::setTCSStage(card, CardValue::Attack, attack);
    Skill::setTCSStage(card, CardValue::Armour, armour);
    Skill::setTCSStage(card, CardValue::Magic, magic);
}

}  // namespace

// "Turn one enemy into a level 1 Ditch Raider." Amount 0 is the number of the new card, amount 1 its level.
void logics::transform(const Cast& cast) {
    const auto& numbers = cast.row.NumP1;
    if (numbers.empty() || numbers[0].empty()) return;
    const NewCard wish{.id = numbers[0] + "_card",
                       .keepsLevel = cast.code(3) == 0,
                       .keepsValues = cast.code(0) == 0,
                       .level = numbers.size() > 1 ? std::atoi(numbers[1].c_str()) : 0};
    SkillManage::getInstance()->runLater(0.5f, [wish, targets = cast.targets] {
        const CardBase* definition = CGameData::getInstance()->getTargetIndexCardBase(wish.id);
        if (!definition) return log("no card %s to turn into", wish.id.c_str());
        for (CardSprite* card : targets) {
            if (isOnField(card) && card->isLive) turnInto(card, definition, wish);
        }
        redraw();
    });
}

// "Devour one of your own cards: it dies, and this card gains its attack, armour and life."
void logics::absorb(const Cast& cast) {
    for (CardSprite* target : cast.targets) {
        CardSprite* caster = cast.caster;
        if (!caster || !target || target == caster) continue;
        caster->setCurrentArror(caster->getCurrentArror(false) + target->getCurrentArror(true));
        caster->setCurrentAttack(caster->getCurrentAttack(false) + target->getCurrentAttack(true));
        caster->setCurrentHp(caster->getCurrentHp(false) + target->getCurrentHp(true), true, false);
        cast.row.killAtOnce(target);
    }
}

// --- Places

namespace {

void later(float seconds, std::function<void()> step) {
    SkillEffectManager::getInstance()->callAfter(seconds, std::move(step));
}

void sortBySlot() {
    for (Army* army : armies()) std::ranges::stable_sort(army->cards, {}, &CardSprite::arrayID);
}

// For rows that could not do anything: the skill then has no animation.
void silence(Skill& row) {
    row.type = RowKind::Silent;
}

// Everything that changes when a card moves to a new place.
struct Place {
    explicit Place(const CardSprite* card)
        : origin(card->originPosition),
          attack(card->attackPosition),
          effect(card->effectPosition),
          tagID(card->tagID) {}
    void give(CardSprite* card) const {
        card->originPosition = origin;
        card->attackPosition = attack;
        card->effectPosition = effect;
        card->standAt(tagID);
    }
    Vec2 origin, attack, effect;
    int tagID;
};

bool isActing(const CardSprite* card) {
    return card->isOnOwnSide() == CGameData::getInstance()->isMyTurn;
}

constexpr float walkSeconds = 0.5f, secondsUntilSettled = 0.8f;

void walkToPlace(CardSprite* card, float delay) {
    // Only the cards of the acting side float. A card from that side must not keep its raised position.
    if (!isActing(card)) card->effectPosition = card->originPosition;
    sendOut(card, sequence(wait(delay), moveTo(walkSeconds, card->effectPosition)));
}

// The numbers 0 to `n` - 1 in a random order. Two cards always change places.
std::vector<size_t> randomOrder(size_t n) {
    std::vector<size_t> order(n);
    std::iota(order.begin(), order.end(), 0);
    if (n == 2) return {1, 0};
    const int last = static_cast<int>(n) - 1;
    for (size_t& one : order) std::swap(one, order[static_cast<size_t>(SkillManage::draw(0, last))]);
    return order;
}

void shuffle(const Cast& cast, float delay) {
    Targets cards;
    for (CardSprite* card : cast.targets) {
        const bool isNew = std::ranges::find(cards, card, &WeakPtr<CardSprite>::get) == cards.end();
        if (isNew) cards.emplace_back(card);  // two rows may have chosen the same card
    }
    if (cards.empty()) return silence(cast.row);
    std::vector<Place> places;
    for (CardSprite* card : cards) places.emplace_back(card);
    const std::vector<size_t> order = randomOrder(cards.size());
    for (size_t i = 0; i < cards.size(); ++i) {
        places[order[i]].give(cards[i]);
        walkToPlace(cards[i], delay);
    }
    sortBySlot();
    redraw();
}

// The card with which the target changes places: the caster, or a card by its slot. The table counts the
// player's slots from 0 and the enemy's from 4.
CardSprite* partnerOf(const Cast& cast) {
    constexpr int theCaster = 8;
    int slot = cast.code(0);
    if (slot == theCaster) return cast.caster;
    // In a duel, the other device counts from its own player.
    const bool isEnemyCast = cast.caster && !cast.caster->isOnOwnSide();
    if (CGameData::getInstance()->isRealPvp && isEnemyCast)
        slot = slot < Army::slots ? slot + Army::slots : slot - Army::slots;
    Army* army = slot < Army::slots ? cast.row.myArmy : cast.row.enemyArmy;
    return army ? army->getTargetArrayID(slot % Army::slots) : nullptr;
}

// Gives the card the layout of the other side. Its status animations are part of the old layout, so they are
// forgotten here; the next redraw of the card creates them again.
void changeSides(CardSprite* card, bool toOwn) {
    card->CardRemoveALLEffectSpine();
    CardEffectcyManger::getInstance()->forgetStatusEffects(card);
    card->initCSB(toOwn);
    card->createTexture(card->cardID);
}

void exchange(const Skill& row, CardSprite* target, CardSprite* partner, float delay) {
    // Shuffling both sides can move a card to the other side of the field, but the card stays in its army.
    // `armyOf` goes by the place on the field, so it can be wrong here.
    auto holderOf = [&row](const CardSprite* card) {
        return row.myArmy && row.myArmy->ISAmryCard(card) ? row.myArmy : row.enemyArmy;
    };
    Army *ofTarget = holderOf(target), *ofPartner = holderOf(partner);
    const Place placeOfTarget(target), placeOfPartner(partner);
    placeOfPartner.give(target);
    placeOfTarget.give(partner);
    for (CardSprite* card : {target, partner}) walkToPlace(card, delay);

    auto entryOf = [](Army* army, CardSprite* card) { return std::ranges::find(army->cards, card); };
    std::iter_swap(entryOf(ofTarget, target), entryOf(ofPartner, partner));
    if (ofTarget != ofPartner) {
        changeSides(target, ofPartner == row.myArmy);
        changeSides(partner, ofTarget == row.myArmy);
    }
    later(delay + secondsUntilSettled, [cards = Targets{target, partner}] {
        sortBySlot();
        for (CardSprite* card : cards) {
            if (!card || !card->isLive) continue;
            post(isActing(card) ? "cmd_cardFloatShow" : "cmd_cardRemoveFloatShow", card);
        }
        redraw();
    });
}

}  // namespace

// "Shuffle the enemy's places" (code 0 is -1), or "trade places with an ally". Code 1 is the delay in
// seconds.
void logics::changePlaces(const Cast& cast) {
    constexpr int shuffled = -1;
    const auto delay = cast.code<float>(1);
    if (cast.code(0) == shuffled) return shuffle(cast, delay);
    if (cast.targets.size() != 1) return;
    CardSprite *target = cast.targets.front(), *partner = partnerOf(cast);
    if (!isOnField(partner) || !isOnField(target)) return silence(cast.row);
    exchange(cast.row, target, partner, delay);
}

// --- Logics that cast another skill

namespace {

// Casts the skill with the animation of another card.
void castWithAnimationOf(int cardNumber, CardSprite* caster, int skill) {
    const std::string id = format("%d_card", cardNumber);
    const CardBase* definition = CGameData::getInstance()->getTargetIndexCardBase(id);
    if (!definition) return log("no card %s to follow a skill", id.c_str());
    const RefPtr<CardSprite> borrowed = CardSprite::create(id, false);
    if (!borrowed) return;
    borrowed->setCardBase(definition);
    SkillManage::getInstance()->useEventSkill(caster, skill, borrowed);
}

// The value with which the caster wins a duel, compared with that of the target.
struct WinsWith {
    enum Value : int { Higher, Lower, HigherOrEqual, LowerOrEqual, Equal };
};

bool hasCasterWon(int own, int other, WinsWith::Value rule) {
    switch (rule) {
        case WinsWith::Higher: return own > other;
        case WinsWith::Lower: return own < other;
        case WinsWith::HigherOrEqual: return own >= other;
        case WinsWith::LowerOrEqual: return own <= other;
        case WinsWith::Equal: return own == other;
        default: return false;
    }
}

}  // namespace

// "Compare attack with one enemy. If yours is higher, all enemies are hurt." Code 0 is the compared value,
// code 3 the rule. Amount 0 is the skill that follows, amount 1 the card whose animation it plays.
void logics::duel(const Cast& cast) {
    constexpr int energyCost = CardValue::Energy + 1;  // can be compared, too
    CardSprite* caster = cast.caster;
    if (cast.targets.size() != 1 || !caster) return;
    CardSprite* target = cast.targets.front();
    const int compared = cast.code(0);
    auto valueOf = [compared](CardSprite* card) {
        return compared == energyCost ? card->f_maxmp : Skill::getTCSStageNum(card, compared);
    };
    const bool hasWon = hasCasterWon(valueOf(caster), valueOf(target), cast.code<WinsWith::Value>(3));
    const int skill = cast.amount(0), cardShown = cast.amount(1);
    SkillEffectManager::getInstance()->createEffectForVs(&cast.row, caster, target, hasWon, skill, nullptr);
    SkillManage::getInstance()->runLater(2.5f, [=, caster = cast.caster] {
        if (hasWon && isOnField(caster)) castWithAnimationOf(cardShown, caster, skill);
    });
}

// "Cast one of three spells at random." Each of the codes is the number of a skill and of the card whose
// animation it plays.
void logics::castOneOfFour(const Cast& cast) {
    constexpr int most = 4;
    int choices = 0;
    while (choices < most && cast.code(static_cast<size_t>(choices)) != -1) ++choices;
    if (choices == 0) return;
    const int chosen = cast.code(static_cast<size_t>(SkillManage::draw(0, choices - 1)));
    SkillManage::getInstance()->runLater(2, [chosen, caster = cast.caster] {
        if (isOnField(caster)) castWithAnimationOf(chosen, caster, chosen);
    });
}
