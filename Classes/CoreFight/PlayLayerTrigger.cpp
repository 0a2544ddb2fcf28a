#include <cstdlib>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/NotificationCenter.h"

// Some skills wait for an event (`BattleEvent`, for example a surge) or for a moment of a turn
// (`TurnMoment`). The battle stores the event or moment in each card and then runs the triggers of the card.
// A trigger casts its skill if it was waiting for that.
//
// In a duel against another player, both devices must run the same triggers in the same order. Each device
// shows its own player on the left, so "own turn" means a different turn on each of them. Therefore every
// card gets the events and moments that it gets on its owner's device.

namespace {

// Stored in a card so that the next event does not report the last one again.
constexpr int noEvent = -1;

void postEvent(CardSprite* card, int event) {
    card->triggerStage = event;
    post("cmd_changetirggerstage", card);  // calls `armyTrigger`
}

// In the turn of the card's side, some events happen a second time: energy events under another number, and
// red and green surges under the same one. The texts of the skills promise that.
void postInOwnTurn(CardSprite* card, int event) {
    constexpr int ownTurnOffset = 10;
    const int inOwnTurn = event + ownTurnOffset;
    const bool isAboutEnergy = event == BattleEvent::EnergyFull || event == BattleEvent::EnergyGained;
    if (isAboutEnergy && card->ISHaveTargetTrigger(inOwnTurn)) postEvent(card, inOwnTurn);
    if (event == BattleEvent::RedSurge || event == BattleEvent::GreenSurge) postEvent(card, event);
}

// The moments at a stage: one for the turns of both sides, and one that depends on whose turn it is.
struct StageMoments {
    int always = TurnMoment::Any, inOwnTurn = TurnMoment::Any, inEnemyTurn = TurnMoment::Any;
};

StageMoments momentsOf(int stage) {
    constexpr int none = TurnMoment::Any;
    switch (stage) {
        case BattleStage::OwnStart: return {TurnMoment::TurnStarts, TurnMoment::OwnTurnStarts, none};
        case BattleStage::OwnBegin: return {TurnMoment::TurnBegins, none, none};
        case BattleStage::OwnAction: return {none, TurnMoment::SideActs, TurnMoment::OtherSideActs};
        case BattleStage::OwnEnd: return {TurnMoment::TurnEnds, TurnMoment::OwnTurnEnds, none};
        case BattleStage::EnemyStart: return {TurnMoment::TurnStarts, TurnMoment::EnemyTurnStarts, none};
        case BattleStage::EnemyBegin: return {TurnMoment::TurnBegins, none, none};
        case BattleStage::EnemyAction: return {none, TurnMoment::OtherSideActs, TurnMoment::SideActs};
        case BattleStage::EnemyEnd: return {TurnMoment::TurnEnds, TurnMoment::EnemyTurnEnds, none};
        default: return {};
    }
}

// The number that a stage has on the other device of a duel.
int stageOnOtherDevice(int stage) {
    constexpr int stagesOfASide = 4;
    return stage <= BattleStage::OwnEnd ? stage + stagesOfASide : stage - stagesOfASide;
}

}  // namespace

// Each event skill changes the battle for the next one, so both devices of a duel start with the same side.
std::array<Army*, 2> PlayLayer::armiesInOrder() const {
    Army* enemyArmy = enemyMaster ? enemyMaster->army.get() : nullptr;
    const bool areEnemiesFirst =
        CGameData::getInstance()->isRealPvp && !SkillManage::getInstance()->isOwnFirst;
    if (areEnemiesFirst) return {enemyArmy, ownArmy};
    return {ownArmy, enemyArmy};
}

// --- Events

void PlayLayer::setTriggerStage(int event) {
    for (Army* army : armiesInOrder()) setTargetArmyTriggerStage(army, event);
}

