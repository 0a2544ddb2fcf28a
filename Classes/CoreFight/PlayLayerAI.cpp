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

// The computer thinks for a second, which the tick counts; its move comes then, or as soon as the board is at
// rest. Whoever asks again meanwhile gets the same move.
void PlayLayer::AILogic(Ref*) {
    if (moveDueIn) return;
    moveDueIn = 1.f;
    tipStopLogic();
    m_isTouchEnable = false;
}

void PlayLayer::makePendingMove() {
    constexpr float hair = 0.001f;  // sums of ticks do not hit a second
    if (!moveDueIn || *moveDueIn > hair) return;
    const bool isOwed =
        isFightActive && !isActionOver;  // else decided, or the player has acted in his last moment
    if (isOwed && !mayAct()) return;
    moveDueIn.reset();
    if (!isOwed) return;
    aicallback(nullptr);
}

void PlayLayer::aicallback(Ref*) {
    AI* ai = AI::getInstance();
    Army *mine = enemyMaster->army, *others = ownArmy;
    if (CGameData::getInstance()->isMyTurn) std::swap(mine, others);  // his time is over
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
