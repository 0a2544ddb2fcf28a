#include "CoreFight/AI.h"
#include "CoreFight/BoardRules.h"
#include "CoreFight/CardSprite.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/SkillManage.h"
#include "CoreFight/SushiSprite.h"
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/AudioManager.h"
#include "engine/base/Log.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Text.h"

namespace {

constexpr int secondsATurn = 30, shownFrom = 15, hurryFrom = 5;
constexpr Color3B calm{255, 251, 215}, hurried{255, 0, 0};

void show(Node* node, bool on) {
    if (node) node->setVisible(on);
}

}  // namespace

void PlayLayer::timeOpenLogic() {
    if (!isDuel()) return;
    if (HelperPVP::getInstance()->m_isOpenTimer) schedule(&PlayLayer::updateTimer, 1);
    show(myTimeNode, false);
    show(enemyTimeNode, false);
}

void PlayLayer::showClock() {
    if (!curTimeNode || !curTimeText) return;
    curTimeNode->setVisible(pvpClock <= shownFrom);
    curTimeText->setString(std::to_string(pvpClock));
    const bool isHurried = pvpClock > 0 && pvpClock <= hurryFrom;
    curTimeText->setTextColor(isHurried ? hurried : calm);
    show(curTimeSpine, isHurried);
    if (!isHurried) return curTimeText->stopAllActions();
    AudioManager::getInstance()->PlaySound("battle_count_down.mp3", false);
    curTimeText->setScale(1.5f);
    curTimeText->setPositionY(curTimeText->getPositionY() - 5);
    curTimeText->runAction(together(scaleTo(0.5f, 1.f), moveBy(0.5f, {0, 5})));
}

// The enemy's clock stands at 0 until he moves on; the player's time-out is made up for at once.
void PlayLayer::updateTimer(float) {
    showClock();
    const bool isOwn = CGameData::getInstance()->isMyTurn;
    if (pvpClock <= 0 && !isOwn) return;
    if (--pvpClock > 0) return;
    AudioManager::getInstance()->PlaySound("battle_timeout.mp3", false);
    if (!isOwn) return;
    pvpClock = secondsATurn;
    finishTurnForPlayer();
}

// The computer makes the move that the player owes. A skill that waits for his pick is taken back first.
void PlayLayer::finishTurnForPlayer() {
    if (isActionOver) return;  // he has moved, and the board is still at it
    auto* skills = SkillManage::getInstance();
    const bool waits = skills->ISOpenTwoclick_CardSprite() || skills->ISOpenTwoclick_SushiSprite();
    if (std::exchange(isSkillPickPending, false) && waits) skills->cancelCast();
    if (!skills->ISOpenTwoclick_CardSprite()) return AILogic(nullptr);
    AI::getInstance()->UseGainSkillLogic(ownArmy, enemyMaster->army);
    skills->twoclickSkill(skills->twoclickCardSprite, nullptr);
}

void PlayLayer::heartbeat(float) {
    HelperPVP::getInstance()->send_heartcheck();
}

void PlayLayer::resetTime(Ref*) {
    if (!isDuel()) return;
    pvpClock = secondsATurn;
    show(myTimeNode, false);
    show(enemyTimeNode, false);
}

void PlayLayer::DisplayMytime(Ref*) {
    switchClock(myTimeNode, myTimeText, myTimeSpine);
}
void PlayLayer::DisplayEnerytime(Ref*) {
    switchClock(enemyTimeNode, enemyTimeText, enemyTimeSpine);
}

void PlayLayer::switchClock(Node* node, Text* text, Spine* spine) {
    if (!isDuel()) return;
    curTimeNode = node;
    curTimeText = text;
    curTimeSpine = spine;
    show(myTimeNode, false);
    show(enemyTimeNode, false);
}

void PlayLayer::MoveCell(Ref*) {
    const auto* command = CommandData::getInstance();
    if (!board::areNeighbours(command->cell, command->tocell) || !sushiMatrix[command->cell] ||
        !sushiMatrix[command->tocell]) {
        return log("a swap of %d and %d was left out", command->cell, command->tocell);
    }
    if (CGameData::getInstance()->isRealPvp) {
        isActionOver = true;
        isTurnPass = true;
    }
    pickSushi = sushiMatrix[command->cell];
    targetSushi = sushiMatrix[command->tocell];
    swapSushi(true);
}

void PlayLayer::PvpChangeTurn(Ref*) {
    displayEeaihuihe();
    rechangeRight();
    comboCount = 0;
    DisplayTurn(nullptr);
    CommandData::getInstance()->skillRanQueue = {};
    CommandData::getInstance()->percentRanQueue = {};
}
