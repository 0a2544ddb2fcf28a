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
#include "Parse/RanSeedArray.h"
#include "Tools/AudioManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"

// The tick of the battle. It clears runs and refills the board until nothing changes any more, and then lets
// the battle continue.

namespace {

constexpr float secondsBeforeHint = 3;

// Falling gems accelerate.
ActionInterval* fall(float height, Vec2 place) {
    constexpr float averageSpeed = 1400;  // points per second
    constexpr float acceleration = 1.6f;
    return easeIn(moveTo(height / averageSpeed, place), acceleration);
}

}  // namespace

void PlayLayer::updateLogic(float seconds) {
    if (moveDueIn) *moveDueIn -= seconds;
    auto* skills = SkillManage::getInstance();
    const bool isGemWanted = skills->ISOpenTwoclick_SushiSprite();
    if (!skills->isIdle && !isGemWanted) return;
    if (isAnimating) isAnimating = hasMovingGems();
    m_isTouchEnable = !isAnimating && !moveDueIn && !skills->hasPendingSteps();
    if (isAnimating || isGemWanted) return;

    settleBoard();
    if (isBoardSettled && tellLesson(LessonStep::BoardRests, this)) return;
    // The gems that the last skill has cleared are counted now, unless they wait for the other device of a
    // duel.
    const bool awaitsOtherDevice = ticksWithoutWord > 0;
    if (!awaitsOtherDevice) skills->isSkillEnd = false;
    if (!SkillEffectManager::getInstance()->isMoveOver) return;
    if (isBoardSettled) skills->runDueSteps();
    if (skills->hasPendingSteps()) return;
    const int stage = gameStage;
    GameStageManager(seconds);
    makePendingMove();
    if (gameStage != stage) goOn();
}

// One step towards a settled board: clears held gems, fills empty cells, or looks for runs.
void PlayLayer::settleBoard() {
    if (hasHeldGems()) {
        if (!awaitsSurges()) removeSushi();
    } else if (isNeedFill) {
        fillVacancies();
        isNeedFill = false;
    } else if (isChainCheckOn) {
        checkAndRemoveChain();
    }
}

bool PlayLayer::hasMovingGems() const {
    return std::any_of(sushiMatrix, sushiMatrix + board::cells, [](const SushiSprite* gem) {
        return gem && gem->isBusy();  // false during a hint, which moves only a copy of the gem
    });
}

bool PlayLayer::hasHeldGems() const {
    return std::any_of(sushiMatrix, sushiMatrix + board::cells,
                       [](const SushiSprite* gem) { return gem && gem->isHeld && !gem->isClearing; });
}

// Starts the next stage at once instead of waiting for the next tick. Not in scripted battles and duels,
// which rely on the ticks, and not while "Fight!" or a death is still being shown.
void PlayLayer::goOn() {
    if (!isTicking || startFightSpine || isNoviceBattle() || CGameData::getInstance()->isRealPvp) return;
    if (!hasFallen()) updateLogic(0);
}

std::string PlayLayer::whatHoldsItUp() const {
    auto* skills = SkillManage::getInstance();
    const bool waitsForPick = skills->ISOpenTwoclick_CardSprite() || skills->ISOpenTwoclick_SushiSprite();
    return format(
        "stage %d, isFightActive %d, isTicking %d, isAnimating %d, isNeedFill %d, isChainCheckOn %d, "
        "isBoardSettled %d, ticksWithoutWord %d, isIdle %d, waitsForPick %d, isSkillEffectOver %d, "
        "isMoveOver %d, hasPendingSteps %d, isActionOver %d, isTurnPass %d, stageEntryPending %d, moveDueIn "
        "%d, "
        "hasFallen %d, isInputLocked %d, ISLockSkill %d, m_isTouchEnable %d",
        gameStage, isFightActive, isTicking, isAnimating, isNeedFill, isChainCheckOn, isBoardSettled,
        ticksWithoutWord, skills->isIdle, waitsForPick, skills->isSkillEffectOver,
        SkillEffectManager::getInstance()->isMoveOver, skills->hasPendingSteps(), isActionOver, isTurnPass,
        stageEntryPending, moveDueIn.has_value(), hasFallen(), isInputLocked, ISLockSkill, m_isTouchEnable);
}

