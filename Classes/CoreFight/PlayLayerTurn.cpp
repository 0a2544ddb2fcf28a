#include <algorithm>

#include "CoreFight/AI.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/AudioManager.h"
#include "engine/base/Log.h"
#include "engine/ui/Text.h"

// A side's turn: how it starts, when the side can act, and how it earns an extra turn.
//
// A turn consists of one action: a swap of two gems or a cast. The action sets `isActionOver` and
// `isTurnPass`. If it earns an extra turn, `isTurnPass` is reset, and the stage of the action continues.
// `PlayLayerStage.cpp` calls these functions at the right stage.

namespace {

// False only in the first lesson, where the player acts again and again.
bool doesEnemyAct() {
    return AI::getInstance()->aiType != AiType::Patient;
}

}  // namespace

// --- The start of a turn

void PlayLayer::MyTurnAtcion() {
    const bool isNew = announcedSide != Side::Own;
    if (!isNew && !isNoviceBattle()) return;  // the scripts of tutorial battles expect every call
    isInputLocked = false;
    CardFloatingState(true);
    if (isNew) announceTurn(Side::Own);
    GuankaManager::getInstance()->Pass_TurnCheck(enemyMaster);
    tellLesson(LessonStep::OwnTurn, this);
}

void PlayLayer::EnemyTurnAtcion() {
    if (announcedSide == Side::Enemy) return;
    isInputLocked = true;
    announceTurn(Side::Enemy);
    GuankaManager::getInstance()->Pass_TurnCheck(enemyMaster);
    if (doesEnemyAct()) CardFloatingState(false);
    tellLesson(LessonStep::EnemyTurn, this);
}

void PlayLayer::announceTurn(Side side) {
    announcedSide = side;
    countRound();
    showTurnBanner(side == Side::Own);
    AudioManager::getInstance()->PlaySound("battle_round_convert.mp3");
}

// The cards of the side whose turn it is float.
void PlayLayer::CardFloatingState(bool ownSide) {
    const bool isExplained = lesson().isTaught;  // the lesson points at cards, so they do not move
    if (isExplained) return;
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

// Counts the turns of both sides. Some duels have a limit.
void PlayLayer::countRound() {
    auto* game = CGameData::getInstance();
    ++game->roundCount;
    if (roundLabel) roundLabel->setString(std::to_string(game->roundCount));
    const bool isLimited =
        game->fightType == FightType::Ladder ||
        (game->fightType == FightType::Arena && game->arenaSubMode == ArenaOpponent::Player);
    if (isLimited && game->roundCount > game->pvpMaxRound) endAfterLastRound();
}

// Starts the current turn if it has not started yet. Called after a death has been shown, because the turn
// may have passed in the meantime.
void PlayLayer::DisplayTurn(Ref*) {
    const bool isOwn = CGameData::getInstance()->isMyTurn;
    const bool hasStarted = announcedSide == (isOwn ? Side::Own : Side::Enemy);
    const bool isShuffleDue = CommandData::getInstance()->IsFreshTable;
    if (hasStarted || isShuffleDue || (!isFightActive && !isNoviceBattle())) return;
    if (isOwn) return MyTurnAtcion();
    if (!isNoviceBattle()) return EnemyTurnAtcion();
    // The scripts of tutorial battles expect that this turn has no banner and does not count.
    announcedSide = Side::Enemy;
    isInputLocked = true;
    if (doesEnemyAct()) CardFloatingState(false);
}

// --- The permission to act

// True from the death of a card until it has been shown.
bool PlayLayer::hasDyingCard() const {
    return std::ranges::any_of(armiesInOrder(), [](const Army* army) {
        return army && !std::ranges::all_of(army->cards, &CardSprite::isLive);
    });
}

// The conditions for a move of either side. `maySwap` and `mayCast` add those for the player.
bool PlayLayer::mayAct() const {
    const auto* skills = SkillManage::getInstance();
    const bool areSkillsOver = skills->isIdle && skills->isSkillEffectOver && !skills->hasPendingSteps();
    if (!isFightActive || isActionOver || !areSkillsOver) return false;
    // By the time this move arrives on the other device, dying cards will have left the battle there, and
    // another card would attack.
    if (CGameData::getInstance()->isRealPvp && hasDyingCard()) return false;
    return isBoardSettled && !hasMatch();  // an event skill may have recoloured gems since the last tick
}

bool PlayLayer::maySwap() const {
    if (!CGameData::getInstance()->isMyTurn || !m_isTouchEnable || isInputLocked) return false;
    // The scripts of tutorial battles decide themselves when the player can swap.
    return isNoviceBattle() || (gameStage == BattleStage::OwnAction && mayAct());
}

bool PlayLayer::mayCast(CardSprite* card) const {
    if (!ownArmy || !ownArmy->ISAmryCard(card) || !SkillManage::getInstance()->isReady(card)) return false;
    if (isNoviceBattle()) return CGameData::getInstance()->isMyTurn;
    return maySwap() && !ISLockSkill;  // whatever stops swaps also stops casts
}

// --- The action

// The side has acted: it has swapped gems, or its skill has ended ("cmd_changeright"). The next step of the
// action stage then ends the turn or grants an extra turn.
void PlayLayer::changeRightStart(Ref*) {
    isActionOver = true;
    isTurnPass = doesEnemyAct();
}

// Called for a match of more than three gems, while the action is still having its effect.
void PlayLayer::earnExtraTurn() {
    isTurnPass = false;
    ISLockSkill = false;
}

// True after the last action of a turn. The first action of a duel never earns an extra turn.
bool PlayLayer::isTurnSpent() const {
    return isActionOver && (isTurnPass || HelperPVP::getInstance()->m_isFirstAction);
}

// Starts the extra turn if the action has earned one. The action stages ask `isTurnSpent` first, so this is
// never called after the first action of a duel.
void PlayLayer::displayEeaihuihe() {
    if (!isActionOver || isTurnPass) return;
    colourSurgeFired.fill(false);
    isInputLocked = false;
    if (AI::getInstance()->aiType != AiType::Patient) displayEeaihuiheEffect();
    rechangeRight();
}

// Announces the extra turn where gems were cleared, or near the middle of the board if a skill has earned it
// without them. `SkillManage` also calls this, with "cmd_displayExtrahuihe", after a skill that keeps the
// turn.
void PlayLayer::displayEeaihuiheEffect(Ref*) {
    constexpr Vec2 nearMiddle{367, 375};  // from the corner of the board, like the positions of gems
    if (HelperPVP::getInstance()->m_isFirstAction) return;
    announce("pic_ewaihuihe.png", "battle_extra_turn.mp3", effectAnchorPos.value_or(nearMiddle));
    effectAnchorPos.reset();
}

// Allows the next action.
void PlayLayer::rechangeRight() {
    isActionOver = false;
    isTurnPass = false;
    moveDueIn.reset();
    updateALLUI();
}

// Prepares the next turn. This does not change whose turn it is (`isMyTurn`).
void PlayLayer::endTurn() {
    comboCount = 0;
    earlySwap.reset();
    rechangeRight();
}
