#include "CoreFight/Skills/Trigger.h"

#include <algorithm>
#include <vector>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillManage.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"

// How triggers hear of a death or a hit: each trigger that waits for it sends a message to the battle. The
// battle then lets all triggers of that card check their filters (`triggerLogic`). It also reports the
// moments of the turn in this way (PlayLayerTrigger.cpp).

namespace {

constexpr int elves = 1;

using Events = std::vector<int>;

// Notifies all triggers of `card` that wait for one of the events, once for each card that died or was hit.
void notify(CardSprite* card, const Events& events, CardSprite* victim) {
    if (!card) return;
    const WeakPtr<CardSprite> alive = card;
    const RefVector<Trigger> triggers = card->triggerArray;
    for (Trigger* trigger : triggers) {
        const bool waits = std::count(events.begin(), events.end(), trigger->triggerStage) > 0;
        if (!alive || !waits || !trigger->ISCanTrigger(victim)) continue;
        trigger->triggeredArray.emplace_back(victim);
        trigger->delayPost(card, trigger->triggerStage);
    }
}

void notifyAll(Army* army, const Events& events, CardSprite* victim) {
    for (CardSprite* card : cardsOf(army)) notify(card, events, victim);
}

}  // namespace

Trigger* Trigger::create() {
    auto* trigger = new Trigger;
    trigger->autorelease();
    return trigger;
}

void Trigger::trigger_TargetDead(CardSprite* dead) {
    const auto* field = SkillManage::getInstance();
    const RefPtr<CardSprite> held = dead;
    const WeakPtr<CardSprite> killer = dead->attacker;
    const bool isOwn = dead->isOnOwnSide();
    Army *allies = isOwn ? field->myArmy : field->enemyArmy,
         *enemies = isOwn ? field->enemyArmy : field->myArmy;

    Events forAllies{BattleEvent::AnyDied, BattleEvent::AllyDied}, forKiller{BattleEvent::Killed};
    if (dead->race == elves) forAllies.push_back(BattleEvent::ElfAllyDied);
    notifyAll(allies, forAllies, dead);
    notifyAll(enemies, {BattleEvent::AnyDied, BattleEvent::EnemyDied}, dead);
    notify(dead, {BattleEvent::ItDied, BattleEvent::ItDiedToo}, dead);
    if (dead->isSkillHurt) forKiller.push_back(BattleEvent::KilledBySkill);
    notify(killer, forKiller, dead);
}

void Trigger::trigger_Attack(CardSprite* hit) {
    const RefPtr<CardSprite> held = hit;
    notify(hit->attacker, {BattleEvent::Hit}, hit);
}

bool Trigger::ISCanTrigger(CardSprite* victim) {
    return std::ranges::find(triggeredArray, victim, &WeakPtr<CardSprite>::get) == triggeredArray.end();
}

// Despite its name, it posts the message at once. `triggerStage` is reset when the skill starts.
void Trigger::delayPost(CardSprite* card, int event) {
    card->triggerStage = event;
    post("cmd_changetirggerstage", card);
}

void Trigger::triggerLogic(CardSprite* card) {
    constexpr int any = 0, nothingHappens = -1;
    auto matches = [](int filter, int now) {
        return filter == any || (filter == now && now != nothingHappens);
    };
    const bool isTurn = matches(turnStage, card->turnStage),
               isEvent = matches(triggerStage, card->triggerStage);
    log("trigger______________%d__________%d", isTurn, isEvent);
    if (!isTurn || !isEvent || isClose != 0) return;
    SkillManage::getInstance()->useEventSkill(card, skillID);
}
