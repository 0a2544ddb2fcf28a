#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/Random.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"

// Cards leave the battle when they die or retreat. In some challenge rooms, a second wave of enemies follows.
//
// A dead card leaves its army at once (`CardDeadAtcion`), but stays on the screen until its death has been
// shown (`removeDeadCard`). Then the battle ends if the army is empty.

// Handles "cmd_fightremovedeadcard". Also called for a card that has left already, because each hit on a
// dying card reports its death.
void PlayLayer::CardDeadAtcion(Ref* object) {
    auto* card = static_cast<CardSprite*>(object);
    if (!card) return;
    const RefPtr<Army> enemyArmy = enemyMaster->army;
    const bool isEnemy = enemyArmy && enemyArmy->ISAmryCard(card);
    const bool isOwn = ownArmy && ownArmy->ISAmryCard(card);
    if (isEnemy || isOwn) {
        GuankaManager::getInstance()->Pass_DeadCheck(card);
        card->updateCardDataUI();
        if (isEnemy) drawTokenForKill();
        leaveArmy(isEnemy ? enemyArmy : ownArmy, card);
        const bool isRetreating = card->isLeave;
        if (isRetreating) {
            removeDeadCard(card);
        } else {
            CardEffectcyManger::getInstance()->CreateSpecialEfficiency(
                EffectKind::Dead, card, {this, &PlayLayer::removeDeadCard}, cardLayer);
        }
    }
    if (outcome() != Outcome::Undecided) IsOpenUpdateLogic(false);
}

// In a duel, a dead enemy can leave a token of the player's capital.
void PlayLayer::drawTokenForKill() {
    auto* game = CGameData::getInstance();
    if (!isDuel() || game->capitalCity.empty()) return;
    if (game->pvpCityjetonDropRate >= Random::rand_0_1()) ++game->ladderCityJeton;
}

// The game state keeps the card alive until its death has been shown, at most until the end of the battle.
bool PlayLayer::leaveArmy(Army* army, CardSprite* card) {
    if (!army || !army->removeTargetCard(card)) return false;
    CGameData::getInstance()->releaseCardList.pushBack(card);
    card->release();  // the army's reference
    return true;
}

// Handles "CMD_challengeFightEnenyQuit": the script of a challenge room lets an enemy walk off the field.
void PlayLayer::enenyQuitFight(Ref* object) {
    const WeakPtr<CardSprite> card = static_cast<CardSprite*>(object);
    if (!card) return;
    card->runAction(sequence(moveBy(0.5f, {400, 0}), call([this, card] {
                                 // If the card has died on its way out, it has already left its army.
                                 if (card && leaveArmy(enemyMaster->army, card)) removeDeadCard(card);
                             })));
}

// Called when the death or the retreat of a card has been shown. The card has already left its army.
void PlayLayer::removeDeadCard(Ref* object) {
    auto* card = static_cast<CardSprite*>(object);
    if (!card) return;
    card->setVisible(false);
    ownArmy->updateALLCardUI();
    if (enemyMaster->army) enemyMaster->army->updateALLCardUI();
    const bool isScripted = lesson().isStaged;  // the script of the tutorial ends this battle
    if (!isScripted) continueOrEnd();
    resetKillerforCard(ownArmy, card);
    resetKillerforCard(enemyMaster->army, card);
    // An effect of the card may have called this function, so keep the card until the end of the frame.
    card->retain();
    card->autorelease();
    card->removeFromParent();
    CGameData::getInstance()->releaseCardList.eraseObject(card);
    SkillManage::getInstance()->SynSkillArray();
}

void PlayLayer::continueOrEnd() {
    const bool hasWon = isFightActive && outcome() == Outcome::Won;
    if (hasWon && GuankaManager::getInstance()->isNewWave) {
        createNewEnenyArmy();
    } else {
        getCurrentFgihtStage();  // ends the battle if one side has no cards left
    }
}

// Makes the other cards forget that this one was the last to hit them.
void PlayLayer::resetKillerforCard(Army* army, CardSprite* card) {
    for (CardSprite* other : cardsOf(army)) {
        if (other->attacker == card) other->attacker = nullptr;
    }
}

// --- The second wave

// Only one challenge room ("1_4_5") has a second wave. Its script has set `isNewWave`.
void PlayLayer::createNewEnenyArmy() {
    GuankaManager::getInstance()->isNewWave = false;
    const RefPtr<Army> army = owned(new Army);
    enemyMaster->setArmy(army);
    auto* skills = SkillManage::getInstance();
    skills->setArmy(ownArmy, army);  // before the cards, whose bonuses need it
    constexpr bool isOwnSide = false;
    constexpr int level = 15;
    enemyMaster->createArmy({"53_card", "53_card", "53_card", "5017_card"}, army, isOwnSide,
                            {level, level, level, level});
    for (CardSprite* card : army->cards) {
        card->reset();
        const bool hasCityBonus = CGameData::getInstance()->ISOPenCityEnemyBuff();
        if (hasCityBonus) card->initDatafromLv(hasCityBonus);
        card->standAt(Army::slots + card->arrayID);
        placeCard(card);
    }
    CardFloatingState(CGameData::getInstance()->isMyTurn);
    skills->SynSkillArray();
    IsOpenUpdateLogic(true);  // stopped when the last enemy of the first wave died
}

void PlayLayer::placeCard(CardSprite* card) {
    const Vec2 place = slotPositions[static_cast<size_t>(card->tagID)];
    const Vec2 towardsBoard{card->isOnOwnSide() ? 150.f : -150.f, 0};
    card->setPosition(place);
    card->originPosition = card->effectPosition = place;
    card->attackPosition = place + towardsBoard;
    if (card->csbNode) card->csbNode->setVisible(true);
    if (card->costFill) card->costFill->setVisible(true);
    cardLayer->addChild(card);
    if (!cardTouchListener) return;
    TouchListener* touches = cardTouchListener->clone();
    touches->isTappedAt = [card](Vec2 point) { return card->getBoundingBox().contains(point); };
    card->addListener(touches);
}
