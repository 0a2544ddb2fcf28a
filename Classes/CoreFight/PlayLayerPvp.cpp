#include <algorithm>
#include <array>
#include <cstdlib>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSendData.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"

// Duels against another player. Both devices play the whole battle. The device of the player whose turn it is
// sends each action, and the other device repeats it. Every command from the opponent is checked, because
// their game may have been modified.

namespace {

// Checks a shuffle of the other device: the old board had no move, each cell gets a different gem, and the
// new board contains no match.
bool isValidShuffle(const std::map<std::string, int>& map, SushiSprite** gems) {
    std::array<bool, board::cells> isMoved{};
    board::Colours before{}, after{};
    std::transform(gems, gems + board::cells, before.begin(),
                   [](SushiSprite* gem) { return gem ? gem->getImgIndex() : board::none; });
    const auto isCell = [](int cell) { return cell >= 0 && cell < board::cells; };
    for (const auto& [key, source] : map) {
        const int cell = std::atoi(key.c_str());
        if (std::to_string(cell) != key || !isCell(cell) || !isCell(source)) return false;
        if (!gems[source] || isMoved[static_cast<size_t>(source)]) return false;
        isMoved[static_cast<size_t>(source)] = true;
        after[static_cast<size_t>(cell)] = before[static_cast<size_t>(source)];
    }
    if (map.size() != board::cells || !board::possibleSwaps(before).empty()) return false;
    for (int cell = 0; cell < board::cells; ++cell) {
        if (board::matchAt(after, cell)) return false;
    }
    return true;
}

}  // namespace

// Tells the server that this device is still connected.
void PlayLayer::heartbeat(float) {
    HelperPVP::getInstance()->send_heartcheck();
}

bool PlayLayer::isOpponentsDeviceActing() const {
    const auto* game = CGameData::getInstance();
    return game->isRealPvp && !game->isMyTurn;
}

// --- The opponent's actions

// Repeats a swap. An invalid swap uses up the action, too. Otherwise the opponent could stall the duel with
// invalid swaps.
void PlayLayer::MoveCell(Ref*) {
    const auto* command = CommandData::getInstance();
    if (CGameData::getInstance()->isRealPvp) {
        if (!beginsOpponentsAction()) return;
        changeRightStart();
    }
    const bool isValid = board::areNeighbours(command->cell, command->tocell) && sushiMatrix[command->cell] &&
                         sushiMatrix[command->tocell];
    if (!isValid) return log("ignored a swap of %d and %d", command->cell, command->tocell);
    pickSushi = sushiMatrix[command->cell];
    targetSushi = sushiMatrix[command->tocell];
    constexpr bool isRemoteMove = true;
    swapSushi(isRemoteMove);
}

// Starts the opponent's action stage, even if their device has not reported it yet. False if the opponent
// cannot act now: they act only in their turn, once, and again after earning an extra turn.
bool PlayLayer::beginsOpponentsAction() {
    // `isTurnOurs` stays true until the opponent's device has started its turn. Before that, only late
    // actions from its last turn can arrive.
    const bool isOpponentsTurn = !CGameData::getInstance()->isMyTurn &&
                                 !HelperPVP::getInstance()->isTurnOurs && gameStage != BattleStage::EnemyEnd;
    if (isOpponentsTurn) changeGameStage(numberAsObject(BattleStage::EnemyAction));
    if (isOpponentsTurn && !isTurnSpent()) return true;
    log("ignored an action outside the opponent's turn");
    return false;
}

// Checks whether the opponent's card can cast. An invalid cast uses up the action, too. The card may lack a
// little energy here, because the report of a surge can arrive too late.
bool PlayLayer::beginsOpponentsCast(CardSprite* caster) {
    if (!beginsOpponentsAction()) return false;
    auto* skills = SkillManage::getInstance();
    const bool isAble =
        caster && enemyMaster->army->ISAmryCard(caster) && caster->isLive && caster->isCanSkill;
    const int missingEnergy = isAble ? std::max(caster->getNeedCost(), 0) : 0;
    if (!isAble || missingEnergy > energyToleranceLeft ||
        !skills->mayAim(caster, skills->twoclickCardSprite)) {
        log("ignored a cast by a card that cannot cast");
        changeRightStart();
        return false;
    }
    energyToleranceLeft -= missingEnergy;
    return true;
}

// --- Surges in the opponent's turn

// A surge doubles the energy of a colour. The device whose player acts draws whether that happens, and
// reports it for each colour that it clears. Until these reports have arrived, this device holds the marked
// gems. Otherwise the opponent's cards would have less energy here than there. The wait also ends with any
// other command of the opponent, or after a timeout.

