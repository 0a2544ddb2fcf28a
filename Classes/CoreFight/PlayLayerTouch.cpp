#include <array>
#include <list>
#include <utility>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/AudioManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"

// The player touches gems and cards, and drags a gem onto its neighbour. Both sides then swap gems in the
// same way (`swapSushi`). A swap that makes a match is an action. All others are undone.

namespace {

GemCell cellOf(SushiSprite* gem) {
    return {gem->getRow(), gem->getCol()};
}

void dropSpine(WeakPtr<Spine>& spine) {
    if (spine) spine->removeFromParent();
    spine = nullptr;
}

}  // namespace

void PlayLayer::setTouchListener() {
    auto* ofScreen = TouchListener::create();
    ofScreen->setBeforeChildren(true);
    ofScreen->isTappedAt = [](Vec2) { return false; };
    ofScreen->onTouchBegan = [this](Touch*, Event*) {
        earlySwap.reset();  // the player has changed their mind
        return false;
    };
    addListener(ofScreen);

    auto* ofBoard = TouchListener::create();
    ofBoard->onTouchBegan = [this](Touch* touch, Event* event) { return onTouchBegan(touch, event); };
    // The board needs taps only while a skill asks for a gem. Everything else is a drag, which can start at
    // once.
    ofBoard->isTappedAt = [](Vec2) { return SkillManage::getInstance()->ISOpenTwoclick_SushiSprite(); };
    ofBoard->onTouchMoved = [this](Touch* touch, Event* event) { onTouchMoved(touch, event); };
    ofBoard->onTouchEnded = [this](Touch* touch, Event* event) { onTouchEnded(touch, event); };
    ofBoard->onTouchCancelled = [this](Touch* touch, Event* event) { onTouchCancelled(touch, event); };
    addListener(ofBoard);

    cardTouchListener = TouchListener::create();  // `placeCard` gives each card a copy
    cardTouchListener->setSwallowTouches(true);
    cardTouchListener->onTouchBegan = [](Touch* touch, Event* event) {
        const Vec2 place = touch->getLocation();
        if (!event->getCurrentTarget()->getBoundingBox().contains(place)) return false;
        log("sprite began... x = %f, y = %f", place.x, place.y);
        return true;
    };
    cardTouchListener->onTouchEnded = [this](Touch*, Event* event) {
        auto* card = static_cast<CardSprite*>(event->getCurrentTarget());
        const bool isEnemy = enemyMaster->army && enemyMaster->army->ISAmryCard(card);
        const bool hasLeft = !isEnemy && !ownArmy->ISAmryCard(card);
        if (!card->isLock && !hasLeft) SelectTargetCard(card);
    };
}

// --- Dragging a gem

// In its first battles, the tutorial allows touches only while it waits for a certain swap.
bool PlayLayer::isTouchAllowed() const {
    return !lesson().isTaught || lessonStep().swap;
}

// True while the player's turn is announced. The scripts of tutorial battles decide themselves when the
// player can swap.
bool PlayLayer::isOwnTurnStarting() const {
    const bool isBeforeAction = gameStage == BattleStage::OwnStart || gameStage == BattleStage::OwnBegin;
    return isBeforeAction && CGameData::getInstance()->isMyTurn && !isNoviceBattle();
}

// Remembers the gem under the finger. False if the board ignores the rest of the touch.
bool PlayLayer::onTouchBegan(Touch* touch, Event*) {
    Vec2 place = touch->getLocation();
    log("x:%f;y:%f", place.x, place.y);
    const bool hasStarted = gameStage != 0;
    if (!isTouchAllowed() || !hasStarted) return false;
    tipStopLogic();
    dropSpine(touchSpine);
    pickFinger.reset();
    const bool isEnemysTurn = !CGameData::getInstance()->isMyTurn;
    if (isEnemysTurn) return true;  // keeps `pickSushi`, the enemy's gem, which this finger must not drag
    pickSushi = nullptr;
    targetSushi = nullptr;
    if (!m_isTouchEnable) return false;

    pickFinger = touch->getID();
    SushiSprite* gem = sushiOfPoint(&place);
    createSS(gem);  // remembers its place and colour
    if (!gem || gem->isLock) return true;
    pickSushi = gem;
    showGlow(gem);
    auto* skills = SkillManage::getInstance();
    if (skills->ISOpenTwoclick_SushiSprite()) {  // a skill has asked for a gem
        dropSpine(touchSpine);                   // the skill may remove the gem before the touch ends
        startCast(skills->haveCardSprite, {this, &PlayLayer::SkillAtionStateTwo});
    }
    return m_isTouchEnable;
}

