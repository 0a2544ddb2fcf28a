// Chooses and makes a sensible move for the player's side, with the help of the computer opponent's AI.
#include "host/players/MoveChooser.h"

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

using Move = MoveChooser::Move;

// A random element; null if the list is empty.
template <class T>
T* anyOf(const std::vector<T*>& list) {
    if (list.empty()) return nullptr;
    return list[static_cast<size_t>(GameMath::getInstance()->getRand(0, static_cast<int>(list.size()) - 1))];
}

// Makes the player's turn look like the computer's while this object exists, because the AI considers casting
// a skill only during the computer's turn.
class PretendedComputersTurn {
public:
    PretendedComputersTurn() { CGameData::getInstance()->isMyTurn = false; }
    ~PretendedComputersTurn() { CGameData::getInstance()->isMyTurn = true; }
};

// Returns null if the AI would rather cast a skill, or if no swap is possible.
const SelectWay* swapOfAI(PlayLayer& battle) {
    const PretendedComputersTurn turn;
    return AI::getInstance()->createSelectWayOnce(battle.ownArmy, battle.enemyMaster->army);
}

// Returns null if no skill is ready.
CardSprite* anyReadyCard(PlayLayer& battle) {
    std::vector<CardSprite*> readyCards;
    for (CardSprite* card : battle.ownArmy->cards) {
        if (battle.mayCast(card)) readyCards.push_back(card);
    }
    return anyOf(readyCards);
}

// Shows the caster's animation. The skill continues when the animation ends.
void pickGem(PlayLayer& battle, SushiSprite* gem) {
    battle.pickSushi = gem;
    CardEffectcyManger::getInstance()->CreateSpecialEfficiency(
        EffectKind::SkillAppearance, SkillManage::getInstance()->haveCardSprite,
        {&battle, &PlayLayer::SkillAtionStateTwo}, nullptr);
}

Move chooseTarget() {
    const auto* skills = SkillManage::getInstance();
    const Pick pick = skills->skillArray[skills->currentIndex]->anyPick();
    if (pick.card) return {.kind = Move::Kind::PickCard, .card = pick.card};
    if (pick.gem) return {.kind = Move::Kind::PickGem, .gem = pick.gem};
    return {};
}

// Casts a ready skill if the AI or this player prefers that. Otherwise, makes the AI's swap, or any possible
// one if the AI has chosen none.
Move chooseSwapOrCast(PlayLayer& battle, MoveChooser::Casting casting) {
    AI* ai = AI::getInstance();
    ai->createTwoConnectArray(battle.sushiMatrix);  // stores all possible swaps in `selectWays`
    const SelectWay* swap = swapOfAI(battle);
    if (!swap || casting == MoveChooser::Casting::WheneverPossible) {
        CardSprite* card = anyReadyCard(battle);
        if (card) return {.kind = Move::Kind::Cast, .card = card};
    }
    if (!swap) swap = anyOf(ai->selectWays);
    if (!swap) return {};
    return {.kind = Move::Kind::Swap, .gem = swap->fromSushi, .otherGem = swap->toSushi};
}

}  // namespace

MoveChooser::Move MoveChooser::choose(PlayLayer& battle, Casting casting) {
    if (mustPickTarget()) return chooseTarget();
    // In the tutorial, `maySwap` is already true while the gems are still moving.
    const bool isBoardReady =
        battle.gameStage == BattleStage::OwnAction && battle.isBoardSettled && !battle.isActionOver;
    if (!isBoardReady || !battle.maySwap()) return {};
    return chooseSwapOrCast(battle, casting);
}

bool MoveChooser::mustPickTarget() {
    auto* skills = SkillManage::getInstance();
    return skills->ISOpenTwoclick_CardSprite() || skills->ISOpenTwoclick_SushiSprite();
}

void MoveChooser::perform(PlayLayer& battle, const Move& move) {
    switch (move.kind) {
        case Move::Kind::Wait: break;
        case Move::Kind::Swap:
            battle.pickSushi = move.gem;
            battle.targetSushi = move.otherGem;
            battle.swapSushi(/*isRemoteMove=*/false);
            break;
        case Move::Kind::Cast: battle.OpenTargeCP_Skill(move.card); break;
        case Move::Kind::PickCard: battle.SelectTargetCard(move.card); break;
        case Move::Kind::PickGem: pickGem(battle, move.gem); break;
    }
}
