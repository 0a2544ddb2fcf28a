#include "CoreFight/AI.h"
#include "CoreFight/Army.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/SkillManage.h"
#include "CoreFight/SushiSprite.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"

// The computer thinks for a second; its move comes with the next tick that finds the board at rest. Whoever
// asks again meanwhile gets the same move.
void PlayLayer::AILogic(Ref*) {
    if (isMovePending) return;
    isMovePending = true;
    tipStopLogic();
    m_isTouchEnable = false;
    runAction(sequence(wait(1), call([this] { isMoveDue = true; })));
}

void PlayLayer::makePendingMove() {
    if (!isMoveDue || !isBoardSettled || !SkillManage::getInstance()->isIdle) return;
    isMoveDue = false;
    isMovePending = false;
    // The fight is decided, or the player has moved in his last moment.
    if (!isFightActive || (CGameData::getInstance()->isRealPvp && isInputLocked)) return;
    aicallback(nullptr);
    isSkillPanelOpen = false;
}

void PlayLayer::aicallback(Ref*) {
    AI* ai = AI::getInstance();
    Army* enemyArmy = enemyMaster->army;
    ai->createTwoConnectArray(sushiMatrix);
    if (const SelectWay* way = ai->createSelectWayOnce(enemyArmy, ownArmy)) {
        pickSushi = way->fromSushi;
        targetSushi = way->toSushi;
        swapSushi(false);
    } else if (ai->aiType == 1) {
        NotificationCenter::getInstance()->postNotification("cmd_changeright");
    } else if (!ownArmy->cards.empty()) {
        ai->UseSkill(enemyArmy, ownArmy);
    }
}
