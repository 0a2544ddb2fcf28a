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

// Asks the computer for a move. It comes after a second, or later if the board has not settled by then.
// Further calls in the meantime do nothing.
void PlayLayer::AILogic(Ref*) {
    constexpr float thinkingSeconds = 1;
    if (moveDueIn) return;
    moveDueIn = thinkingSeconds;
    tipStopLogic();
    m_isTouchEnable = false;
}

void PlayLayer::makePendingMove() {
    constexpr float roundingError = 0.001f;
    if (!moveDueIn || *moveDueIn > roundingError) return;
    // The battle may have ended in the meantime, or the player has acted just before their time was up.
    const bool isStillNeeded = isFightActive && !isActionOver;
    if (isStillNeeded && !mayAct()) return;
    moveDueIn.reset();
    if (isStillNeeded) aicallback(nullptr);
}

void PlayLayer::aicallback(Ref*) {
    AI* ai = AI::getInstance();
    Army *mine = enemyMaster->army, *others = ownArmy;
    if (CGameData::getInstance()->isMyTurn) std::swap(mine, others);  // for a player whose time is up
    ai->createTwoConnectArray(sushiMatrix);
    if (const SelectWay* way = ai->createSelectWayOnce(mine, others)) {
        pickSushi = way->fromSushi;
        targetSushi = way->toSushi;
        swapSushi(false);
    } else if (ai->aiType == AiType::Patient) {
        post("cmd_changeright");
    } else if (!others->cards.empty()) {
        ai->UseSkill(mine, others);
    }
}
