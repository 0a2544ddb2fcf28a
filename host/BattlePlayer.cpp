/*
 * Plays a battle automatically, one move at a time: `next` reads the state of the battle and
 * returns a move, and `carryOut` performs it. If a skill asks for a target, a random unlocked card
 * or gem is picked. Otherwise, a cast or a swap is chosen, but only once the board and the skills
 * are at rest. The last caster is remembered between calls, so a choice also depends on earlier
 * ones.
 */
#include "host/BattlePlayer.h"

#include <vector>

#include "CoreFight/AI.h"
#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"

namespace {

template <class T>
T* anyOf(const std::vector<T*>& list) {
    // An empty list would otherwise ask for a random index from 0 to -1. Callers take null as
    // "nothing to choose".
    if (list.empty()) return nullptr;
    return list[static_cast<size_t>(GameMath::getInstance()->getRand(0, static_cast<int>(list.size()) - 1))];
}

// Draws from both armies with equal chances for each live, unlocked card, so `enemyMaster` and its
// army must exist.
CardSprite* anyCardToPick(const PlayLayer& battle) {
    std::vector<CardSprite*> free;
    for (const Army* army : {battle.ownArmy, battle.enemyMaster->army}) {
        for (CardSprite* card : army->cards) {
            if (card->isLive && !card->isLock) free.push_back(card);
        }
    }
    return anyOf(free);
}

SushiSprite* anyGemToPick(const PlayLayer& battle) {
    std::vector<SushiSprite*> free;
    for (int cell = 0; cell < board::cells; ++cell) {
        SushiSprite* gem = battle.sushiMatrix[cell];
        if (gem && !gem->isLock) free.push_back(gem);
    }
    return anyOf(free);
}

BattlePlayer::Move swapOf(const SelectWay* way) {
    return {.deed = BattlePlayer::Deed::Swap, .card = {}, .gem = way->fromSushi, .other = way->toSushi};
}

}  // namespace

BattlePlayer::Move BattlePlayer::next(PlayLayer& battle) {
    auto* skills = SkillManage::getInstance();
    if (!CGameData::getInstance()->isMyTurn || battle.gameStage != BattleStage::OwnAction) return {};
    // An open choice of a target is answered before `isFree` is computed, so it does not have to
    // wait until the skills are idle.
    if (skills->ISOpenTwoclick_CardSprite()) {
        CardSprite* card = anyCardToPick(battle);
        return {.deed = card ? Deed::PickCard : Deed::Wait, .card = card, .gem = {}, .other = {}};
    }
    if (skills->ISOpenTwoclick_SushiSprite()) {
        SushiSprite* gem = anyGemToPick(battle);
        return {.deed = gem ? Deed::PickGem : Deed::Wait, .card = {}, .gem = gem, .other = {}};
    }
    const bool isFree = skills->isIdle && skills->isSkillEffectOver && battle.isBoardSettled &&
                        !battle.isActionOver && !battle.isInputLocked && !PlayLayer::ISLockSkill &&
                        PlayLayer::m_isTouchEnable;
    return isFree ? choose(battle) : Move{};
}

void BattlePlayer::carryOut(PlayLayer& battle, const Move& move) {
    switch (move.deed) {
        case Deed::Wait: break;
        case Deed::Swap:
            // `swapSushi` is not given the gems, so both must be stored in the battle before the
            // call.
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
    // The flag is down only for this one call and must be up again before any return. Setting it
    // to true is correct because `next` comes here only in the player's turn.
    CGameData::getInstance()->isMyTurn = false;
    const SelectWay* way = ai->createSelectWayOnce(battle.ownArmy, battle.enemyMaster->army);
    CGameData::getInstance()->isMyTurn = true;
    if (!way) {
        std::vector<CardSprite*> ready;
        for (CardSprite* card : battle.ownArmy->cards) {
            const bool canCast = card->isLive && card->isCanSkill && card->ISCanUseSkill();
            // A card cannot cast twice in a row. If A and B are ready and A has just cast, only B
            // remains; if A alone is ready, a swap follows, which clears `lastCaster` and lets A
            // cast again.
            if (canCast && card != lastCaster) ready.push_back(card);
        }
        if (CardSprite* card = anyOf(ready)) {
            lastCaster = card;
            return {.deed = Deed::Cast, .card = card, .gem = {}, .other = {}};
        }
        way = anyOf(ai->selectWays);
    }
    if (!way) return {};
    lastCaster = nullptr;
    return swapOf(way);
}