void PlayLayer::showGlow(SushiSprite* gem) {
    touchSpine = CREATE_COMMON_SPINE("zhuzidoudong", effectNode);
    if (!touchSpine) return;
    touchSpine->setPosition(gem->getPosition() + boardOffset);
    touchSpine->playForever(format("animation%d", gem->getImgIndex()));
}

void PlayLayer::onTouchMoved(Touch* touch, Event*) {
    if (touch->getID() != pickFinger) return;
    dropSpine(touchSpine);
    const Node* dialogue = MaskLayer::getInstance()->storyDialogue;
    const bool isStoryOpen = isNoviceBattle() && dialogue && dialogue->isVisible();
    const bool isEarly = isOwnTurnStarting();
    if (isStoryOpen || !pickSushi || (!isEarly && !maySwap())) return;
    if (!aimAlong(touch->getPreviousLocation() - boardOffset, touch->getDelta())) return;
    if (isEarly) {
        rememberSwap();
    } else {
        swapSushi();
    }
}

// Makes the neighbour that the finger has reached the target of the swap. False if it has reached none.
bool PlayLayer::aimAlong(Vec2 from, Vec2 way) {
    if (aimAt(from + way)) return true;
    // A quick swipe can jump over the neighbour between two frames, so check the points in between.
    const int steps = static_cast<int>(way.length() / (pickSushi->getContentSize().width / 4));
    for (int step = 1; step <= steps; ++step) {
        if (aimAt(from + way * (static_cast<float>(step) / static_cast<float>(steps)))) return true;
    }
    return false;
}

