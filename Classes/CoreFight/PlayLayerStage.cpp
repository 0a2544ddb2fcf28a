#include <utility>

#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/HelperPVP.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"

// A round has eight stages, four for each side (`BattleStage`):
//
// 1. Start: the turn is announced.
// 2. Begin: statuses take effect, and a board without a move is shuffled.
// 3. Action: the side swaps gems or casts a skill. After an extra turn, it acts again.
// 4. End: the turn passes to the other side.
//
// The function of the current stage runs after every tick on a settled board, until it has started the next
// stage. So everything in these functions can happen several times, except what `isFirstStep` protects. A
// function that always starts the next stage runs only once.
//
// In a duel against another player (`isRealPvp`), the opponent's device plays the enemy's turn and reports
// its stages. The functions of `HelperPVP` do nothing in other battles.

namespace {

constexpr float secondsUntilReport = 0.5f;      // of an extra turn, to the other device of a duel
constexpr float secondsBeforeExtraMove = 0.5f;  // of the computer

void goToStage(int stage) {
    post("cmd_changegamestage", numberAsObject(stage));
}

void goToStageOnBothDevices(BattleStage::Value stage) {
    goToStage(stage);
    HelperPVP::getInstance()->fight_changeStage(stage);
}

// Duels have a clock for each action. Other battles ignore these messages.
void restartClock() {
    post("cmd_pvp_resettime");
}
void showOwnClock() {
    post("cmd_pvp_resetmytime");
}
void showEnemyClock() {
    post("cmd_pvp_resetenemytime");
}
void restartOwnClock() {
    restartClock();
    showOwnClock();
}

}  // namespace

void PlayLayer::GameStageManager(float seconds) {
    if (!isBoardSettled) return;
    const bool isFirstStep = std::exchange(stageEntryPending, false);
    switch (gameStage) {
        case BattleStage::OwnStart: return stepOwnStart(isFirstStep);
        case BattleStage::OwnBegin: return stepOwnBegin();
        case BattleStage::OwnAction: return stepOwnAction(seconds);
        case BattleStage::OwnEnd: return stepOwnEnd();
        case BattleStage::EnemyStart: return stepEnemyStart(isFirstStep);
        case BattleStage::EnemyBegin: return stepEnemyBegin(isFirstStep);
        case BattleStage::EnemyAction: return stepEnemyAction();
        case BattleStage::EnemyEnd: return stepEnemyEnd();
        default: return;  // the battle has not started
    }
}

void PlayLayer::enterStage(int stage) {
    if (stage != gameStage) stageEntryPending = true;
    gameStage = stage;
}

// Starts a stage, unless it has already started: in a duel, the other device reports every stage, too.
void PlayLayer::changeGameStage(Ref* stage) {
    const int next = objectAsNumber(stage);
    if (next == gameStage) return;
    enterStage(next);
    if (next == BattleStage::OwnStart || next == BattleStage::EnemyStart) colourSurgeFired.fill(false);
    createTriggerStage();
    // Clear the last gems of the old stage now, so that the other device gets their surges before the new
    // one.
    if (hasHeldGems()) clearMarkedGems();
}

// --- The player's turn

void PlayLayer::stepOwnStart(bool isFirstStep) {
    constexpr float announcementSeconds = 1.2f;
    if (isFirstStep) {
        MyTurnAtcion();
        callAfter(announcementSeconds, [this] {
            goToStageOnBothDevices(BattleStage::OwnBegin);
            goOn();  // runs the next tick at once
        });
    }
    if (CGameData::getInstance()->isPvpAiFight) restartOwnClock();  // until the announcement is over
}

void PlayLayer::stepOwnBegin() {
    turnOver();              // statuses take effect or end
    checkTableISOverLink();  // shuffles a board without a move
    HelperPVP::getInstance()->fight_command_moveActionOver(ownArmy, enemyMaster->army, freshTableMap);
    goToStageOnBothDevices(BattleStage::OwnAction);
    GuankaManager::getInstance()->SpecialEvent_StartTurn();
    showOwnClock();
}

