#include <algorithm>
#include <utility>

#include "CoreFight/Board/FightStatistics.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/HelperPVP.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/Log.h"

// Statuses such as poison. When a turn begins, each status of that side either ends or takes effect again.
// Both are random, so in a duel, the device whose player has the turn reports the results to the other one.

namespace {

// The chance from the card's definition that it gets rid of a status, in percent.
int reliefOf(const CardSprite* card, int status) {
    switch (status) {
        case Status::Poison: return card->poison_defense;
        case Status::Firing: return card->burn_defense;
        case Status::Frozen: return card->frozen_defense;
        case Status::Silence: return card->silence_defense;
        case Status::Cirrus: return card->wrap_defense;
        case Status::Dizzy: return card->stun_defense;
        default: return 0;
    }
}

// Runs one turn of a status, and returns what has happened.
buffsimple runTurn(Debuff* status, CardSprite* card) {
    buffsimple change{.ArrayID = card->arrayID, .BuffID = status->type};
    change.ISRelieve = status->ISRelieve();
    if (change.ISRelieve) {
        card->endStatuses(status->type);
        return change;
    }
    const bool isFirstTurn = status->relieveChance == 0;
    if (isFirstTurn) status->relieveChance = reliefOf(card, status->type);
    status->addRelieve();  // from turn to turn, it becomes more likely that the status ends
    change.ISTrigger = status->ISTrigger();
    if (change.ISTrigger) status->debuffLogic(card);
    return change;
}

}  // namespace

// Called in the second stage of a turn, on the device that plays it. Runs all statuses of the side.
void PlayLayer::turnOver() {
    std::vector<buffsimple> changes;
    for (CardSprite* card : cardsOf(CGameData::getInstance()->isMyTurn ? ownArmy : enemyMaster->army)) {
        if (!card) continue;
        const std::vector<Debuff*> statuses = card->debuffArray;
        for (Debuff* status : statuses) {
            const bool isRemoved = std::ranges::count(card->debuffArray, status) == 0;  // by another status
            if (!isRemoved) changes.push_back(runTurn(status, card));
        }
    }
    std::erase_if(changes, [](const buffsimple& change) { return !change.ISRelieve && !change.ISTrigger; });
    std::vector<buffsimple*> report;
    for (buffsimple& change : changes) report.push_back(&change);
    if (!report.empty()) HelperPVP::getInstance()->fight_command_buffUpdate(report);

    tipTimer = 0;
    updateALLUI();
    FightStatistics::getInstance()->resetData();
}

// Handles "cmd_updatebuffer": repeats the changes of the opponent's cards that their device has reported.
void PlayLayer::updateBuffer(Ref*) {
    log("updateBuffer");
    const auto changes = std::exchange(HelperPVP::getInstance()->m_buffList, {});
    for (const auto& change : changes) {
        for (CardSprite* card : cardsOf(enemyMaster->army)) {
            if (!card || card->arrayID != change->ArrayID) continue;
            Debuff* status = card->getTargetBuffer(change->BuffID);
            if (!status) continue;
            if (change->ISRelieve) {
                card->endStatuses(status->type);
            } else if (change->ISTrigger) {
                status->debuffLogic(card);
            }
        }
    }
}
