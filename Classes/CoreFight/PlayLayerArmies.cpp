#include <algorithm>
#include <ranges>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/BeBuffData.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/NoviceGuide/MaskLayer.h"

// Creates the two sides of a battle with their bonuses and triggers.

namespace {

// Saves the levels of the cards by slot. `Master(Master*)` needs them to build its own copies of the cards.
void noteLevels(Master* side) {
    side->cardLevels.assign(Army::slots, 0);
    if (!side->army) return;
    for (const CardSprite* card : side->army->cards) {
        if (card->arrayID >= 0 && card->arrayID < Army::slots)
            side->cardLevels[static_cast<size_t>(card->arrayID)] = card->lv;
    }
}

// Grants the card's bonuses again. They depend on its favour, which may have changed since the army was
// built.
void renewBonuses(CardSprite* card) {
    ShareBBD::getInstance()->forgetCard(card);
    card->beBuffData->beBuffArray.clear();
    card->createBBD();
}

// Favour limits the skills only for the player's own heroes. Drafted and lent heroes, and those of scripted
// battles and challenge rooms, have all of their skills.
void installTriggers(const Army* army) {
    if (!army) return;
    auto* skills = SkillManage::getInstance();
    const bool countsFavour =
        army->ownedByPlayer && !isNoviceBattle() && CGameData::getInstance()->fightType != FightType::Arena;
    for (CardSprite* card : army->cards) {
        const auto& all = card->skillDataArray;
        const int known = countsFavour ? card->favor + 1 : static_cast<int>(all.size());
        for (SkillData* skill : all | std::views::take(std::max(known, 0))) {
            skills->createSkill(skill);
            for (const SkillCoreData* row : skill->rows) {
                if (row->logicStage != Logic::InstallTrigger) continue;
                skills->setCaster(card);
                skills->runTriggerSkill(skill);
            }
        }
    }
}

}  // namespace

void PlayLayer::setCreateMaster() {
    auto* game = CGameData::getInstance();
    if (game->specialMaster) noteLevels(game->specialMaster);
    ownMaster = owned(new Master(game->specialMaster ? game->specialMaster : game->myMaster));
    enemyMaster = game->enemyMaster.get();

    const Master* scripted = isNoviceBattle() ? MaskLayer::getInstance()->tutorialMaster.get() : nullptr;
    ownArmy = scripted && !lesson().isStaged ? scripted->army : ownMaster->army;
    if (game->arenaFightReady && !isNoviceBattle()) {
        ownArmy = ownMaster->arenaArmy;
        for (CardSprite* card : ownArmy->cards) {
            card->lv = game->arenaCardLv;
            card->favor = game->arenaCardFavor;
            card->initDatafromLv(false);
            card->updateCardDataUI();
        }
    }
}

void PlayLayer::createArmy() {
    auto* game = CGameData::getInstance();
    auto enter = [this](Army* army, bool withCityBonus, int firstPlace) {
        for (CardSprite* card : army->cards) {
            card->reset();
            renewBonuses(card);
            if (withCityBonus) card->initDatafromLv(true);
            card->standAt(firstPlace + card->arrayID);
            placeCard(card);
        }
    };
    enter(ownArmy, game->ISOPenCityArmyBuff(), 0);
    myCardCount = static_cast<int>(ownArmy->cards.size());

    if (!enemyMaster->army) enemyMaster->setArmy(owned(new Army));
    if (!game->isRealPvp && game->isTestFight) {
        enemyMaster->createArmy({"1_card", "2_card", "3_card", "4_card"}, enemyMaster->army, false);
    }
    enter(enemyMaster->army, game->ISOPenCityEnemyBuff(), Army::slots);

    auto* skills = SkillManage::getInstance();
    skills->setArmy(ownArmy, enemyMaster->army);
    skills->SynSkillArray(true);
    // In this order: the bonuses of the flags come on top of those that the cards share, and they can raise
    // the hit points above `maxHp`.
    createArmyBBD();
    createFlogBBD();
    for (Army* army : {ownArmy, enemyMaster->army}) {
        for (CardSprite* card : army->cards) card->maxHp = std::max(card->maxHp, card->currentHp);
        army->updateALLCardUI();
    }
    copySushi = std::make_unique<CopySushi>();
    ShareBBD::getInstance()->resetShareBBD();
}

// Applies the bonuses that cards share with others. The lists also contain bonuses from teams on other
// screens, so only those of cards in this battle count.
void PlayLayer::createArmyBBD() {
    auto* shared = ShareBBD::getInstance();
    for (const auto& records : {shared->myBeBuffArray, shared->enemyBeBuffArray}) {
        for (const auto& record : records) {
            for (Army* army : {ownArmy, enemyMaster->army}) {
                if (!record->ownerCard || !army->ISAmryCard(record->ownerCard)) continue;
                for (CardSprite* card : army->cards) {
                    if (record->isFor(card)) card->beBuffData->beBuffArray.push_back(record);
                }
            }
        }
    }
    updateArmyBBD();
    shared->resetShareBBD();
}

// Applies the bonuses of the army flags. The player's flag works only if they have conquered its city.
void PlayLayer::createFlogBBD() {
    auto* game = CGameData::getInstance();
    std::string flag;
    const Master* own = game->myMaster;
    const auto team = static_cast<size_t>(own->curTeamIndex);
    if (own->curTeamIndex >= 0 && team < own->teams.size()) flag = own->teams[team]->name;
    if (game->fightType == FightType::Arena) flag = game->arenaTeamIndex;
    if (game->IsCityConquered(flag)) {
        for (CardSprite* card : ownArmy->cards) card->createArmBBD(flag, true, 0);
    }
    for (CardSprite* card : enemyMaster->army->cards) {
        card->createArmBBD(enemyMaster->army->name, false, enemyMaster->teamIndexLv);
    }
}

void PlayLayer::updateArmyBBD() {
    for (Army* army : {ownArmy, enemyMaster->army}) {
        for (CardSprite* card : army->cards) {
            card->beBuffData->synBeBuffData();
            card->beBuffData->updateMaxBeBuffData();
        }
    }
}

void PlayLayer::createArmyTrigger() {
    installTriggers(ownArmy);
    installTriggers(enemyMaster->army);
    SkillManage::getInstance()->reset();
    SkillManage::getInstance()->resetLockStage();
    updateALLUI();
}