void PlayLayer::fillVacancies() {
    isAnimating = true;
    if (!isNoviceBattle()) m_isTouchEnable = false;
    for (int col = 0; col < board::side; ++col) {
        int holes = 0;
        for (int row = 0; row < board::side; ++row) {
            SushiSprite*& cell = sushiMatrix[board::cellAt(row, col)];
            SushiSprite* gem = cell;
            if (!gem) {
                ++holes;
                continue;
            }
            if (holes == 0) continue;
            cell = nullptr;
            sushiMatrix[board::cellAt(row - holes, col)] = gem;
            gem->setRow(row - holes);
            gem->stopAllActions();
            Vec2 place = positionOfItem(row - holes, col);
            gem->runAction(fall(gem->getPositionY() - place.y, place));
        }
        columnDropCount[static_cast<size_t>(col)] = HasNULLBallNum(col);
    }

    int colour = -1;  // -1 means random; a colour that a script has set also applies to all later cells
    for (int col = 0; col < board::side; ++col) {
        for (int row = board::side - columnDropCount[static_cast<size_t>(col)]; row < board::side; ++row) {
            for (const BallColor& wish : presetColours) {
                if (wish.column == col && wish.row == row) colour = wish.colour;
            }
            createAndDropSushi(row, col, colour);
        }
    }
    presetColours.clear();
}

void PlayLayer::createAndDropSushi(int row, int col, int colour) {
    AudioManager::getInstance()->PlaySound("battle_gem_drop.mp3", true);
    auto* gem = SushiSprite::create(row, col, colour);
    Vec2 target = positionOfItem(row, col);
    float height =
        gem->getContentSize().height * static_cast<float>(columnDropCount[static_cast<size_t>(col)]);
    gem->setPosition(target + Vec2(0, height));
    Actions steps{fall(height, target)};
    if (MaskLayer::getInstance()->dropHookArmed) {
        MaskLayer::getInstance()->dropHookArmed = false;
        steps.push_back(call([this] { tellLesson(LessonStep::Landing, this); }));
    }
    gem->runAction(sequence(steps));
    boardNode->addChild(gem);
    sushiMatrix[board::cellAt(row, col)] = gem;
}

int PlayLayer::HasNULLBallNum(int col) {
    int count = 0;
    for (int row = 0; row < board::side; ++row) count += sushiMatrix[board::cellAt(row, col)] ? 0 : 1;
    return count;
}

void PlayLayer::createTable(int* colours) {
    if (isFirstTable) {
        runAction(sequence(call([this] { isInputLocked = true; }), wait(1),
                           call([this] { isInputLocked = false; })));
    }
    if (!isNoviceBattle()) {
        isAnimating = true;
        m_isTouchEnable = false;
    }
    columnDropCount.fill(board::side);
    for (int cell = 0; cell < board::cells; ++cell) {
        createAndDropSushi(board::rowOf(cell), board::colOf(cell), colours[cell]);
    }
}

void PlayLayer::updateTableCell() {
    auto* skills = SkillManage::getInstance();
    if (skills->ISOpenTwoclick_SushiSprite()) return;
    const bool isLocked = skills->ISTableLock();
    for (int cell = 0; cell < board::cells; ++cell) {
        if (!sushiMatrix[cell]) continue;
        sushiMatrix[cell]->isLock = isLocked;
        sushiMatrix[cell]->updateIMG();
    }
}

void PlayLayer::tipLogic(float seconds) {
    auto* skills = SkillManage::getInstance();
    if (isNoviceBattle()) return;
    if (!AudioManager::getInstance()->getAudioTipsState()) return tipStopLogic();
    if (skills->ISOpenTwoclick_CardSprite() || skills->ISOpenTwoclick_SushiSprite()) return tipStopLogic();
    if (isDuel() || !CGameData::getInstance()->isMyTurn) return;

    tipTimer += seconds;
    if (tipTimer <= secondsBeforeHint) return;
    if (!tipWay || !tipWay->fromSushi || !tipWay->toSushi) {
        tipStopLogic();
        AI* ai = AI::getInstance();
        ai->createTwoConnectArray(sushiMatrix);
        const SelectWay* way = ai->createSelectWayOnce(ownArmy, enemyMaster->army);
        if (!way) return;
        tipWay = *way;
    }
    tipWay->toSushi->TipEffectcy();
    tipWay->fromSushi->TipEffectcy();
    tipTimer = 0;
}

void PlayLayer::tipStopLogic() {
    tipTimer = 0;
    for (int cell = 0; cell < board::cells; ++cell) {
        if (sushiMatrix[cell]) sushiMatrix[cell]->TipStop();
    }
    tipWay.reset();
}
