#include <array>
#include <cmath>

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
#include "UI/NoviceGuide/NoviceGuideManager.h"
#include "engine/scene/Actions.h"

namespace {

constexpr float secondsBeforeHint = 3;

// Gems are heavy: they gather speed on their way.
ActionInterval* fall(float height, Vec2 place) {
    constexpr float speed = 1400, weight = 1.6f;  // points a second, on average
    return easeIn(moveTo(height / speed, place), weight);
}

// Colours that a script wants to come next, once each.
struct Seeds {
    int battle, state;
    std::vector<int> colours;
};

void sowScriptedColours() {
    static const std::array<Seeds, 3> scripts{{
        {4, 0, {5, 5, 2, 0, 1}},
        {4, 1, {5, 1, 0, 4, 1, 2, 3, 5, 5, 1, 2, 3, 1, 2, 5, 1, 5}},
        {6, 0, {1, 1, 2, 5}},
    }};
    auto* mask = MaskLayer::getInstance();
    for (const Seeds& script : scripts) {
        if (noviceBattle() != script.battle || mask->battleGuideState != script.state) continue;
        ++mask->battleGuideState;
        auto* source = CGameData::getInstance()->ranSeedArray;
        source->reset();
        for (int colour : script.colours) source->addseed(colour);
        return;
    }
}

// What a scripted battle does when the gem that it waits for has landed.
struct Landing {
    int guider, step, nextStep;
};

void reportLanding() {
    static constexpr std::array<Landing, 14> landings{{
        {0, 16, 101},
        {0, 19, 20},
        {0, 21, 21},
        {1, 4, 5},
        {1, 7, 8},
        {1, 9, 9},
        {1, 10, 10},
        {1, 11, 11},
        {1, 112, 112},
        {2, 7, 7},
        {2, 8, 8},
        {2, 9, 9},
        {2, 10, 10},
        {2, 21, 21},
    }};
    if (!isNoviceBattle()) return;
    auto* mask = MaskLayer::getInstance();
    const int guider = NoviceGuideManager::getInstance()->GetCurrentState();
    for (const Landing& landing : landings) {
        if (landing.guider != guider || landing.step != mask->guideStep) continue;
        mask->guideStep = landing.nextStep;
        mask->MaskCallbackTarget();
        return;
    }
}

}  // namespace

void PlayLayer::updateLogic(float seconds) {
    if (moveDueIn) *moveDueIn -= seconds;
    auto* skills = SkillManage::getInstance();
    const bool isGemWanted = skills->ISOpenTwoclick_SushiSprite();
    if (!skills->isIdle && !isGemWanted) return;
    if (isAnimating) {
        isAnimating = false;
        for (int cell = 0; cell < board::cells && !isAnimating; ++cell) {
            isAnimating = sushiMatrix[cell] && sushiMatrix[cell]->isBusy();  // a hint moves only a copy
        }
    }
    m_isTouchEnable = !isAnimating && !moveDueIn;
    if (isAnimating || isGemWanted) return;

    if (isNeedFill) {
        sowScriptedColours();
        fillVacancies();
        isNeedFill = false;
    } else if (isChainCheckOn) {
        checkAndRemoveChain();
    }
    skills->isSkillEnd = false;
    if (!SkillEffectManager::getInstance()->isMoveOver) return;
    GameStageManager(seconds);
    makePendingMove();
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

    int colour = -1;  // a cell without a wish of its own takes the last one that was granted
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
        steps.push_back(call(reportLanding));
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
        const SelectWay* way = ai->createSelectWayOnce(enemyMaster->army, ownArmy);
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
