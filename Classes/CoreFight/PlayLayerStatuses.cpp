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

// Statuses such as poison: at the start of a turn, each one ends or takes effect again.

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

bool has(const CardSprite* card, const Debuff* status) {
    return std::count(card->debuffArray.begin(), card->debuffArray.end(), status) > 0;
}

}  // namespace

// At the start of a turn, each status of that side either ends or takes effect again.
void PlayLayer::turnOver() {
    tipTimer = 0;
    const auto* game = CGameData::getInstance();
    const bool isReported = game->isRealPvp && gameStage == BattleStage::OwnBegin;  // to the other device
    std::vector<buffsimple> changes;
    for (CardSprite* card : cardsOf(game->isMyTurn ? ownArmy : enemyMaster->army)) {
        if (!card) continue;
        const std::vector<Debuff*> statuses = card->debuffArray;
        for (Debuff* status : statuses) {
            if (!has(card, status)) continue;  // another status has removed it
            if (status->ISRelieve()) {
                if (isReported)
                    changes.push_back({.ArrayID = card->arrayID, .BuffID = status->type, .ISRelieve = true});
                card->endStatuses(status->type);
                continue;
            }
            const bool isNew = status->relieveChance == 0;
            if (isNew) status->relieveChance = reliefOf(card, status->type);
            status->addRelieve();
            if (!status->ISTrigger()) continue;
            if (isReported)
                changes.push_back({.ArrayID = card->arrayID, .BuffID = status->type, .ISTrigger = true});
            status->debuffLogic(card);
        }
    }
    if (!changes.empty()) {
        std::vector<buffsimple*> batch;
        for (buffsimple& change : changes) batch.push_back(&change);
        HelperPVP::getInstance()->fight_command_buffUpdate(batch);
    }
    updateALLUI();
    FightStatistics::getInstance()->resetData();
}

// Applies the status changes of the opponent's cards. Their device has drawn the random numbers.
void PlayLayer::updateBuffer(Ref*) {
    log("updateBuffer");
    auto changes = std::move(HelperPVP::getInstance()->m_buffList);
    HelperPVP::getInstance()->m_buffList.clear();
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