void PlayLayer::setTargetArmyTriggerStage(Army* army, int event) {
    const auto* game = CGameData::getInstance();
    const bool isOnOtherDevice = game->isRealPvp && army != ownArmy;
    const bool isOwnersTurn = isOnOtherDevice ? !game->isMyTurn : game->isMyTurn;
    for (CardSprite* card : cardsOf(army)) {
        if (!card) continue;
        const WeakPtr<CardSprite> alive = card;
        postEvent(card, event);
        if (alive && isOwnersTurn) postInOwnTurn(card, event);
        if (alive) card->triggerStage = noEvent;
    }
}

// Handles "cmd_changetirggerstage": the card has got an event.
void PlayLayer::armyTrigger(Ref* card) {
    armyTriggerLogic(static_cast<CardSprite*>(card));
}

void PlayLayer::armyTriggerLogic(CardSprite* card) {
    if (!card) return;
    const WeakPtr<CardSprite> alive = card;
    for (size_t i = 0; alive && i < card->triggerArray.size(); ++i) {
        const RefPtr<Trigger> trigger = card->triggerArray[i];
        trigger->triggerLogic(card);
    }
}

// --- Moments of a turn

// Reports the moments of a new stage, once for each card of its side.
void PlayLayer::createTriggerStage() {
    if (gameStage < BattleStage::OwnStart || gameStage > BattleStage::EnemyEnd) return;
    const int always = momentsOf(gameStage).always;
    const int ofTurn = momentOfTurn(Side::Own);
    const bool hasMomentOfTurn = ofTurn != TurnMoment::Any || momentOfTurn(Side::Enemy) != TurnMoment::Any;
    for (CardSprite* card : cardsOf(gameStage <= BattleStage::OwnEnd ? ownArmy : enemyMaster->army)) {
        if (card && always != TurnMoment::Any) Post_TriggerTurnStage(card, always);
        if (card && hasMomentOfTurn) Post_TriggerTurnStage(card, ofTurn);
    }
}

void PlayLayer::Post_TriggerTurnStage(CardSprite* card, int stage) {
    card->turnStage = stage;
    post("cmd_changeturnstage", TextObject::create(std::to_string(stage)));  // calls `updateTurnStage`
}

// Tells all cards of both sides about a moment, whichever card it was reported for.
void PlayLayer::updateTurnStage(Ref* text) {
    const int moment = std::atoi(static_cast<TextObject*>(text)->getText().c_str());
    for (Army* army : armiesInOrder()) {
        const int heard = army == ownArmy ? moment : momentForEnemies(moment);
        if (heard == TurnMoment::Any) continue;
        for (CardSprite* card : cardsOf(army)) {
            const WeakPtr<CardSprite> alive = card;
            // Runs all triggers once for each trigger of the card. The skills are balanced for that.
            for (size_t i = 0; alive && i < card->triggerArray.size(); ++i) {
                card->turnStage = heard;
                armyTriggerLogic(card);
            }
        }
    }
}

// The moment of the current stage that depends on whose turn it is, for the cards of one side.
int PlayLayer::momentOfTurn(Side side) const {
    const auto* game = CGameData::getInstance();
    const bool isOnOtherDevice = game->isRealPvp && side == Side::Enemy;
    const StageMoments moments = momentsOf(isOnOtherDevice ? stageOnOtherDevice(gameStage) : gameStage);
    const bool isOwnersTurn = isOnOtherDevice ? !game->isMyTurn : game->isMyTurn;
    return isOwnersTurn ? moments.inOwnTurn : moments.inEnemyTurn;
}

// Returns what enemy cards hear when own cards hear `moment`.
int PlayLayer::momentForEnemies(int moment) const {
    switch (moment) {
        case TurnMoment::TurnStarts:
        case TurnMoment::TurnBegins:
        case TurnMoment::TurnEnds:
        case TurnMoment::BattleStarts: return moment;  // these mean the same to both sides
        default: break;
    }
    if (!CGameData::getInstance()->isRealPvp) return moment;
    const bool areCardsEntering = gameStage == 0;
    if (!areCardsEntering) return momentOfTurn(Side::Enemy);
    return moment == TurnMoment::SideActs ? TurnMoment::OtherSideActs : TurnMoment::SideActs;
}
