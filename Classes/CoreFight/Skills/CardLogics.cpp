#include <algorithm>
#include <cstdlib>
#include <numeric>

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

// Some of these end later, when another skill may be in the slot: what they need then, they take with them.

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
        if (army)
            Skill::ArrayOrder(&army->cards,
                              [](CardSprite* a, CardSprite* b) { return a->arrayID > b->arrayID; });
    }
}

// Shows nothing: the row could not act.
void makePassive(Skill& row) {
    row.type = 1;
}

// The card whose animation a following skill plays in the caster's place.
RefPtr<CardSprite> borrowedCard(int number) {
    const std::string id = format("%d_card", number);
    const CardBase* definition = CGameData::getInstance()->getTargetIndexCardBase(id);
    if (!definition) {
        log("no card %s to follow a skill", id.c_str());
        return nullptr;
    }
    CardSprite* card = CardSprite::create(id, false);
    if (card) card->setCardBase(definition);
    return card;
}

// --- Another card

struct NewCard {
    std::string id;
    bool keepsLevel, keepsValues;
    int level;
};

void turnInto(CardSprite* card, const CardBase* definition, const NewCard& wish) {
    const int mp = card->mp, hp = card->currentHp, maxHp = card->maxHp, level = card->lv;
    const int attack = card->getCurrentAttack(true), armour = card->getCurrentArror(true),
              magic = card->getCurrentMagic(true);
    card->cardChangeselfRefush(definition->name);
    card->removeALLTrigger();  // they belong to skills that no panel shows any more
    card->cardID = wish.id;
    card->setCardBase(definition);
    card->lv = wish.keepsLevel ? level : wish.level;
    card->createTexture(wish.id);
    card->updateCardDataUI();
    card->initDatafromLv(false);
    if (Debuff* vines = card->getTargetBuffer(Status::Cirrus)) vines->savedAttack = card->currentAttack;
    if (!wish.keepsValues) return;
    card->mp = mp;
    card->currentHp = hp;
    card->maxHp = maxHp;
    Skill::setTCSStage(card, Skill::Attack, attack);
    Skill::setTCSStage(card, Skill::Armour, armour);
    Skill::setTCSStage(card, Skill::Magic, magic);
}

// --- Another place

struct Place {
    explicit Place(const CardSprite* card)
        : origin(card->originPosition),
          attack(card->attackPosition),
          effect(card->effectPosition),
          tagID(card->tagID),
          arrayID(card->arrayID) {}
    void give(CardSprite* card) const {
        card->cardChangeTagIdRefush(tagID);
        card->originPosition = origin;
        card->attackPosition = attack;
        card->effectPosition = effect;
        card->tagID = tagID;
        card->arrayID = arrayID;
    }
    Vec2 origin, attack, effect;
    int tagID, arrayID;
};

bool isActing(const CardSprite* card) {
    return card->isOnOwnSide() == CGameData::getInstance()->isMyTurn;
}

void walkToPlace(CardSprite* card, float delay) {
    if (!isActing(card)) card->effectPosition = card->originPosition;  // it may come from those who float
    sendOut(card, sequence(wait(delay), moveTo(0.5f, card->effectPosition)));
}

void shuffle(Skill& row) {
    Targets cards;
    for (CardSprite* card : row.tempcsArray) {
        if (std::ranges::find(cards, card, &WeakPtr<CardSprite>::get) == cards.end())
            cards.emplace_back(card);  // two rows may have chosen it
    }
    if (cards.empty()) return makePassive(row);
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
        walkToPlace(cards[i], static_cast<float>(row.logicValue(1)));
    }
    sortBySlot(row);
    redraw(row);
}

// A slot as the table counts them: 0 to 3 the player's, 4 to 7 the enemy's. In a duel the other device
// counts from its own player.
CardSprite* partnerFor(Skill& row) {
    constexpr int casterItself = 8;
    int slot = row.logicValue(0);
    if (slot == casterItself) return row.haveCardSprite;
    const bool isEnemyCast = row.haveCardSprite && !row.haveCardSprite->isOnOwnSide();
    if (CGameData::getInstance()->isRealPvp && isEnemyCast) slot = slot <= 3 ? slot + 4 : slot - 4;
    Army* army = slot <= 3 ? row.myArmy : row.enemyArmy;
    return army ? army->getTargetArrayID(slot % Army::slots) : nullptr;
}

// The layout of the other side; the pictures of the card's statuses go with the old one and come back when
// the card is redrawn.
void changeSides(CardSprite* card, bool toOwn) {
    card->CardRemoveALLEffectSpine();
    CardEffectcyManger::getInstance()->forgetStatusEffects(card);
    card->initCSB(toOwn);
    card->createTexture(card->cardID);
}

