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

// Duels: the clock, and the commands of the opponent's device. Every command is checked, because the other
// game may have been modified.

namespace {

constexpr int secondsPerTurn = 30, shownSeconds = 15, redSeconds = 5;
constexpr int longestWait = 40;  // ticks of the board, 0.2 s each
constexpr int firstClaimRound = 6;
constexpr Color3B calm{255, 251, 215}, hurried{255, 0, 0};

void show(Node* node, bool on) {
    if (node) node->setVisible(on);
}

// Checks a shuffle of the other device: the old board had no move, each cell gets a different gem, and the
// new board contains no run.
bool isValidShuffle(const std::map<std::string, int>& map, SushiSprite** gems) {
    std::array<bool, board::cells> seen{};
    board::Colours before{}, after{};
    std::transform(gems, gems + board::cells, before.begin(),
                   [](SushiSprite* gem) { return gem ? gem->getImgIndex() : board::none; });
    for (const auto& [key, source] : map) {
        const int cell = std::atoi(key.c_str());
        if (std::to_string(cell) != key || cell < 0 || cell >= board::cells || source < 0 ||
            source >= board::cells || !gems[source] || seen[static_cast<size_t>(source)]) {
            return false;
        }
        seen[static_cast<size_t>(source)] = true;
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
    curTimeNode->setVisible(pvpClock <= shownSeconds);
    curTimeText->setString(std::to_string(pvpClock));
    const bool isHurried = pvpClock > 0 && pvpClock <= redSeconds;
    curTimeText->setTextColor(isHurried ? hurried : calm);
    show(curTimeSpine, isHurried);
    if (!isHurried) return curTimeText->stopAllActions();
    AudioManager::getInstance()->PlaySound("battle_count_down.mp3", false);
    curTimeText->setScale(1.5f);
    curTimeText->setPositionY(curTimeText->getPositionY() - 5);
    curTimeText->runAction(together(scaleTo(0.5f, 1.f), moveBy(0.5f, {0, 5})));
}

// When the player's time is up, the computer finishes their turn. The opponent's clock stays at 0 until their
// device ends the turn.
void PlayLayer::updateTimer(float) {
    showClock();
    const bool isOwn = CGameData::getInstance()->isMyTurn;
    if (pvpClock <= 0 && !isOwn) return;
    --pvpClock;
    if (pvpClock > 0) return;
    AudioManager::getInstance()->PlaySound("battle_timeout.mp3", false);
    if (!isOwn) return;
    pvpClock = secondsPerTurn;
    finishTurnForPlayer();
}

// Makes a move for the player. If a skill waits for a pick, it is cancelled first. But if the skill has
// already had an effect, the computer picks a target for it instead.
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
    pvpClock = secondsPerTurn;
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

// --- Commands from the opponent's device

// True after the last action of a turn. The first action of a duel never earns an extra turn.
bool PlayLayer::isTurnSpent() const {
    return isActionOver && (isTurnPass || HelperPVP::getInstance()->m_isFirstAction);
}

// Checks whether the opponent may act: only in their turn, once, and again after earning an extra turn. The
// action starts the action stage of that turn, even if the device has not reported the stage.
bool PlayLayer::beginsHisAction() {
    const bool isOpponentsTurn = !CGameData::getInstance()->isMyTurn &&
                                 !HelperPVP::getInstance()->isTurnOurs && gameStage != BattleStage::EnemyEnd;
    if (isOpponentsTurn) changeGameStage(numberAsObject(BattleStage::EnemyAction));
    if (isOpponentsTurn && !isTurnSpent()) return true;
    log("ignored an action outside the opponent's turn");
    return false;
}

// Checks whether the opponent's card can cast. An invalid cast is ignored, but still uses up the action.
// Otherwise the opponent could stall the duel with invalid casts. The card may lack a little energy here,
// because a report of a surge may have arrived too late.
bool PlayLayer::beginsHisCast(CardSprite* caster) {
    if (!beginsHisAction()) return false;
    const bool isAble =
        caster && enemyMaster->army->ISAmryCard(caster) && caster->isLive && caster->isCanSkill;
    const int missing = isAble ? std::max(caster->getNeedCost(), 0) : 0;
    auto* skills = SkillManage::getInstance();
    if (!isAble || missing > energyToLend || !skills->mayAim(caster, skills->twoclickCardSprite)) {
        log("ignored a cast by a card that cannot cast");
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
        return log("ignored a swap of %d and %d", command->cell, command->tocell);
    }
    pickSushi = sushiMatrix[command->cell];
    targetSushi = sushiMatrix[command->tocell];
    swapSushi(true);
}

// True while the other device still has to report which of the marked colours surge. Without these reports,
// the opponent's cards would have less energy here than there. The wait ends with the opponent's next command
// or after a timeout.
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
    const auto colours = std::count(isCleared.begin(), isCleared.begin() + GemColour::energies, true);
    const auto& reports = CommandData::getInstance()->percentRanQueue;
    const auto isReported = [&] { return std::ssize(reports) + (isSureSurge ? 1 : 0) >= colours; };
    auto* duel = HelperPVP::getInstance();
    if (!isReported()) {
        isBoardSettled = m_isTouchEnable = false;
        duel->delayLogic(0);  // handles the commands that have just arrived
    }
    const bool isOver = isReported() || !duel->m_commandList.empty() || ticksWithoutWord >= longestWait;
    ticksWithoutWord = isOver ? 0 : ticksWithoutWord + 1;
    return !isOver && holdMarkedGems();
}

// Holds all marked gems whose removal has not started. False if there are none.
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

// The opponent's device starts its turn. If the player still has an action left, the two devices are out of
// sync, or the other one cheats. So this device claims the victory, and the server decides. It does so only
// from a certain round on, because in the first rounds the server would believe the player who continues to
// act.
void PlayLayer::PvpChangeTurn(Ref*) {
    log("PvpChangeTurn");
    const auto* game = CGameData::getInstance();
    if (game->isMyTurn && !isTurnSpent() && game->roundCount >= firstClaimRound)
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
    if (!isValidShuffle(HelperPVP::getInstance()->m_freshTableAction, sushiMatrix)) {
        log("ignored an invalid shuffle");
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

// Compares the cards with the report of the other device. Both devices play the same battle, so the reports
// only correct small differences. They never kill or revive a card or end a status. Otherwise a modified game
// could win by sending false reports.
void PlayLayer::followReport(Army* army, std::vector<std::unique_ptr<CardSendData>>& sent) {
    if (sent.empty()) return;
    for (CardSprite* card : cardsOf(army)) {
        const auto reported =
            std::ranges::find_if(sent, [card](const auto& one) { return one->arrayID == card->arrayID; });
        const bool isReported = reported != sent.end(),
                   isStanding = card->isLive && card->getCurrentHp(true) > 0;
        if (!isReported || !isStanding) {
            if (isReported != isStanding) ++contradictions;
            continue;
        }
        CardSendData values;
        values.setCardSendData(card);
        if (values == **reported) continue;
        card->takeValues(**reported, pointsToMend);
        values.setCardSendData(card);
        const bool isCorrected = values == **reported;
        ++(isCorrected ? corrections : contradictions);
    }
    sent.clear();
}
