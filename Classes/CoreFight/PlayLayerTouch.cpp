
#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "Tools/AudioManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"

// Touches on the board: the player drags a gem onto its neighbour.

namespace {

constexpr Vec2 middle{0.5f, 0.5f};
constexpr float ownSwapSeconds = 0.13f, enemySwapSeconds = 0.18f, enemyDelaySeconds = 0.3f;

GemCell cellOf(SushiSprite* gem) {
    return {gem->getRow(), gem->getCol()};
}

void dropSpine(WeakPtr<Spine>& spine) {
    if (spine) spine->removeFromParent();
    spine = nullptr;
}

}  // namespace

bool PlayLayer::isTouchAllowed() const {
    return !lesson().isTaught || lessonStep().swap;
}

bool PlayLayer::onTouchBegan(Touch* touch, Event*) {
    Vec2 place = touch->getLocation();
    log("x:%f;y:%f", place.x, place.y);
    if (!isTouchAllowed() || gameStage == 0) return false;
    tipStopLogic();
    dropSpine(touchSpine);
    if (!CGameData::getInstance()->isMyTurn) return true;
    pickSushi = nullptr;
    targetSushi = nullptr;
    if (!m_isTouchEnable) return false;

    pickFinger = touch->getID();
    pickSushi = sushiOfPoint(&place);
    createSS(pickSushi);
    if (!pickSushi) return true;
    if (pickSushi->isLock) {
        pickSushi = nullptr;
        return true;
    }
    touchSpine = CREATE_COMMON_SPINE("zhuzidoudong", effectNode, false, middle);
    if (touchSpine) {
        touchSpine->setPosition(pickSushi->getPosition() + boardOffset);
        touchSpine->setAnimation(0, format("animation%d", pickSushi->getImgIndex()), true);
    }
    auto* skills = SkillManage::getInstance();
    if (skills->ISOpenTwoclick_SushiSprite()) {
        CardEffectcyManger::getInstance()->CreateSpecialEfficiency(
            EffectKind::SkillAppearance, skills->haveCardSprite, {this, &PlayLayer::SkillAtionStateTwo},
            nullptr);
        dropSpine(touchSpine);  // the skill may remove the gem before the touch ends
    }
    return m_isTouchEnable;
}

void PlayLayer::onTouchMoved(Touch* touch, Event*) {
    if (touch->getID() != pickFinger) return;
    dropSpine(touchSpine);
    Node* story = MaskLayer::getInstance()->storyDialogue;
    if (isNoviceBattle() && story && story->isVisible()) return;
    if (!pickSushi || !maySwap()) return;

    const Vec2 from = touch->getPreviousLocation() - boardOffset, way = touch->getDelta();
    if (reaches(from + way)) return swapSushi(false);
    // A quick swipe can jump over the neighbour between two frames, so check the points in between.
    const int steps = static_cast<int>(way.length() / (pickSushi->getContentSize().width / 4));
    for (int step = 1; step <= steps; ++step) {
        if (reaches(from + way * (static_cast<float>(step) / static_cast<float>(steps))))
            return swapSushi(false);
    }
}

// True if the point is over a neighbouring cell. The gem there becomes `targetSushi`, which is null outside
// the board.
bool PlayLayer::reaches(Vec2 point) {
    const Size size = pickSushi->getContentSize();
    const Vec2 corner = pickSushi->getPosition() - Vec2(size.width, size.height) / 2;
    struct Way {
        int row, col;
    };
    for (Way way : {Way{1, 0}, Way{-1, 0}, Way{0, -1}, Way{0, 1}}) {
        Vec2 neighbour = corner + Vec2(size.width * static_cast<float>(way.col),
                                       size.height * static_cast<float>(way.row));
        if (!Rect(neighbour, size).contains(point)) continue;
        int row = pickSushi->getRow() + way.row, col = pickSushi->getCol() + way.col;
        targetSushi = board::isInside(row, col) ? sushiMatrix[board::cellAt(row, col)] : nullptr;
        return true;
    }
    return false;
}

void PlayLayer::onTouchEnded(Touch* touch, Event*) {
    if (touch->getID() == pickFinger) dropSpine(touchSpine);
}

void PlayLayer::onTouchCancelled(Touch* touch, Event*) {
    if (touch->getID() != pickFinger) return;
    dropSpine(touchSpine);
    pickSushi = nullptr;
}

