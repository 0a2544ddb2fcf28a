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

// A random element; null if the list is empty.
template <class T>
T* anyOf(const std::vector<T*>& list) {
    if (list.empty()) return nullptr;
    return list[static_cast<size_t>(GameMath::getInstance()->getRand(0, static_cast<int>(list.size()) - 1))];
}

// The AI considers casting a skill only in the computer's own turn. While this object exists, the game
// believes that this is one.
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

}  // namespace

MoveChooser::Move MoveChooser::choose(PlayLayer& battle) {
    auto* skills = SkillManage::getInstance();
    const bool mustPickTarget = skills->ISOpenTwoclick_CardSprite() || skills->ISOpenTwoclick_SushiSprite();
    if (mustPickTarget) {
        const Pick pick = skills->skillArray[skills->currentIndex]->anyPick();
        if (pick.card) return {.kind = Move::Kind::PickCard, .card = pick.card};
        if (pick.gem) return {.kind = Move::Kind::PickGem, .gem = pick.gem};
        return {};
    }
    // In the tutorial, `maySwap` is already true while the gems are still moving.
    const bool isBoardReady =
        battle.gameStage == BattleStage::OwnAction && battle.isBoardSettled && !battle.isActionOver;
    return isBoardReady && battle.maySwap() ? chooseSwapOrCast(battle) : Move{};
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
        case Move::Kind::PickGem:
            battle.pickSushi = move.gem;
            // The skill continues when this animation ends.
            CardEffectcyManger::getInstance()->CreateSpecialEfficiency(
                EffectKind::SkillAppearance, SkillManage::getInstance()->haveCardSprite,
                {&battle, &PlayLayer::SkillAtionStateTwo}, nullptr);
            break;
    }
}

MoveChooser::Move MoveChooser::chooseSwapOrCast(PlayLayer& battle) {
    AI* ai = AI::getInstance();
    ai->createTwoConnectArray(battle.sushiMatrix);  // finds all possible swaps
    const auto& possibleSwaps = ai->selectWays;
    const SelectWay* swap = swapOfAI(battle);
    if (!swap || prefersSkills) {
        CardSprite* card = anyReadyCard(battle);
        if (card) return {.kind = Move::Kind::Cast, .card = card};
    }
    if (!swap) swap = anyOf(possibleSwaps);
    if (!swap) return {};
    return {.kind = Move::Kind::Swap, .gem = swap->fromSushi, .otherGem = swap->toSushi};
}
