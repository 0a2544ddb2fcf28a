#include <cstdlib>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"

// Notifies skills that wait for an event, and removes dead cards.

namespace {

void postEvent(CardSprite* card, int event) {
    card->triggerStage = event;
    post("cmd_changetirggerstage", card);
}

// Some events have a second number, for triggers that work only in the player's own turn.
void postInOwnTurn(CardSprite* card, int event) {
    constexpr int ownTurnOffset = 10;
    const int inOwnTurn = event + ownTurnOffset;
    if (event >= BattleEvent::EnergyFull && event <= BattleEvent::EnergyGained) {
        if (card->ISHaveTargetTrigger(inOwnTurn)) postEvent(card, inOwnTurn);
    } else if (event == BattleEvent::RedSurge || event == BattleEvent::GreenSurge) {
        postEvent(card, event);  // a second time
    }
}

}  // namespace

// Both devices of a duel must notify the same side first, because each event skill changes the battle for the
// next one.
std::array<Army*, 2> PlayLayer::armiesInOrder() const {
    std::array<Army*, 2> armies{ownArmy, enemyMaster ? enemyMaster->army.get() : nullptr};
    if (CGameData::getInstance()->isRealPvp && !SkillManage::getInstance()->isOwnFirst)
        std::swap(armies[0], armies[1]);
    return armies;
}

void PlayLayer::setTriggerStage(int event) {
    for (Army* army : armiesInOrder()) setTargetArmyTriggerStage(army, event);
}

void PlayLayer::setTargetArmyTriggerStage(Army* army, int event) {
    const auto* game = CGameData::getInstance();
    const bool isMirrored =
        game->isRealPvp && army != ownArmy;  // use the point of view of the owner's device
    for (CardSprite* card : cardsOf(army)) {
        if (!card) continue;
        WeakPtr<CardSprite> alive = card;
        postEvent(card, event);
        if (alive && game->isMyTurn != isMirrored) postInOwnTurn(card, event);
        if (alive) card->triggerStage = -1;  // otherwise the next stage would report the event again
    }
}

void PlayLayer::armyTrigger(Ref* card) {
    armyTriggerLogic(static_cast<CardSprite*>(card), true);
}

void PlayLayer::armyTriggerLogic(CardSprite* card, bool) {
    if (!card) return;
    WeakPtr<CardSprite> alive = card;
    for (size_t i = 0; alive && i < card->triggerArray.size(); ++i) {
        RefPtr<Trigger> trigger = card->triggerArray[i];
        trigger->triggerLogic(card);
    }
}

void PlayLayer::Post_TriggerTurnStage(CardSprite* card, int stage) {
    card->turnStage = stage;
    post("cmd_changeturnstage", TextObject::create(std::to_string(stage)));
}

void PlayLayer::updateTurnStage(Ref* text) {
    const int moment = std::atoi(static_cast<TextObject*>(text)->getText().c_str());
    for (Army* army : armiesInOrder()) {
        const int stage = army == ownArmy ? moment : heardByEnemies(moment);
        if (stage == TurnMoment::Any) continue;  // nothing to report
        for (CardSprite* card : cardsOf(army)) {
            WeakPtr<CardSprite> alive = card;
            // Runs all triggers once for each trigger of the card. The skills are balanced for that.
            for (size_t i = 0; alive && i < card->triggerArray.size(); ++i) {
                card->turnStage = stage;
                armyTriggerLogic(card, false);
            }
        }
    }
}

void PlayLayer::CardDeadAtcion(Ref* object) {
    auto* card = static_cast<CardSprite*>(object);
    if (!card) return;
    auto* game = CGameData::getInstance();
    const RefPtr<Army> enemyArmy = enemyMaster->army;
    const bool isEnemy = enemyArmy && enemyArmy->ISAmryCard(card);
    if (isEnemy || (ownArmy && ownArmy->ISAmryCard(card))) {
        GuankaManager::getInstance()->Pass_DeadCheck(card);
        card->updateCardDataUI();
        if (isEnemy && isDuel() && !game->capitalCity.empty() &&
            game->pvpCityjetonDropRate >= Random::rand_0_1()) {
            ++game->ladderCityJeton;
        }
        leaveArmy(isEnemy ? enemyArmy : ownArmy, card);
        if (card->isLeave) {
            removeDeadCard(card);
        } else {
            CardEffectcyManger::getInstance()->CreateSpecialEfficiency(
                EffectKind::Dead, card, {this, &PlayLayer::removeDeadCard}, cardLayer);
        }
    }
    if (outcome() != Outcome::Undecided) IsOpenUpdateLogic(false);
}

// Removes a card from its army. The game state keeps it alive until its death has been shown, at most until
// the end of the battle.
bool PlayLayer::leaveArmy(Army* army, CardSprite* card) {
    if (!army || !army->removeTargetCard(card)) return false;
    CGameData::getInstance()->releaseCardList.pushBack(card);
    card->release();
    return true;
}

void PlayLayer::removeDeadCard(Ref* object) {
    auto* card = static_cast<CardSprite*>(object);
    if (!card) return;
    card->setVisible(false);
    ownArmy->updateALLCardUI();
    if (enemyMaster->army) enemyMaster->army->updateALLCardUI();
    if (!lesson().isStaged) {
        if (GuankaManager::getInstance()->isNewWave && isFightActive && outcome() == Outcome::Won) {
            createNewEnenyArmy();
        } else {
            getCurrentFgihtStage();
        }
    }
    resetKillerforCard(ownArmy, card);
    resetKillerforCard(enemyMaster->army, card);
    card->retain();
    card->autorelease();  // this function may have been called by an effect of the card
    card->removeFromParent();
    CGameData::getInstance()->releaseCardList.eraseObject(card);
    SkillManage::getInstance()->SynSkillArray(true);
}

void PlayLayer::resetKillerforCard(Army* army, CardSprite* card) {
    for (CardSprite* other : cardsOf(army)) {
        if (other->attacker == card) other->attacker = nullptr;
    }
}

void PlayLayer::CardFloatingState(bool ownSide) {
    if (lesson().isTaught) return;
    log("CardFloatingState %d", ownSide);
    for (CardSprite* card : cardsOf(ownSide ? ownArmy : enemyMaster->army)) cardFloatShow(card);
    for (CardSprite* card : cardsOf(ownSide ? enemyMaster->army : ownArmy)) cardRemoveFloatShow(card);
}

void PlayLayer::cardFloatShow(Ref* card) {
    CardEffectcyManger::getInstance()->CreateSpecialEfficiency(
        EffectKind::MyTurn, static_cast<CardSprite*>(card), nullptr, cardLayer);
}

void PlayLayer::cardRemoveFloatShow(Ref* card) {
    CardEffectcyManger::getInstance()->RemoveSpecialEfficiency(EffectKind::MyTurn,
                                                               static_cast<CardSprite*>(card));
}
