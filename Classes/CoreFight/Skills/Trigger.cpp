#include "CoreFight/Skills/Trigger.h"

#include <algorithm>
#include <initializer_list>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillManage.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"

namespace {

constexpr int elves = 1;

using Events = std::initializer_list<int>;

// Tells each trigger of the card that waits for one of the events, once for each dead card.
void tell(CardSprite* card, const Events& events, CardSprite* dead) {
    if (!card) return;
    const WeakPtr<CardSprite> alive = card;
    const RefVector<Trigger> triggers = card->triggerArray;
    for (Trigger* trigger : triggers) {
        const bool waits = std::count(events.begin(), events.end(), trigger->triggerStage) > 0;
        if (!alive || !waits || !trigger->ISCanTrigger(dead)) continue;
        trigger->triggeredArray.emplace_back(dead);
        trigger->delayPost(card, trigger->triggerStage);
    }
}

void tellAll(Army* army, const Events& events, CardSprite* dead) {
    for (CardSprite* card : cardsOf(army)) tell(card, events, dead);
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
    tellAll(isOwn ? field->myArmy : field->enemyArmy,
            dead->race == elves
                ? Events{BattleEvent::AnyDied, BattleEvent::AllyDied, BattleEvent::ElfAllyDied}
                : Events{BattleEvent::AnyDied, BattleEvent::AllyDied},
            dead);
    tellAll(isOwn ? field->enemyArmy : field->myArmy, {BattleEvent::AnyDied, BattleEvent::EnemyDied}, dead);
    tell(dead, {BattleEvent::ItDiedToo, BattleEvent::ItDied}, dead);
    tell(killer,
         dead->isSkillHurt ? Events{BattleEvent::Killed, BattleEvent::KilledBySkill}
                           : Events{BattleEvent::Killed},
         dead);
}

void Trigger::trigger_Attack(CardSprite* hit) {
    const RefPtr<CardSprite> held = hit;
    tell(hit->attacker, {BattleEvent::Hit}, hit);
}

bool Trigger::ISCanTrigger(CardSprite* card) {
    return std::none_of(triggeredArray.begin(), triggeredArray.end(),
                        [card](CardSprite* one) { return one == card; });
}

void Trigger::delayPost(CardSprite* card, int event) {
    card->triggerStage = event;
    post("cmd_changetirggerstage", card);
}

void Trigger::triggerLogic(CardSprite* card) {
    auto matches = [](int filter, int stage) { return filter == 0 || (filter == stage && stage != -1); };
    const bool isTurn = matches(turnStage, card->turnStage),
               isEvent = matches(triggerStage, card->triggerStage);
    log("trigger______________%d__________%d", isTurn, isEvent);
    if (!isTurn || !isEvent || isClose != 0) return;
    SkillManage::getInstance()->useEventSkill(card, skillID);
}