void PlayLayer::swapSushi(bool isRemoteMove) {
    isAnimating = true;
    m_isTouchEnable = false;
    SushiSprite *picked = pickSushi, *target = targetSushi;
    if (!picked || !target) return;
    const bool isOwn = CGameData::getInstance()->isMyTurn;
    if (isOwn && riddleSeesSwap(cellOf(picked), cellOf(target))) {
        runAction(sequence(wait(0.1f), call({this, &PlayLayer::waitActionCallback})));
    }
    const auto& onlySwap = lessonStep().swap;
    if (onlySwap && !onlySwap->joins(cellOf(picked), cellOf(target))) {
        m_isTouchEnable = true;
        return;
    }
    if (!isOwn) markEnemySwap(picked, target);

    const Vec2 pickedPlace = picked->getPosition(), targetPlace = target->getPosition();
    const float seconds = isOwn ? ownSwapSeconds : enemySwapSeconds, delay = isOwn ? 0 : enemyDelaySeconds;
    auto* passing = call([] { AudioManager::getInstance()->PlaySound("battle_card_float.mp3", false); });
    exchange(picked, target);
    if (makesRun(picked) || makesRun(target)) {
        MaskLayer::getInstance()->DetachMoveHand();  // the tutorial's hand has shown this swap
        picked->runAction(sequence(wait(delay), passing, moveTo(seconds, targetPlace)));
        target->runAction(sequence(wait(delay), moveTo(seconds, pickedPlace)));
        return acceptSwap(isRemoteMove);
    }
    exchange(picked, target);
    picked->runAction(sequence(passing, moveTo(seconds, targetPlace), moveTo(seconds, pickedPlace)));
    target->runAction(sequence(moveTo(seconds, pickedPlace), moveTo(seconds, targetPlace)));
    isInputLocked = false;
}

void PlayLayer::exchange(SushiSprite* a, SushiSprite* b) {
    const int cell = a->getCellIndex();
    std::swap(sushiMatrix[cell], sushiMatrix[b->getCellIndex()]);
    a->SetSushiSpriteCell(b->getCellIndex());
    b->SetSushiSpriteCell(cell);
}

// Locks the board until the swap has had its effect, and reports the swap to the tutorial and the opponent's
// device.
void PlayLayer::acceptSwap(bool isRemoteMove) {
    const auto* game = CGameData::getInstance();
    if (game->isMyTurn) tellLesson(LessonStep::Swap, this);
    ISLockSkill = true;
    isInputLocked = true;
    if (isRemoteMove) return;
    if (game->isRealPvp) {
        const int cell = pickSushi->getCellIndex(), tocell = targetSushi->getCellIndex();
        runAction(sequence(wait(0.5f), call([cell, tocell] {
                               HelperPVP::getInstance()->fight_command_moveCell(cell, tocell);
                           })));
    }
    changeRightStart(nullptr);
}

bool PlayLayer::makesRun(SushiSprite* gem) {
    std::list<SushiSprite*> row, column;
    getColChain(gem, row);
    getRowChain(gem, column);
    return row.size() >= 3 || column.size() >= 3;
}

// Shows rings around the two gems that the enemy swaps.
void PlayLayer::markEnemySwap(SushiSprite* picked, SushiSprite* target) {
    auto ring = [this](SushiSprite* gem) {
        Spine* spine = CREATE_COMMON_SPINE("interface_Circle", this, false, middle);
        if (!spine) return spine;
        spine->setLocalZOrder(8);
        spine->setPosition(positionOfItem(gem->getRow(), gem->getCol()) + boardOffset);
        return spine;
    };
    dropSpine(swapCircleTarget);
    dropSpine(swapCircleSource);
    swapCircleTarget = ring(target);
    swapCircleSource = ring(picked);
    if (swapCircleTarget) swapCircleTarget->setVisible(false);
    if (swapCircleSource) swapCircleSource->setAnimation(0, "animation", false);
    runAction(sequence(wait(0.15f), call([this] {
                           if (!swapCircleTarget) return;
                           swapCircleTarget->setVisible(true);
                           swapCircleTarget->setAnimation(0, "animation", false);
                       }),
                       wait(0.7f), call([this] {
                           dropSpine(swapCircleTarget);
                           dropSpine(swapCircleSource);
                       })));
}

void PlayLayer::waitActionCallback(Ref*) {
    MaskLayer::getInstance()->DetachMoveHand();
    MaskLayer::getInstance()->MaskCallbackTarget();
}

void PlayLayer::updateCanTouch(float) {
    for (int cell = 0; cell < board::cells; ++cell) {
        if (sushiMatrix[cell] && sushiMatrix[cell]->isBusy()) m_isTouchEnable = false;
    }
}