void PlayLayer::stepOwnAction(float seconds) {
    if (!SkillManage::getInstance()->isSkillEffectOver) return;
    tipLogic(seconds);
    if (isTurnSpent()) return actionPVPCheck();
    if (isActionOver) return grantOwnTurn();  // the action has earned an extra turn
    // The player can act. But a skill that keeps the turn may have left a board without a move.
    if (!CGameData::getInstance()->isRealPvp && !isNoviceBattle()) checkTableISOverLink();
    makeEarlySwap();
}

void PlayLayer::grantOwnTurn() {
    checkTableISOverLink();
    if (CGameData::getInstance()->isRealPvp) {
        HelperPVP::getInstance()->reportSoon(ownArmy, enemyMaster->army, freshTableMap);
        callAfter(secondsUntilReport, restartOwnClock);
    } else {
        restartOwnClock();
    }
    displayEeaihuihe();  // announces the extra turn and resets `isActionOver`
}

// Ends the action stage of either side, in all kinds of battles.
void PlayLayer::actionPVPCheck() {
    log("actionPVPCheck");
    HelperPVP::getInstance()->m_isFirstAction = false;
    goToStage(gameStage == BattleStage::OwnAction ? BattleStage::OwnEnd : BattleStage::EnemyEnd);
}

void PlayLayer::stepOwnEnd() {
    ISLockSkill = false;
    // If the last enemies are dying, stop the ticks. The battle ends after their deaths have been shown.
    if (isDefeated(enemyMaster->army)) return IsOpenUpdateLogic(false);
    CGameData::getInstance()->isMyTurn = false;
    endTurn();
    // While a skill is still being shown, every tick repeats this stage, which only resets values.
    if (SkillManage::getInstance()->isSkillEffectOver) goToStage(BattleStage::EnemyStart);
}

// --- The enemy's turn

void PlayLayer::stepEnemyStart(bool isFirstStep) {
    const auto* game = CGameData::getInstance();
    if (isFirstStep) EnemyTurnAtcion();
    if (game->isRealPvp) return;  // the opponent's device starts the next stage
    if (isFirstStep) {
        checkTableISOverLink();
        runAction(call([this] {  // after this tick
            goToStage(BattleStage::EnemyBegin);
            goOn();  // runs the next tick at once
        }));
    }
    restartClock();
    showEnemyClock();
}

void PlayLayer::stepEnemyBegin(bool isFirstStep) {
    const auto* game = CGameData::getInstance();
    if (game->isRealPvp) return showEnemyClock();  // the opponent's device starts the next stage
    if (!isFirstStep) return;
    // A computer that takes the place of a player also takes its time.
    const int thinkingSeconds = game->isPvpAiFight ? GameMath::getInstance()->getRand(2, 10) : 0;
    callAfter(static_cast<float>(thinkingSeconds), [this] {
        turnOver();
        goToStage(BattleStage::EnemyAction);
        AILogic();
        showEnemyClock();
    });
}

void PlayLayer::stepEnemyAction() {
    if (!SkillManage::getInstance()->isSkillEffectOver) return;
    if (isTurnSpent()) return actionPVPCheck();
    if (isActionOver) grantEnemyTurn();  // the action has earned an extra turn
}

void PlayLayer::grantEnemyTurn() {
    displayEeaihuihe();  // announces the extra turn and resets `isActionOver`
    if (CGameData::getInstance()->isRealPvp) {
        SynPVPData();  // compares the cards with the opponent's report
        HelperPVP::getInstance()->fight_synControlRight();
        callAfter(secondsUntilReport, showEnemyClock);
        return;
    }
    const bool isShuffled = checkTableISOverLink();  // the end of the shuffle starts the enemy's next move
    if (!isShuffled) callAfter(secondsBeforeExtraMove, [this] { AILogic(); });
}

void PlayLayer::stepEnemyEnd() {
    ISLockSkill = false;
    CGameData::getInstance()->isMyTurn = true;
    if (CGameData::getInstance()->isRealPvp) SynPVPData();
    endTurn();
    if (!SkillManage::getInstance()->isSkillEffectOver) return;  // the next tick repeats this stage
    HelperPVP::getInstance()->fight_command_setturnstage();
    goToStageOnBothDevices(BattleStage::OwnStart);
}
