#include "host/players/OrdinaryPlayer.h"

#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "SystemManager.h"
#include "host/Finger.h"

namespace {

constexpr float thinks = 2;  // seconds
constexpr Vec2 besideTheBoard{20, 20};

bool isSpokenTo() {
    return SystemManager::getInstance()->dialogue;
}

}  // namespace

void OrdinaryPlayer::act(PlayLayer& battle, float seconds) {
    thought = isSpokenTo() || isAsked(battle) ? thought + seconds : 0;
    if (thought < thinks) return;
    thought = 0;
    if (isSpokenTo()) return Finger::flick({besideTheBoard, besideTheBoard});  // he has read the line
    BattlePlayer::carryOut(battle, sense.next(battle));
}

bool OrdinaryPlayer::isAsked(const PlayLayer& battle) {
    auto* skills = SkillManage::getInstance();
    return battle.maySwap() || skills->ISOpenTwoclick_CardSprite() || skills->ISOpenTwoclick_SushiSprite();
}
