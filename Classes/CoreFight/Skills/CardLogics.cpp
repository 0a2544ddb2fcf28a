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

// Some of these logics finish later, when their slot may already contain another row. So their delayed steps
// take with them everything that they need.

namespace {

using Targets = std::vector<WeakPtr<CardSprite>>;

void later(float seconds, std::function<void()> step) {
    SkillEffectManager::getInstance()->runAction(sequence(wait(seconds), call(std::move(step))));
}

bool isOnField(const SkillBase& field, const CardSprite* card) {
    return card && ((field.myArmy && field.myArmy->ISAmryCard(card)) ||
                    (field.enemyArmy && field.enemyArmy->ISAmryCard(card)));
}

void redraw(const SkillBase& field) {
    if (field.myArmy) field.myArmy->updateALLCardUI();
    if (field.enemyArmy) field.enemyArmy->updateALLCardUI();
}

void sortBySlot(const SkillBase& field) {
    for (Army* army : {field.myArmy, field.enemyArmy}) {
        if (!army) continue;
        Skill::ArrayOrder(&army->cards, [](CardSprite* a, CardSprite* b) { return a->arrayID > b->arrayID; });
    }
}

// A silent row shows no animation. Used if the row could not do anything.
void silence(Skill& row) {
    row.type = RowKind::Silent;
}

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

// --- Transformations

struct NewCard {
    std::string id;
    bool keepsLevel, keepsValues;
    int level;
};

void turnInto(CardSprite* card, const CardBase* definition, const NewCard& wish) {
    const int energy = card->mp, hp = card->currentHp, maxHp = card->maxHp, level = card->lv;
    const int attack = card->getCurrentAttack(true), armour = card->getCurrentArror(true),
              magic = card->getCurrentMagic(true);
    card->cardChangeselfRefush(definition->name);  // while the card still has its old name
    card->removeALLTrigger();                      // they belong to the skills of the old card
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

// --- Places

// Everything that a card takes over with a new place.
struct Place {
    explicit Place(const CardSprite* card)
        : origin(card->originPosition),
          attack(card->attackPosition),
          effect(card->effectPosition),
          tagID(card->tagID) {}
    void give(CardSprite* card) const {
        card->cardChangeTagIdRefush(tagID);  // while the card still has its old place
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

void walkToPlace(CardSprite* card, float delay) {
    // Only the cards of the acting side float. A card from that side must not keep its raised position.
    if (!isActing(card)) card->effectPosition = card->originPosition;
    sendOut(card, sequence(wait(delay), moveTo(0.5f, card->effectPosition)));
}

void shuffle(const Cast& cast) {
    Targets cards;
    for (CardSprite* card : cast.targets) {
        const bool isNew = std::ranges::find(cards, card, &WeakPtr<CardSprite>::get) == cards.end();
        if (isNew) cards.emplace_back(card);  // two rows may have chosen the same card
    }
    if (cards.empty()) return silence(cast.row);
    const int n = static_cast<int>(cards.size());
    std::vector<Place> places;
    for (CardSprite* card : cards) places.emplace_back(card);

    std::vector<size_t> order(cards.size());
    std::iota(order.begin(), order.end(), 0);
    if (n == 2) {
        std::swap(order[0], order[1]);
    } else {
        for (size_t& one : order) std::swap(one, order[static_cast<size_t>(SkillManage::draw(0, n - 1))]);
    }
    for (size_t i = 0; i < cards.size(); ++i) {
        places[order[i]].give(cards[i]);
        walkToPlace(cards[i], cast.code<float>(1));
    }
    sortBySlot(cast.row);
    redraw(cast.row);
}

// The card with which the target changes places. The table counts the player's slots from 0 and the enemy's
// from 4.
CardSprite* partnerOf(const Cast& cast) {
    constexpr int casterItself = 8;
    int slot = cast.code(0);
    if (slot == casterItself) return cast.caster;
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

void exchange(const Cast& cast, CardSprite* target, CardSprite* partner) {
    Skill& row = cast.row;
    // A shuffle of both sides gives cards places on the other side, but leaves them in their army. So
    // `armyOf`, which looks at the place, can be wrong here.
    auto holderOf = [&row](const CardSprite* card) {
        return row.myArmy && row.myArmy->ISAmryCard(card) ? row.myArmy : row.enemyArmy;
    };
    Army *ofTarget = holderOf(target), *ofPartner = holderOf(partner);
    const auto delay = cast.code<float>(1);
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
    later(delay + 0.8f, [cards = Targets{target, partner}] {
        const auto& field = *SkillManage::getInstance();
        sortBySlot(field);
        for (CardSprite* card : cards) {
            if (!card || !card->isLive) continue;
            post(isActing(card) ? "cmd_cardFloatShow" : "cmd_cardRemoveFloatShow", card);
        }
        redraw(field);
    });
}

// --- Duels

// The rule by which the caster wins a duel, from its own value and that of the target.
struct Winner {
    enum Value : int { Higher, Lower, HigherOrEqual, LowerOrEqual, Equal };
};

bool isWon(int own, int other, Winner::Value winner) {
    switch (winner) {
        case Winner::Higher: return own > other;
        case Winner::Lower: return own < other;
        case Winner::HigherOrEqual: return own >= other;
        case Winner::LowerOrEqual: return own <= other;
        case Winner::Equal: return own == other;
        default: return false;
    }
}

}  // namespace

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

void logics::transform(const Cast& cast) {
    const auto& numbers = cast.row.NumP1;
    if (numbers.empty() || numbers[0].empty()) return;
    const NewCard wish{.id = numbers[0] + "_card",
                       .keepsLevel = cast.code(3) == 0,
                       .keepsValues = cast.code(0) == 0,
                       .level = numbers.size() > 1 ? std::atoi(numbers[1].c_str()) : 0};
    SkillManage::getInstance()->owe(0.5f, [wish, targets = cast.targets] {
        const CardBase* definition = CGameData::getInstance()->getTargetIndexCardBase(wish.id);
        if (!definition) return log("no card %s to turn into", wish.id.c_str());
        const auto& field = *SkillManage::getInstance();
        for (CardSprite* card : targets) {
            if (isOnField(field, card) && card->isLive) turnInto(card, definition, wish);
        }
        redraw(field);
    });
}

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

// Compares a value of the caster with that of the target. If the caster wins, another skill follows.
void logics::duel(const Cast& cast) {
    constexpr int energyCost = 5;  // after the card's values
    CardSprite* caster = cast.caster;
    if (cast.targets.size() != 1 || !caster) return;
    CardSprite* target = cast.targets.front();
    const int compared = cast.code(0);
    auto valueOf = [compared](CardSprite* card) {
        return compared == energyCost ? card->f_maxmp : Skill::getTCSStageNum(card, compared);
    };
    const bool hasWon = isWon(valueOf(caster), valueOf(target), cast.code<Winner::Value>(3));
    const int skill = cast.amount(0), cardShown = cast.amount(1);
    SkillEffectManager::getInstance()->createEffectForVs(&cast.row, caster, target, hasWon, skill, nullptr);
    SkillManage::getInstance()->owe(2.5f, [=, slot = &cast.row, load = cast.row.loads, caster = cast.caster] {
        if (!hasWon) {
            if (slot->loads == load) silence(*slot);
        } else if (isOnField(*slot, caster)) {
            castWithAnimationOf(cardShown, caster, skill);
        }
    });
}

// Up to four codes each name a skill and the card whose animation it plays.
void logics::castOneOfFour(const Cast& cast) {
    constexpr int most = 4;
    int choices = 0;
    while (choices < most && cast.code(static_cast<size_t>(choices)) != -1) ++choices;
    if (choices == 0) return;
    const int chosen = cast.code(static_cast<size_t>(SkillManage::draw(0, choices - 1)));
    SkillManage::getInstance()->owe(2, [chosen, slot = &cast.row, caster = cast.caster] {
        if (isOnField(*slot, caster)) castWithAnimationOf(chosen, caster, chosen);
    });
}

void logics::changePlaces(const Cast& cast) {
    constexpr int shuffled = -1;
    if (cast.code(0) == shuffled) return shuffle(cast);
    if (cast.targets.size() != 1) return;
    CardSprite *target = cast.targets.front(), *partner = partnerOf(cast);
    if (!isOnField(cast.row, partner) || !isOnField(cast.row, target)) return silence(cast.row);
    exchange(cast, target, partner);
}