void exchange(Skill& row, CardSprite* target, CardSprite* partner) {
    // Not `armyOf`: a shuffle of both sides gives cards places of the other one, but leaves them in
    // their army.
    auto holderOf = [&row](const CardSprite* card) {
        return row.myArmy && row.myArmy->ISAmryCard(card) ? row.myArmy : row.enemyArmy;
    };
    Army *ofTarget = holderOf(target), *ofPartner = holderOf(partner);
    const auto delay = static_cast<float>(row.logicValue(1));
    const Place placeOfTarget(target), placeOfPartner(partner);
    placeOfPartner.give(target);
    placeOfTarget.give(partner);
    for (CardSprite* card : {target, partner}) walkToPlace(card, delay);

    auto entryOf = [](Army* army, CardSprite* card) {
        return std::find(army->cards.begin(), army->cards.end(), card);
    };
    auto targetEntry = entryOf(ofTarget, target), partnerEntry = entryOf(ofPartner, partner);
    std::swap(*targetEntry, *partnerEntry);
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

}  // namespace

void logics::installTrigger(Skill& row, Pick) {
    CardSprite* card = row.haveCardSprite;
    const int turn = row.logicValue(0), event = row.logicValue(1);
    if (!card || card->ISHaveSameTrigger(turn, event)) return;
    Trigger* trigger = Trigger::create();
    if (!trigger) return;
    trigger->turnStage = turn;
    trigger->triggerStage = event;
    trigger->isClose = row.logicValue(2);
    trigger->skillID = row.number(0);
    card->triggerArray.pushBack(trigger);
}

void logics::transform(Skill& row, Pick) {
    row.createSelectCSArray(true);
    if (row.NumP1.empty() || row.NumP1[0].empty()) return;
    const NewCard wish{row.NumP1[0] + "_card", row.logicValue(3) == 0, row.logicValue(0) == 0,
                       row.NumP1.size() > 1 ? std::atoi(row.NumP1[1].c_str()) : 0};
    SkillManage::getInstance()->owe(0.5f, [wish, targets = row.tempcsArray] {
        const CardBase* definition = CGameData::getInstance()->getTargetIndexCardBase(wish.id);
        if (!definition) return log("no card %s to turn into", wish.id.c_str());
        const auto& field = *SkillManage::getInstance();
        for (CardSprite* card : targets) {
            if (isOnField(field, card) && card->isLive) turnInto(card, definition, wish);
        }
        redraw(field);
    });
}

void logics::absorb(Skill& row, Pick) {
    row.createSelectCSArray(true);
    CardSprite* caster = row.haveCardSprite;
    const Targets targets = row.tempcsArray;
    for (CardSprite* target : targets) {
        if (!caster || !target || target == caster) continue;
        caster->setCurrentArror(caster->getCurrentArror(false) + target->getCurrentArror(true));
        caster->setCurrentAttack(caster->getCurrentAttack(false) + target->getCurrentAttack(true));
        caster->setCurrentHp(caster->getCurrentHp(false) + target->getCurrentHp(true), true, false);
        row.killAtOnce(target);
    }
}

void logics::duel(Skill& row, Pick) {
    row.createSelectCSArray(true);
    CardSprite* caster = row.haveCardSprite;
    if (row.tempcsArray.size() != 1 || !caster) return;
    CardSprite* target = row.tempcsArray.front();
    constexpr int cost = 5;
    auto valueOf = [&](CardSprite* card) {
        return row.logicValue(0) == cost ? card->f_maxmp : row.getTCSStageNum(card, row.logicValue(0));
    };
    const int mine = valueOf(caster), other = valueOf(target);
    const bool results[] = {mine > other, mine < other, mine >= other, mine <= other, mine == other};
    const int rule = row.logicValue(3);
    const bool won = rule >= 0 && rule <= 4 && results[rule];

    const int skill = row.number(0), card = row.number(1);
    SkillEffectManager::getInstance()->createEffectForVs(&row, caster, target, won, skill, nullptr);
    SkillManage::getInstance()->owe(2.5f, [=, slot = &row, load = row.loads, fighter = WeakPtr(caster)] {
        if (!won) {
            if (slot->loads == load) makePassive(*slot);
        } else if (isOnField(*slot, fighter)) {
            if (auto borrowed = borrowedCard(card))
                SkillManage::getInstance()->useEventSkill(fighter, skill, borrowed);
        }
    });
}

void logics::castOneOfFour(Skill& row, Pick) {
    int choices = 0;
    while (choices < 4 && row.logicValue(static_cast<size_t>(choices)) != -1) ++choices;
    if (choices == 0) return;
    const int chosen = row.logicValue(static_cast<size_t>(SkillManage::draw(0, choices - 1)));
    SkillManage::getInstance()->owe(2, [=, slot = &row, caster = row.haveCardSprite] {
        if (!isOnField(*slot, caster)) return;
        if (auto borrowed = borrowedCard(chosen))
            SkillManage::getInstance()->useEventSkill(caster, chosen, borrowed);
    });
}

void logics::changePlaces(Skill& row, Pick) {
    row.createSelectCSArray(true);
    constexpr int shuffled = -1;
    if (row.logicValue(0) == shuffled) return shuffle(row);
    if (row.tempcsArray.size() != 1) return;
    CardSprite *target = row.tempcsArray.front(), *partner = partnerFor(row);
    if (!isOnField(row, partner) || !isOnField(row, target)) return makePassive(row);
    exchange(row, target, partner);
}
