#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "Tools/AudioManager.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Text.h"

// The clock of a duel. Each action has 30 seconds. When the player's time is up, the computer acts for them.
// When the opponent's time is up, their clock waits at 0 until their device ends the turn.

namespace {

constexpr int secondsPerAction = 30;

void show(Node* node, bool on) {
    if (node) node->setVisible(on);
}

}  // namespace

void PlayLayer::timeOpenLogic() {
    if (!isDuel()) return;
    if (HelperPVP::getInstance()->m_isOpenTimer) schedule(&PlayLayer::updateTimer, 1);
    hideClocks();
}

// Restarts the time of the current clock. The stages of a turn do this with "cmd_pvp_resettime", and also
// choose the clock (`DisplayMytime`, `DisplayEnerytime`).
void PlayLayer::resetTime(Ref*) {
    if (!isDuel()) return;
    pvpClock = secondsPerAction;
    hideClocks();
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
    hideClocks();
}

// `showClock` shows the current clock again when little time is left.
void PlayLayer::hideClocks() {
    show(myTimeNode, false);
    show(enemyTimeNode, false);
}

// Called once per second.
void PlayLayer::updateTimer(float) {
    showClock();
    const bool isOwn = CGameData::getInstance()->isMyTurn;
    const bool isOpponentLate = pvpClock <= 0 && !isOwn;
    if (isOpponentLate) return;
    --pvpClock;
    if (pvpClock > 0) return;
    AudioManager::getInstance()->PlaySound("battle_timeout.mp3");
    if (!isOwn) return;
    pvpClock = secondsPerAction;
    actForPlayer();
}

// The clock appears for the last 15 seconds. For the last 5, it turns red, ticks and pulses.
void PlayLayer::showClock() {
    constexpr int shownSeconds = 15, redSeconds = 5;
    constexpr Color3B calm{255, 251, 215}, hurried{255, 0, 0};
    if (!curTimeNode || !curTimeText) return;
    const bool isHurried = pvpClock > 0 && pvpClock <= redSeconds;
    curTimeNode->setVisible(pvpClock <= shownSeconds);
    curTimeText->setString(std::to_string(pvpClock));
    curTimeText->setTextColor(isHurried ? hurried : calm);
    show(curTimeSpine, isHurried);
    if (!isHurried) return curTimeText->stopAllActions();
    AudioManager::getInstance()->PlaySound("battle_count_down.mp3");
    curTimeText->setScale(1.5f);
    curTimeText->setPositionY(curTimeText->getPositionY() - 5);
    curTimeText->runAction(together(scaleTo(0.5f, 1.f), moveBy(0.5f, {0, 5})));
}

// Lets the computer act for the player. If a skill is waiting for a pick, it is cancelled first, unless a
// part of it has already run. In that case, the computer only picks the target.
void PlayLayer::actForPlayer() {
    auto* skills = SkillManage::getInstance();
    const bool isPicking = skills->ISOpenTwoclick_CardSprite() || skills->ISOpenTwoclick_SushiSprite();
    if (isPicking && skills->hasActed()) {
        const Pick pick = skills->skillArray[skills->currentIndex]->anyPick();
        return skills->twoclickSkill(pick.card, pick.gem);
    }
    if (isPicking) skills->cancelCast();
    if (!isActionOver) AILogic();  // otherwise, the player's last action is still being shown
}
