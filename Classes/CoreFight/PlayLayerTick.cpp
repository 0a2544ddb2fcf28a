#include <algorithm>

#include "CoreFight/AI.h"
#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/AudioManager.h"
#include "engine/base/Format.h"

// The tick drives the battle: it clears matches and refills the board until nothing changes any more. Then it
// runs the current stage of the round. If something is still moving or being shown, the tick only waits.

void PlayLayer::IsOpenUpdateLogic(bool open) {
    constexpr float secondsBetweenTicks = 0.2f;
    isTicking = open;
    if (open) {
        schedule(&PlayLayer::updateLogic, secondsBetweenTicks);
    } else {
        unschedule(&PlayLayer::updateLogic);
    }
}

// One tick.
void PlayLayer::updateLogic(float seconds) {
    if (moveDueIn) *moveDueIn -= seconds;
    auto* skills = SkillManage::getInstance();
    const bool waitsForGem = skills->ISOpenTwoclick_SushiSprite();  // a skill has asked the player for a gem
    const bool isSkillRunning = !skills->isIdle && !waitsForGem;
    if (isSkillRunning) return;

    if (isAnimating) isAnimating = hasMovingGems();
    m_isTouchEnable = !isAnimating && !moveDueIn && !skills->hasPendingSteps();
    if (isAnimating || waitsForGem) return;

    settleBoard();
    const bool hasLessonContinued = isBoardSettled && tellLesson(LessonStep::BoardRests, this);
    if (!hasLessonContinued) continueRound(seconds);
}

// One step towards a settled board: clears held gems, fills empty cells, or looks for matches. The last step
// finds nothing to do and sets `isBoardSettled`.
void PlayLayer::settleBoard() {
    if (hasHeldGems()) {
        clearMarkedGems();
    } else if (isNeedFill) {
        fillVacancies();
        isNeedFill = false;
    } else if (isChainCheckOn) {
        checkAndRemoveChain();
    }
}

void PlayLayer::continueRound(float seconds) {
    auto* skills = SkillManage::getInstance();
    // Gems that are cleared from now on do not count as cleared by the last skill. The flag stays set while
    // gems of that skill are still waiting for a report from the opponent's device.
    if (ticksAwaitingSurges == 0) skills->isSkillEnd = false;
    if (!SkillEffectManager::getInstance()->isMoveOver) return;  // a card is attacking
    if (isBoardSettled) skills->runDueSteps();                   // runs parts of skills that come later
    if (skills->hasPendingSteps()) return;

    const int stage = gameStage;
    GameStageManager(seconds);  // does nothing until the board has settled
    makePendingMove();          // the computer's swap or skill, after a short wait that players can follow
    if (gameStage != stage) goOn();
}

// Starts the next tick at once if nothing is being shown that players must see first: "Fight!" or a death.
// Tutorial battles and duels rely on regular ticks.
void PlayLayer::goOn() {
    if (isNoviceBattle() || CGameData::getInstance()->isRealPvp) return;
    if (isTicking && !startFightSpine && !hasDyingCard()) updateLogic(0);
}

// Called in every frame.
void PlayLayer::update(float) {
    const bool haveGemsStopped = isAnimating && !hasMovingGems();
    if (haveGemsStopped) goOn();
    showPick();
    followCard();
    updateCastButton();
}

bool PlayLayer::hasMovingGems() const {
    return std::any_of(sushiMatrix, sushiMatrix + board::cells, [](const SushiSprite* gem) {
        return gem && gem->isBusy();  // false during a hint, which moves only a copy of the gem
    });
}

// Held gems will be cleared, but in a duel, the two devices have to do that together.
bool PlayLayer::hasHeldGems() const {
    return std::any_of(sushiMatrix, sushiMatrix + board::cells,
                       [](const SushiSprite* gem) { return gem && gem->isHeld && !gem->isClearing; });
}

// For reports about a battle that has stopped. `Classes/CoreFight/README.md` explains the flags.
std::string PlayLayer::whatHoldsItUp() const {
    auto* skills = SkillManage::getInstance();
    const bool waitsForPick = skills->ISOpenTwoclick_CardSprite() || skills->ISOpenTwoclick_SushiSprite();
    return format(
        "stage %d, isFightActive %d, isTicking %d, isAnimating %d, isNeedFill %d, isChainCheckOn %d, "
        "isBoardSettled %d, ticksAwaitingSurges %d, isIdle %d, waitsForPick %d, isSkillEffectOver %d, "
        "isMoveOver %d, hasPendingSteps %d, isActionOver %d, isTurnPass %d, stageEntryPending %d, "
        "moveDueIn %d, hasDyingCard %d, isInputLocked %d, ISLockSkill %d, m_isTouchEnable %d",
        gameStage, isFightActive, isTicking, isAnimating, isNeedFill, isChainCheckOn, isBoardSettled,
        ticksAwaitingSurges, skills->isIdle, waitsForPick, skills->isSkillEffectOver,
        SkillEffectManager::getInstance()->isMoveOver, skills->hasPendingSteps(), isActionOver, isTurnPass,
        stageEntryPending, moveDueIn.has_value(), hasDyingCard(), isInputLocked, ISLockSkill,
        m_isTouchEnable);
}

// --- Hints

// After three seconds without a touch, shows the player a possible swap. Called with every tick of the
// player's action.
void PlayLayer::tipLogic(float seconds) {
    constexpr float secondsBeforeHint = 3;
    auto* skills = SkillManage::getInstance();
    if (isNoviceBattle()) return;
    const bool areHintsOn = AudioManager::getInstance()->getAudioTipsState();  // it stores all settings
    const bool isPicking = skills->ISOpenTwoclick_CardSprite() || skills->ISOpenTwoclick_SushiSprite();
    if (!areHintsOn || isPicking) return tipStopLogic();
    if (isDuel() || !CGameData::getInstance()->isMyTurn) return;

    tipTimer += seconds;
    if (tipTimer <= secondsBeforeHint) return;
    const bool isHintValid = tipWay && tipWay->fromSushi && tipWay->toSushi;
    if (!isHintValid) chooseHint();
    if (!tipWay) return;
    tipWay->toSushi->TipEffectcy();
    tipWay->fromSushi->TipEffectcy();
    tipTimer = 0;
}

// Chooses the swap that the computer would make for the player.
void PlayLayer::chooseHint() {
    tipStopLogic();
    AI* ai = AI::getInstance();
    ai->createTwoConnectArray(sushiMatrix);
    if (const SelectWay* way = ai->createSelectWayOnce(ownArmy, enemyMaster->army)) tipWay = *way;
}

void PlayLayer::tipStopLogic() {
    tipTimer = 0;
    for (int cell = 0; cell < board::cells; ++cell) {
        if (sushiMatrix[cell]) sushiMatrix[cell]->TipStop();
    }
    tipWay.reset();
}
