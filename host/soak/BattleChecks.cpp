// Finds out whether a battle is stuck or has reached an invalid state.
#include "host/soak/BattleChecks.h"

#include <algorithm>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/Format.h"

namespace {

// The longest time in seconds that a battle may stay in each of these states.
constexpr double longestWithoutChange = 60, longestWithoutHitPoints = 10, longestOutOfPlace = 5,
                 longestWithoutMove = 1;
constexpr float allowedDistance = 30;  // in points; cards float up and down during their side's turn
constexpr bool withBonus = true;

// Returns the cards with their attack, armour and hit points. Each card starts with a space.
std::string describeCards(const Army* army) {
    std::string text;
    if (!army) return text;
    for (CardSprite* card : army->cards) {
        text += format(" %s %d/%d/%d", card->cardID, card->getCurrentAttack(withBonus),
                       card->getCurrentArror(withBonus), card->getCurrentHp(withBonus));
    }
    return text;
}

}  // namespace

const std::string& BattleChecks::check(float seconds) {
    frameSeconds = seconds;
    checkProgress();
    const auto* skills = SkillManage::getInstance();
    const bool isSkillShown = !skills->isIdle || skills->isBeingShown;
    for (Army* army : {battle->ownArmy, battle->enemyMaster->army}) {
        if (!army) continue;
        for (CardSprite* card : army->cards) {
            checkDeath(card, isSkillShown);
            checkPosition(card);
            checkValues(card);
            checkPlaceIsUnique(card);
        }
    }
    if (battle->maySwap()) checkBoard();
    return fault;
}

// Called once per frame with the current value of a condition. `seconds` counts how long it has been true
// without a break.
void BattleChecks::measure(double& seconds, bool isTrue) const {
    seconds = isTrue ? seconds + frameSeconds : 0;
}

void BattleChecks::checkProgress() {
    const std::array progress{battle->gameStage, int(battle->isActionOver),
                              int(SkillManage::getInstance()->isSkillEffectOver)};
    const bool isUnchanged = progress == lastProgress;
    lastProgress = progress;
    measure(secondsWithoutChange, isUnchanged);
    if (secondsWithoutChange > longestWithoutChange)
        fail(format("battle stage %d does not end", battle->gameStage));
}

// A card without hit points leaves the field as soon as the hits on it and the current skill have been shown.
void BattleChecks::checkDeath(const CardSprite* card, bool isSkillShown) {
    const bool shouldLeave = card->currentHp <= 0 && card->hitsDue == 0 && !isSkillShown;
    double& seconds = secondsWithoutHitPoints[card->tagID];
    measure(seconds, shouldLeave);
    if (seconds > longestWithoutHitPoints) fail(format("%s stays with 0 hit points", card->cardID));
}

void BattleChecks::checkPosition(const CardSprite* card) {
    const float distance = (card->getPosition() - card->effectPosition).length();
    const bool isOutOfPlace = battle->maySwap() && distance > allowedDistance;
    double& seconds = secondsOutOfPlace[card->tagID];
    measure(seconds, isOutOfPlace);
    if (seconds > longestOutOfPlace)
        fail(format("%s is %.0f points away from its place", card->cardID, distance));
}

void BattleChecks::checkPlaceIsUnique(const CardSprite* card) {
    const Army* army = card->isOnOwnSide() ? battle->ownArmy : battle->enemyMaster->army;
    const long cards = std::ranges::count(army->cards, card->tagID, &CardSprite::tagID);
    if (cards != 1) fail(format("%d cards of this side are at place %d", cards, card->tagID));
}

void BattleChecks::checkValues(CardSprite* card) {
    const int least = std::min({card->getCurrentAttack(withBonus), card->getCurrentArror(withBonus),
                                card->getCurrentHp(withBonus), card->getCurrentMagic(withBonus), card->mp});
    if (least < 0) fail(format("%s has a value below 0", card->cardID));
    if (!card->isCanAddMp && card->mp > 0) fail(format("%s is silenced, but has energy", card->cardID));
}

// When the player can move, the board must be full and without rows that should have been cleared, and there
// must be a possible move.
void BattleChecks::checkBoard() {
    board::Colours colours{};
    for (int cell = 0; cell < board::cells; ++cell) {
        SushiSprite* gem = battle->sushiMatrix[cell];
        if (!gem || gem->getCellIndex() != cell) return fail(format("cell %d has no gem", cell));
        colours[static_cast<size_t>(cell)] = gem->getImgIndex();
    }
    for (int cell = 0; cell < board::cells; ++cell) {
        if (board::matchAt(colours, cell)) return fail(format("the row at cell %d was not cleared", cell));
    }
    measure(secondsWithoutMove, !board::hasMove(colours));
    if (secondsWithoutMove > longestWithoutMove) fail("there is no possible move");
}

void BattleChecks::fail(const std::string& text) {
    if (fault.empty()) fault = text + describeState();
}

// Room, turn, flags and cards.
std::string BattleChecks::describeState() const {
    const auto* game = CGameData::getInstance();
    return format(" (room %s, turn %d, %s turn; %s)%s;%s;", room, game->roundCount,
                  game->isMyTurn ? "own" : "enemy", battle->whatHoldsItUp(), describeCards(battle->ownArmy),
                  describeCards(battle->enemyMaster->army));
}
