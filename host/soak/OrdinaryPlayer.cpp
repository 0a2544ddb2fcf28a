/*
 * Lets a player move in a battle only after the game has waited for its input for two seconds
 * without a break.
 */
#include "host/soak/OrdinaryPlayer.h"

#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"

namespace {

constexpr float thinks = 2;  // seconds

}  // namespace

void OrdinaryPlayer::act(PlayLayer& battle, float seconds) {
    // Any call without a question restarts the count, so separate waits never add up. With 0.5
    // seconds per call, the fourth call in a row moves.
    thought = isAsked(battle) ? thought + seconds : 0;
    if (thought < thinks) return;
    // Otherwise, a question that is still open would get another move on the very next call.
    thought = 0;
    BattlePlayer::carryOut(battle, sense.next(battle));
}

bool OrdinaryPlayer::isAsked(const PlayLayer& battle) {
    auto* skills = SkillManage::getInstance();
    return battle.maySwap() || skills->ISOpenTwoclick_CardSprite() || skills->ISOpenTwoclick_SushiSprite();
}
