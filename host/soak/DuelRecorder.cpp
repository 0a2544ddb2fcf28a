// Prints the moves and cards of a duel, so that the records of both players can be compared.
#include "host/soak/DuelRecorder.h"

#include <cstdio>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/PlayLayer.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"

namespace {

// Lists the living cards with attack, armour, hit points, magic, energy and statuses.
std::string describeCards(const Army* army) {
    std::string text;
    if (!army) return text;
    for (CardSprite* card : army->cards) {
        if (card->getCurrentHp(true) <= 0) continue;
        text +=
            format(" %s %d/%d/%d/%d/%d", card->id, card->getCurrentAttack(true), card->getCurrentArror(true),
                   card->getCurrentHp(true), card->getCurrentMagic(true), card->mp);
        for (const Debuff* status : card->debuffArray) text += format("+%d", status->type);
    }
    return text;
}

}  // namespace

DuelRecorder::DuelRecorder(PlayLayer* battle)
    : game(CGameData::getInstance()), battle(battle), hasFirstTurn(game->isMyTurn) {
    // The battle registered for these messages earlier, so it gets them first: when they arrive here, it has
    // already swapped the gems.
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &DuelRecorder::onOpponentMove, "cmd_movecell");
    center->addObserver(this, &DuelRecorder::onOwnCastEnd, "cmd_changeright");
}

void DuelRecorder::stop() {
    NotificationCenter::getInstance()->removeAllObservers(this);
}

// `isActionOver` becomes true after each swap and each cast of this player, before any gems fall. Casts are
// not recorded as moves, because the opponent's game does not notice this moment of a cast.
void DuelRecorder::recordChanges() {
    corrections = battle->corrections;
    contradictions = battle->contradictions;
    const bool hasJustActed = battle->isActionOver && !wasActionOver && game->isMyTurn;
    wasActionOver = battle->isActionOver;
    if (hasJustActed) {
        if (!hasJustCast) recordMove();
        hasJustCast = false;
    }
    const bool isNewStage = battle->gameStage != lastStage;
    lastStage = battle->gameStage;
    const bool isAction = lastStage == BattleStage::OwnAction || lastStage == BattleStage::EnemyAction;
    if (isNewStage && isAction) recordCards();
}

void DuelRecorder::onOpponentMove(Ref*) {
    recordMove();
}

// This message arrives at the end of a cast, before `isActionOver` becomes true.
void DuelRecorder::onOwnCastEnd(Ref*) {
    hasJustCast = game->isMyTurn;
}

// Writes all gems of the board after a swap, and how many gems of each colour the game has drawn.
void DuelRecorder::recordMove() {
    std::string board;
    for (int cell = 0; cell < board::cells; ++cell) {
        SushiSprite* gem = battle->sushiMatrix[cell];
        board += gem ? static_cast<char>('0' + gem->getImgIndex()) : '.';
    }
    std::string drawn;
    for (int count : game->sushiCount) drawn += format(" %d", count);
    std::printf("move %d %s drawn%s\n", ++moveCount, board.c_str(), drawn.c_str());
}

// The team that had the first turn comes first, so that both games write the same line.
void DuelRecorder::recordCards() {
    Army* firstArmy = battle->ownArmy;
    Army* secondArmy = battle->enemyMaster->army;
    if (!hasFirstTurn) std::swap(firstArmy, secondArmy);
    const std::string cards = describeCards(firstArmy) + ";" + describeCards(secondArmy) + ";";
    std::printf("cards after %d%s\n", moveCount, cards.c_str());
}
