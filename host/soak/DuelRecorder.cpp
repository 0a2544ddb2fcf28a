// Prints the moves and cards of a duel, so that the records of both players can be compared.
//
// The recorder notices the actions of a duel in different ways:
//
//     own swap         `isActionOver` becomes true
//     own cast         "cmd_changeright" arrives, then `isActionOver` becomes true
//     opponent's swap  "cmd_movecell" arrives
//     opponent's cast  "cmd_changeright" arrives, but is ignored
//
// Only swaps are recorded as moves. The effects of casts are visible in the cards at the next turn.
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
#include "host/soak/DuelRecord.h"

namespace {

// Lists the living cards with attack, armour, hit points, magic, energy and statuses. Each card starts with a
// space.
std::string describeCards(const Army* army) {
    constexpr bool withBonus = true;
    std::string text;
    if (!army) return text;
    for (CardSprite* card : army->cards) {
        const int hitPoints = card->getCurrentHp(withBonus);
        if (hitPoints <= 0) continue;
        text +=
            format(" %s %d/%d/%d/%d/%d", card->id, card->getCurrentAttack(withBonus),
                   card->getCurrentArror(withBonus), hitPoints, card->getCurrentMagic(withBonus), card->mp);
        for (const Debuff* status : card->debuffArray) text += format("+%d", status->type);
    }
    return text;
}

}  // namespace

DuelRecorder::DuelRecorder(PlayLayer* battle)
    : game(CGameData::getInstance()), battle(battle), hasFirstTurn(game->isMyTurn) {
    // The battle registered for these messages first, so it has already swapped the gems when they arrive
    // here.
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &DuelRecorder::onOpponentMove, "cmd_movecell");
    center->addObserver(this, &DuelRecorder::onCastEnd, "cmd_changeright");
}

void DuelRecorder::finish() {
    stop();
    std::printf("%s\n", format(duelrecord::reportsFormat, corrections, contradictions).c_str());
}

void DuelRecorder::stop() {
    NotificationCenter::getInstance()->removeAllObservers(this);
}

// Called before each frame, so that it notices every change. It records a move as soon as `isActionOver`
// becomes true, before any gems fall.
void DuelRecorder::recordChanges() {
    // Copied, because the battle may be deleted before `finish` prints them.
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

void DuelRecorder::onCastEnd(Ref*) {
    hasJustCast = game->isMyTurn;  // otherwise, the opponent has cast the skill
}

// Writes all gems of the board after a swap, and how many gems of each colour the game has drawn.
void DuelRecorder::recordMove() {
    std::string gems;
    for (int cell = 0; cell < board::cells; ++cell) {
        SushiSprite* gem = battle->sushiMatrix[cell];
        gems += gem ? static_cast<char>('0' + gem->getImgIndex()) : '.';
    }
    std::string drawn;
    for (int count : game->sushiCount) drawn += format(" %d", count);
    std::printf("move %d %s drawn%s\n", ++moveCount, gems.c_str(), drawn.c_str());
}

// The team that had the first turn comes first, so that both games write the same line.
void DuelRecorder::recordCards() {
    Army* firstArmy = battle->ownArmy;
    Army* secondArmy = battle->enemyMaster->army;
    if (!hasFirstTurn) std::swap(firstArmy, secondArmy);
    const std::string cards = describeCards(firstArmy) + ";" + describeCards(secondArmy) + ";";
    std::printf("cards after %d%s\n", moveCount, cards.c_str());
}