// Makes the neighbour at this point the target of the swap. Beyond the edge of the board, the target is null,
// and `swapSushi` only ends the drag. False if the point is not in a neighbouring cell.
bool PlayLayer::aimAt(Vec2 point) {
    const Size size = pickSushi->getContentSize();
    const Vec2 corner = pickSushi->getPosition() - Vec2(size.width, size.height) / 2;
    constexpr std::array<GemCell, 4> ways{{{1, 0}, {-1, 0}, {0, -1}, {0, 1}}};  // up, down, left, right
    for (const GemCell& way : ways) {
        const Vec2 neighbour = corner + Vec2(size.width * static_cast<float>(way.col),
                                             size.height * static_cast<float>(way.row));
        if (!Rect(neighbour, size).contains(point)) continue;
        const int row = pickSushi->getRow() + way.row, col = pickSushi->getCol() + way.col;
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
    earlySwap.reset();
}

// --- A swipe before the action stage

// Ends the drag. The action stage makes the swap, unless another touch begins before.
void PlayLayer::rememberSwap() {
    if (targetSushi) {
        earlySwap = {pickSushi, targetSushi, pickSushi->getCellIndex(), targetSushi->getCellIndex()};
    }
    pickSushi = nullptr;
}

// Called in every tick of the action stage while the player can act.
void PlayLayer::makeEarlySwap() {
    if (!earlySwap || !maySwap()) return;
    const EarlySwap swap = *std::exchange(earlySwap, std::nullopt);
    const bool areInPlace =
        sushiMatrix[swap.pickedCell] == swap.picked && sushiMatrix[swap.targetCell] == swap.target;
    if (!areInPlace || isRoomTalking()) return;
    pickSushi = swap.picked;
    targetSushi = swap.target;
    swapSushi();
}

// --- The swap

// Swaps `pickSushi` and `targetSushi`. A remote move comes from the opponent's device in a duel.
void PlayLayer::swapSushi(bool isRemoteMove) {
    // A tick resets both when no gem is moving, even if this function swaps nothing.
    isAnimating = true;
    m_isTouchEnable = false;
    SushiSprite *picked = pickSushi, *target = targetSushi;
    if (!picked || !target) return;
    const bool isOwn = CGameData::getInstance()->isMyTurn;
    // A puzzle is a tutorial battle that can only be won with certain moves.
    const bool isMistake = isOwn && puzzleSeesSwap(cellOf(picked), cellOf(target));
    if (isMistake) {  // the tutorial comments on it, but the gems still move
        runAction(sequence(wait(0.1f), call({this, &PlayLayer::waitActionCallback})));
    }
    const auto& onlySwap = lessonStep().swap;
    if (onlySwap && !onlySwap->joins(cellOf(picked), cellOf(target))) {
        m_isTouchEnable = true;  // the player can try again at once
        return;
    }
    if (!isOwn) markEnemySwap(picked, target);

    exchange(picked, target);
    const bool isAction = makesMatch(picked) || makesMatch(target);
    if (!isAction) exchange(picked, target);
    showSwap(picked, target, isAction);
    if (isAction) {
        acceptSwap(isRemoteMove);
    } else {
        isInputLocked = false;  // the player can try another swap
    }
}

void PlayLayer::exchange(SushiSprite* a, SushiSprite* b) {
    const int cell = a->getCellIndex();
    std::swap(sushiMatrix[cell], sushiMatrix[b->getCellIndex()]);
    a->SetSushiSpriteCell(b->getCellIndex());
    b->SetSushiSpriteCell(cell);
}

bool PlayLayer::makesMatch(SushiSprite* gem) {
    std::list<SushiSprite*> row, column;
    // Despite their names, `getColChain` follows the row, and `getRowChain` the column.
    getColChain(gem, row);
    getRowChain(gem, column);
    return row.size() >= 3 || column.size() >= 3;
}

// Moves both gems to each other's place. They come back if the swap is no action.
void PlayLayer::showSwap(SushiSprite* picked, SushiSprite* target, bool isAction) {
    const bool isOwn = CGameData::getInstance()->isMyTurn;
    const float seconds = isOwn ? 0.13f : 0.18f;
    const Vec2 pickedPlace = picked->getPosition(), targetPlace = target->getPosition();
    auto* sound = call([] { AudioManager::getInstance()->PlaySound("battle_card_float.mp3"); });
    if (isAction) {
        const float delay = isOwn ? 0 : 0.3f;  // the player first sees the rings around the gems
        picked->runAction(sequence(wait(delay), sound, moveTo(seconds, targetPlace)));
        target->runAction(sequence(wait(delay), moveTo(seconds, pickedPlace)));
    } else {
        picked->runAction(sequence(sound, moveTo(seconds, targetPlace), moveTo(seconds, pickedPlace)));
        target->runAction(sequence(moveTo(seconds, pickedPlace), moveTo(seconds, targetPlace)));
    }
}

// Uses up the action. The locks last until the action has had its effect.
void PlayLayer::acceptSwap(bool isRemoteMove) {
    const auto* game = CGameData::getInstance();
    MaskLayer::getInstance()->DetachMoveHand();  // the tutorial's hand has shown this swap
    if (game->isMyTurn) tellLesson(LessonStep::Swap, this);
    ISLockSkill = true;
    isInputLocked = true;
    if (isRemoteMove) return;  // `MoveCell` has already used up the action
    if (game->isRealPvp) {
        // The other device needs the surges of this match first. They are sent when the gems are cleared.
        constexpr float secondsUntilSurges = 0.5f;
        const int cell = pickSushi->getCellIndex(), tocell = targetSushi->getCellIndex();
        callAfter(secondsUntilSurges,
                  [cell, tocell] { HelperPVP::getInstance()->fight_command_moveCell(cell, tocell); });
    }
    changeRightStart();
}

// Shows rings around the two gems that the enemy swaps, first around the one that moves.
void PlayLayer::markEnemySwap(SushiSprite* picked, SushiSprite* target) {
    auto ring = [this](SushiSprite* gem) {
        Spine* spine = CREATE_COMMON_SPINE("interface_Circle", this);
        if (!spine) return spine;
        spine->setLocalZOrder(wordsZ);
        spine->setPosition(positionOfItem(gem->getRow(), gem->getCol()) + boardOffset);
        return spine;
    };
    dropSpine(swapCircleTarget);
    dropSpine(swapCircleSource);
    swapCircleTarget = ring(target);
    swapCircleSource = ring(picked);
    if (swapCircleTarget) swapCircleTarget->setVisible(false);
    if (swapCircleSource) swapCircleSource->playOnce("animation");
    runAction(sequence(wait(0.15f), call([this] {
                           if (!swapCircleTarget) return;
                           swapCircleTarget->setVisible(true);
                           swapCircleTarget->playOnce("animation");
                       }),
                       wait(0.7f), call([this] {
                           dropSpine(swapCircleTarget);
                           dropSpine(swapCircleSource);
                       })));
}

// Lets the tutorial comment on a wrong swap.
void PlayLayer::waitActionCallback(Ref*) {
    MaskLayer::getInstance()->DetachMoveHand();
    MaskLayer::getInstance()->MaskCallbackTarget();
}

// In a duel, called ten times per second, because the opponent's commands must not meet moving gems. Only a
// tick unlocks the board again.
void PlayLayer::updateCanTouch(float) {
    if (hasMovingGems()) m_isTouchEnable = false;
}
