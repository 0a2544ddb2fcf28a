#include <utility>

#include "CoreFight/AI.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/NotificationCenter.h"

// The moves of the computer. It plays the enemy, and also acts for a player whose time is up in a duel.

// Asks the computer for a move. It makes the move after a second, or later if the board has not settled by
// then. Until then, further calls do nothing.
void PlayLayer::AILogic(Ref*) {
    constexpr float thinkingSeconds = 1;
    if (moveDueIn) return;
    moveDueIn = thinkingSeconds;
    tipStopLogic();
    m_isTouchEnable = false;
}

// Called in every tick.
void PlayLayer::makePendingMove() {
    constexpr float roundingError = 0.001f;
    const bool isDue = moveDueIn && *moveDueIn <= roundingError;
    if (!isDue) return;
    // The battle may have ended in the meantime, or the player has acted just before their time was up.
    const bool isStillNeeded = isFightActive && !isActionOver;
    if (isStillNeeded && !mayAct()) return;
    moveDueIn.reset();
    if (isStillNeeded) aicallback();
}

void PlayLayer::aicallback(Ref*) {
    AI* ai = AI::getInstance();
    Army *actingArmy = enemyMaster->army, *otherArmy = ownArmy;
    if (CGameData::getInstance()->isMyTurn) std::swap(actingArmy, otherArmy);
    ai->createTwoConnectArray(sushiMatrix);
    if (const SelectWay* way = ai->createSelectWayOnce(actingArmy, otherArmy)) {
        pickSushi = way->fromSushi;
        targetSushi = way->toSushi;
        swapSushi();
    } else if (ai->aiType == AiType::Patient) {
        post("cmd_changeright");
    } else if (!otherArmy->cards.empty()) {
        ai->UseSkill(actingArmy, otherArmy);
    }
}
