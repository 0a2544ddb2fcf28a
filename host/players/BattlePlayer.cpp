/*
 * Chooses a player's next deed in a battle and, as a separate step, carries it out through the
 * battle's own calls. A skill that waits for its target comes first; otherwise a deed is chosen
 * only while the board is at rest in the player's own turn. The choice borrows the computer's
 * search for swaps, so it briefly changes the turn flag in the shared CGameData.
 */
#include "host/players/BattlePlayer.h"

#include <vector>

#include "CoreFight/AI.h"
#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"

namespace {

// Both bounds of the draw are included, so a list of three asks for 0 to 2. An empty list gives
// null without drawing a number.
template <class T>
T* anyOf(const std::vector<T*>& list) {
    if (list.empty()) return nullptr;
    return list[static_cast<size_t>(GameMath::getInstance()->getRand(0, static_cast<int>(list.size()) - 1))];
}

BattlePlayer::Move swapOf(const SelectWay* way) {
    return {.deed = BattlePlayer::Deed::Swap, .card = {}, .gem = way->fromSushi, .other = way->toSushi};
}

}  // namespace

BattlePlayer::Move BattlePlayer::next(PlayLayer& battle) {
    auto* skills = SkillManage::getInstance();
    if (skills->ISOpenTwoclick_CardSprite() || skills->ISOpenTwoclick_SushiSprite()) {
        // A card goes before a gem, and a pick with neither becomes Wait.
        const Pick pick = skills->skillArray[skills->currentIndex]->anyPick();
        return {.deed = pick.card  ? Deed::PickCard
                        : pick.gem ? Deed::PickGem
                                   : Deed::Wait,
                .card = pick.card,
                .gem = pick.gem,
                .other = {}};
    }
    // In a lesson he could touch earlier than he would.
    const bool isStill =
        battle.gameStage == BattleStage::OwnAction && battle.isBoardSettled && !battle.isActionOver;
    return isStill && battle.maySwap() ? choose(battle) : Move{};
}

void BattlePlayer::carryOut(PlayLayer& battle, const Move& move) {
    switch (move.deed) {
        case Deed::Wait: break;
        case Deed::Swap:
            // swapSushi() is not told the gems, so both fields must be set before the call.
            battle.pickSushi = move.gem;
            battle.targetSushi = move.other;
            battle.swapSushi(false);
            break;
        case Deed::Cast: battle.OpenTargeCP_Skill(move.card); break;
        case Deed::PickCard: battle.SelectTargetCard(move.card); break;
        case Deed::PickGem:
            battle.pickSushi = move.gem;
            CardEffectcyManger::getInstance()->CreateSpecialEfficiency(
                EffectKind::SkillAppearance, SkillManage::getInstance()->haveCardSprite,
                {&battle, &PlayLayer::SkillAtionStateTwo}, nullptr);
            break;
    }
}

BattlePlayer::Move BattlePlayer::choose(PlayLayer& battle) {
    // The computer weighs a cast against a swap only in its own turn.
    AI* ai = AI::getInstance();
    ai->createTwoConnectArray(battle.sushiMatrix);
    CGameData::getInstance()->isMyTurn = false;
    const SelectWay* way = ai->createSelectWayOnce(battle.ownArmy, battle.enemyMaster->army);
    // Set back before mayCast() is asked below. A plain true is enough, because next() calls this
    // only in the player's own action stage.
    CGameData::getInstance()->isMyTurn = true;
    // A swap found by the computer is final unless the player loves skills. Without one, any
    // charged card may be cast.
    if (!way || lovesSkills) {
        std::vector<CardSprite*> ready;
        for (CardSprite* card : battle.ownArmy->cards) {
            if (battle.mayCast(card)) ready.push_back(card);
        }
        if (CardSprite* card = anyOf(ready)) {
            return {.deed = Deed::Cast, .card = card, .gem = {}, .other = {}};
        }
        // If no card is ready, a swap that was already found is kept; otherwise any of the AI's
        // listed swaps will do. An empty list leads to Wait.
        if (!way) way = anyOf(ai->selectWays);
    }
    if (!way) return {};
    return swapOf(way);
}
