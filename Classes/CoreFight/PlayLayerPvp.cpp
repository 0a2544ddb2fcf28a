#include "CoreFight/AI.h"
#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSendData.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/AudioManager.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Text.h"

namespace {

constexpr int secondsATurn = 30, shownFrom = 15, hurryFrom = 5;
constexpr int longestWait = 40;  // ticks of the board, 0.2 s each
constexpr int firstProtest = 6;  // turns of both
constexpr Color3B calm{255, 251, 215}, hurried{255, 0, 0};

void show(Node* node, bool on) {
    if (node) node->setVisible(on);
}

// Whether no gem had a move, each of the 64 cells has a source of its own, and no run is left.
bool isDueShuffle(const std::map<std::string, int>& map, SushiSprite** gems) {
    std::array<bool, board::cells> seen{};
    board::Colours before{}, after{};
    std::transform(gems, gems + board::cells, before.begin(),
                   [](SushiSprite* gem) { return gem ? gem->getImgIndex() : board::none; });
    for (const auto& [key, source] : map) {
        const int cell = std::atoi(key.c_str());
        if (std::to_string(cell) != key || cell < 0 || cell >= board::cells || source < 0 ||
            source >= board::cells || !gems[source] ||
            std::exchange(seen[static_cast<size_t>(source)], true)) {
            return false;
        }
        after[static_cast<size_t>(cell)] = before[static_cast<size_t>(source)];
    }
    if (map.size() != board::cells || !board::possibleSwaps(before).empty()) return false;
    for (int cell = 0; cell < board::cells; ++cell) {
        if (board::matchAt(after, cell)) return false;
    }
    return true;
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

// A skill that waits for his pick is taken back, and the computer makes the move that the player owes. What a
// skill has done before it asked stays done: then the computer picks.
void PlayLayer::finishTurnForPlayer() {
    auto* skills = SkillManage::getInstance();
    if (skills->ISOpenTwoclick_CardSprite() || skills->ISOpenTwoclick_SushiSprite()) {
        if (skills->hasActed()) {
            const Pick pick = skills->skillArray[skills->currentIndex]->anyPick();
            return skills->twoclickSkill(pick.card, pick.gem);
        }
        skills->cancelCast();
    }
    if (!isActionOver) AILogic(nullptr);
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

// --- What the other device says

// The opening move earns no further one.
bool PlayLayer::isTurnSpent() const {
    return isActionOver && (isTurnPass || HelperPVP::getInstance()->m_isFirstAction);
}

// An action counts in his turn, once, and again when a run has earned it. It begins the third stage of that
// turn, whatever he has told before: from there the turn passes.
bool PlayLayer::beginsHisAction() {
    const bool isHisTurn = !CGameData::getInstance()->isMyTurn && !HelperPVP::getInstance()->isTurnOurs &&
                           gameStage != BattleStage::EnemyEnd;
    if (isHisTurn) changeGameStage(numberAsObject(BattleStage::EnemyAction));
    if (isHisTurn && !isTurnSpent()) return true;
    log("an action that is not due was left out");
    return false;
}

// A cast by who cannot is left out, but was his action: else he could hold the duel up that way. A word on a
// surge that came too late may have cost him energy here.
bool PlayLayer::beginsHisCast(CardSprite* caster) {
    if (!beginsHisAction()) return false;
    const bool isAble =
        caster && enemyMaster->army->ISAmryCard(caster) && caster->isLive && caster->isCanSkill;
    const int missing = isAble ? std::max(caster->getNeedCost(), 0) : 0;
    auto* skills = SkillManage::getInstance();
    if (!isAble || missing > energyToLend || !skills->mayAim(caster, skills->twoclickCardSprite)) {
        log("a cast by who cannot was left out");
        changeRightStart(nullptr);
        return false;
    }
    energyToLend -= missing;
    return true;
}

void PlayLayer::MoveCell(Ref*) {
    const auto* command = CommandData::getInstance();
    if (CGameData::getInstance()->isRealPvp) {
        if (!beginsHisAction()) return;
        changeRightStart(nullptr);
    }
    if (!board::areNeighbours(command->cell, command->tocell) || !sushiMatrix[command->cell] ||
        !sushiMatrix[command->tocell]) {
        return log("a swap of %d and %d was left out", command->cell, command->tocell);
    }
    pickSushi = sushiMatrix[command->cell];
    targetSushi = sushiMatrix[command->tocell];
    swapSushi(true);
}

// Whether the other device has yet to say which of the marked colours surge. It may have been held up; to go
// on without its word would take from him here what he has earned there. With his next command, or after a
// long silence, nothing more is to come.
bool PlayLayer::awaitsSurges() {
    const auto* game = CGameData::getInstance();
    if (!game->isRealPvp || game->isMyTurn) {
        ticksWithoutWord = 0;
        return false;
    }
    std::array<bool, GemColour::all> isCleared{};
    for (int cell = 0; cell < board::cells; ++cell) {
        SushiSprite* gem = sushiMatrix[cell];
        if (gem && gem->getIsNeedRemove() && gem->isCountable)
            isCleared[static_cast<size_t>(gem->getImgIndex())] = true;
    }
    const auto asked = std::count(isCleared.begin(), isCleared.begin() + GemColour::energies, true);
    const auto& told = CommandData::getInstance()->percentRanQueue;
    const auto isTold = [&] { return std::ssize(told) + (isSureSurge ? 1 : 0) >= asked; };
    auto* duel = HelperPVP::getInstance();
    if (!isTold()) {
        isBoardSettled = m_isTouchEnable = false;
        duel->delayLogic(0);  // what has just come in
    }
    const bool isOver = isTold() || !duel->m_commandList.empty() || ticksWithoutWord >= longestWait;
    ticksWithoutWord = isOver ? 0 : ticksWithoutWord + 1;
    return !isOver && holdMarkedGems();
}

// Those that are on their way already do not count.
bool PlayLayer::holdMarkedGems() {
    bool holds = false;
    for (int cell = 0; cell < board::cells; ++cell) {
        SushiSprite* gem = sushiMatrix[cell];
        if (gem) gem->isHeld = gem->getIsNeedRemove() && !gem->isClearing;
        holds = holds || (gem && gem->isHeld);
    }
    if (holds) isBoardSettled = m_isTouchEnable = false;
    return holds;
}

// Whoever takes the turn over while an earned action is still to come fights another duel, or a false one.
// Our word then stands against his next action; in the first turns the server would believe whoever still
// acts.
void PlayLayer::PvpChangeTurn(Ref*) {
    log("PvpChangeTurn");
    const auto* game = CGameData::getInstance();
    if (game->isMyTurn && !isTurnSpent() && game->roundCount >= firstProtest)
        HelperPVP::getInstance()->reqFightEnd(true, "normal");
    displayEeaihuihe();
    rechangeRight();
    comboCount = 0;
    DisplayTurn(nullptr);
    CommandData::getInstance()->skillRanQueue = {};
    CommandData::getInstance()->percentRanQueue = {};
}

void PlayLayer::PVPWashingUpAllSushiSprite(Ref*) {
    CommandData::getInstance()->IsFreshTable = false;
    if (!isDueShuffle(HelperPVP::getInstance()->m_freshTableAction, sushiMatrix)) {
        log("a shuffle that is none, or not due, was left out");
        return;
    }
    tipStopLogic();
    IsOpenUpdateLogic(false);
    freshTableMap = HelperPVP::getInstance()->m_freshTableAction;
    SushiSpriteMoveAction();
    runAction(sequence(wait(1.7f), call([this] {
                           if (isFightActive) IsOpenUpdateLogic(true);
                       })));
}

void PlayLayer::SynPVPData(Ref*) {
    auto* duel = HelperPVP::getInstance();
    followReport(ownArmy, duel->m_myCardList);
    followReport(enemyMaster->army, duel->m_enemyCardList);
    updateALLUI();
    if (CommandData::getInstance()->IsFreshTable) post("cmd_rebulidtable");
}

// Both devices play the same battle: what the other one says about a card is a check, not news. It kills
// nobody, brings nobody back and ends no status, or a changed game would win by a word.
void PlayLayer::followReport(Army* army, std::vector<std::unique_ptr<CardSendData>>& sent) {
    if (sent.empty()) return;
    for (CardSprite* card : cardsOf(army)) {
        const auto told =
            std::ranges::find_if(sent, [card](const auto& one) { return one->arrayID == card->arrayID; });
        const bool isNamed = told != sent.end(), stands = card->isLive && card->getCurrentHp(true) > 0;
        if (!isNamed || !stands) {
            contradictions += isNamed != stands;
            continue;
        }
        CardSendData counted;
        counted.setCardSendData(card);
        if (counted == **told) continue;
        card->takeValues(**told, pointsToMend);
        counted.setCardSendData(card);
        ++(counted == **told ? corrections : contradictions);
    }
    sent.clear();
}