// Called in every tick with marked gems. True if they have to wait.
bool PlayLayer::waitForSurges() {
    constexpr int longestWait = 40;  // 8 seconds
    auto* duel = HelperPVP::getInstance();
    if (!areSurgesReported()) {
        isBoardSettled = m_isTouchEnable = false;  // the commands that need a settled board have to wait
        duel->delayLogic(0);                       // reads reports that have just arrived
    }
    const bool isOver =
        areSurgesReported() || !duel->m_commandList.empty() || ticksAwaitingSurges >= longestWait;
    ticksAwaitingSurges = isOver ? 0 : ticksAwaitingSurges + 1;
    return !isOver && holdMarkedGems();
}

// True if there is a report for every colour among the marked gems, or if none is needed.
bool PlayLayer::areSurgesReported() const {
    if (!isOpponentsDeviceActing()) return true;
    std::array<bool, GemColour::all> isCleared{};
    for (int cell = 0; cell < board::cells; ++cell) {
        SushiSprite* gem = sushiMatrix[cell];
        if (gem && gem->getIsNeedRemove() && gem->isCountable)
            isCleared[static_cast<size_t>(gem->getImgIndex())] = true;
    }
    const auto colours = std::count(isCleared.begin(), isCleared.begin() + GemColour::energies, true);
    const int certainSurges = isSureSurge ? 1 : 0;  // these are neither drawn nor reported
    return std::ssize(CommandData::getInstance()->percentRanQueue) + certainSurges >= colours;
}

// Holds all marked gems whose removal has not started. False if there are none.
bool PlayLayer::holdMarkedGems() {
    for (int cell = 0; cell < board::cells; ++cell) {
        SushiSprite* gem = sushiMatrix[cell];
        if (gem) gem->isHeld = gem->getIsNeedRemove() && !gem->isClearing;
    }
    const bool holdsGems = hasHeldGems();
    if (holdsGems) isBoardSettled = m_isTouchEnable = false;
    return holdsGems;
}

// --- The opponent's turn starts

// Handles "cmd_pvpchangeturn". `HelperPVP` changes `isMyTurn` only after this call.
void PlayLayer::PvpChangeTurn(Ref*) {
    log("PvpChangeTurn");
    claimVictoryIfOutOfTurn();
    endTurn();
    DisplayTurn();
    CommandData::getInstance()->skillRanQueue = {};
    CommandData::getInstance()->percentRanQueue = {};
}

// If the player still has an action left, the two devices are out of sync, or the opponent cheats. The server
// then decides who has won. In the first rounds, it would believe the player who continues to act, so this
// device does not claim the victory there.
void PlayLayer::claimVictoryIfOutOfTurn() {
    constexpr int firstClaimRound = 6;
    const auto* game = CGameData::getInstance();
    if (game->isMyTurn && !isTurnSpent() && game->roundCount >= firstClaimRound)
        HelperPVP::getInstance()->reqFightEnd(true, "normal");
}

// --- Shuffles and reports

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
    callAfter(1.7f, [this] {
        if (isFightActive) IsOpenUpdateLogic(true);
    });
}

// Compares the cards with the last report of the other device.
void PlayLayer::SynPVPData(Ref*) {
    auto* duel = HelperPVP::getInstance();
    followReport(ownArmy, duel->m_myCardList);
    followReport(enemyMaster->army, duel->m_enemyCardList);
    updateALLUI();
    if (CommandData::getInstance()->IsFreshTable) post("cmd_rebulidtable");
}

// Both devices play the same battle, so the reports only correct small differences. They never kill or revive
// a card or end a status. Otherwise a modified game could win by sending false reports.
void PlayLayer::followReport(Army* army, std::vector<std::unique_ptr<CardSendData>>& sent) {
    if (sent.empty()) return;
    for (CardSprite* card : cardsOf(army)) {
        const auto reported =
            std::ranges::find_if(sent, [card](const auto& one) { return one->arrayID == card->arrayID; });
        const bool isReported = reported != sent.end();
        const bool isStanding = card->isLive && card->getCurrentHp(true) > 0;
        if (isReported != isStanding) ++contradictions;
        if (!isReported || !isStanding) continue;
        CardSendData values;
        values.setCardSendData(card);
        if (values == **reported) continue;
        card->takeValues(**reported, correctionPointsLeft);
        values.setCardSendData(card);
        const bool isCorrected = values == **reported;
        ++(isCorrected ? corrections : contradictions);
    }
    sent.clear();
}
