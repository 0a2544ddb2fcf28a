#include <algorithm>
#include <memory>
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

// Creates the two sides of a battle, in this order:
//
// 1. `setCreateMaster` chooses the players and their armies.
// 2. `createArmy` puts the cards on the field, then adds the bonuses that cards and army flags grant ("BBD").
// 3. `createArmyTrigger` installs the skills that wait for an event ("triggers").

namespace {

// Saves the levels of a lent team by slot, because `Master(Master*)` builds new cards from these levels.
void saveCardLevels(Master* lender) {
    lender->cardLevels.assign(Army::slots, 0);
    for (const CardSprite* card : cardsOf(lender->army)) {
        const bool hasSlot = card->arrayID >= 0 && card->arrayID < Army::slots;
        if (hasSlot) lender->cardLevels[static_cast<size_t>(card->arrayID)] = card->lv;
    }
}

// Grants the card's bonuses again. They depend on its favour, which may have changed since the army was
// built.
void renewBonuses(CardSprite* card) {
    ShareBBD::getInstance()->forgetCard(card);
    card->beBuffData->beBuffArray.clear();
    card->createBBD();
}

// A card that a player owns starts with one skill, and learns another one with each level of favour. All
// other cards know all of their skills. So do all cards in lessons and in the arena.
int countKnownSkills(const CardSprite* card, const Army* army) {
    const bool needsFavour =
        army->ownedByPlayer && !isNoviceBattle() && CGameData::getInstance()->fightType != FightType::Arena;
    const int all = static_cast<int>(card->skillDataArray.size());
    return needsFavour ? std::clamp(card->favor + 1, 0, all) : all;
}

// Gives a bonus to all cards that it is for, if one of the army's own cards grants it.
void grant(const std::shared_ptr<BeBuffData>& bonus, Army* army) {
    if (!bonus->ownerCard || !army->ISAmryCard(bonus->ownerCard)) return;
    for (CardSprite* card : army->cards) {
        if (bonus->isFor(card)) card->beBuffData->beBuffArray.push_back(bonus);
    }
}

void installTriggers(const Army* army) {
    if (!army) return;
    const auto installsTrigger = [](const SkillCoreData* row) {
        return row->logicStage == Logic::InstallTrigger;
    };
    auto* skills = SkillManage::getInstance();
    for (CardSprite* card : army->cards) {
        for (SkillData* skill : card->skillDataArray | std::views::take(countKnownSkills(card, army))) {
            if (std::ranges::none_of(skill->rows, installsTrigger)) continue;
            skills->setCaster(card);
            skills->runTriggerSkill(skill);
        }
    }
}

// The id of the player's army flag, which is also the id of its city. Empty if the team has none.
std::string flagOfPlayer() {
    const auto* game = CGameData::getInstance();
    if (game->fightType == FightType::Arena) return game->arenaTeamIndex;
    const Master* player = game->myMaster;
    const bool hasTeam = player->curTeamIndex >= 0 && player->curTeamIndex < std::ssize(player->teams);
    return hasTeam ? player->teams[static_cast<size_t>(player->curTeamIndex)]->name : "";
}

}  // namespace

// Chooses the players of both sides, and the army of the own one. `createArmy` later puts the cards on the
// field.
void PlayLayer::setCreateMaster() {
    auto* game = CGameData::getInstance();
    Master* lender = game->specialMaster;  // a challenge room can lend the player a team
    if (lender) saveCardLevels(lender);
    // A copy, because the battle changes it.
    ownMaster = owned(new Master(lender ? lender : game->myMaster.get()));
    ownArmy = chooseOwnArmy();
    enemyMaster = game->enemyMaster.get();
}

Army* PlayLayer::chooseOwnArmy() {
    const auto* game = CGameData::getInstance();
    if (isNoviceBattle()) {
        // The first lesson is staged and uses the player's team; the others bring their own team.
        const Master* scripted = MaskLayer::getInstance()->tutorialMaster;
        return scripted && !lesson().isStaged ? scripted->army : ownMaster->army;
    }
    const bool usesDraftedTeam = game->arenaFightReady;
    if (!usesDraftedTeam) return ownMaster->army;
    for (CardSprite* card : ownMaster->arenaArmy->cards) {  // they all have the same level and favour
        constexpr bool withCityBonus = false;
        card->lv = game->arenaCardLv;
        card->favor = game->arenaCardFavor;
        card->initDatafromLv(withCityBonus);
        card->updateCardDataUI();
    }
    return ownMaster->arenaArmy;
}

void PlayLayer::createArmy() {
    auto* game = CGameData::getInstance();
    enterField(ownArmy, game->ISOPenCityArmyBuff());
    if (!enemyMaster->army) enemyMaster->setArmy(owned(new Army));
    if (game->isTestFight && !game->isRealPvp) {
        constexpr bool isOwnSide = false;
        enemyMaster->createArmy({"1_card", "2_card", "3_card", "4_card"}, enemyMaster->army, isOwnSide);
    }
    enterField(enemyMaster->army, game->ISOPenCityEnemyBuff());

    auto* skills = SkillManage::getInstance();
    skills->setArmy(ownArmy, enemyMaster->army);
    skills->SynSkillArray();
    createArmyBBD();
    createFlogBBD();  // must be second, because it empties the lists that `createArmyBBD` sums up
    for (Army* army : {ownArmy, enemyMaster->army}) {
        for (CardSprite* card : army->cards) card->maxHp = std::max(card->maxHp, card->currentHp);
        army->updateALLCardUI();
    }
}

void PlayLayer::enterField(Army* army, bool withCityBonus) {
    const int firstPlace = army == ownArmy ? 0 : Army::slots;
    for (CardSprite* card : army->cards) {
        card->reset();
        renewBonuses(card);
        // The card already has the values of its level. This calculates them again with the city's bonus.
        if (withCityBonus) card->initDatafromLv(withCityBonus);
        card->standAt(firstPlace + card->arrayID);
        placeCard(card);
    }
}

// Gives each card the bonuses that cards of this battle grant to others. `ShareBBD` also contains bonuses of
// teams on other screens, which do not count.
void PlayLayer::createArmyBBD() {
    auto* shared = ShareBBD::getInstance();
    for (const auto& bonuses : {shared->myBeBuffArray, shared->enemyBeBuffArray}) {
        for (const auto& bonus : bonuses) {
            grant(bonus, ownArmy);
            grant(bonus, enemyMaster->army);
        }
    }
    updateArmyBBD();
    shared->resetShareBBD();
}

void PlayLayer::updateArmyBBD() {
    for (Army* army : {ownArmy, enemyMaster->army}) {
        for (CardSprite* card : army->cards) {
            card->beBuffData->synBeBuffData();
            card->beBuffData->updateMaxBeBuffData();
        }
    }
}

// Applies the bonuses of the army flags. The player's flag works only if they have conquered its city.
void PlayLayer::createFlogBBD() {
    const std::string flag = flagOfPlayer();
    if (CGameData::getInstance()->IsCityConquered(flag)) {
        constexpr int unusedLevel = 0;  // the player's flag has the level of its city
        constexpr bool fromCity = true;
        for (CardSprite* card : ownArmy->cards) card->createArmBBD(flag, fromCity, unusedLevel);
    }
    const Army* enemies = enemyMaster->army;
    for (CardSprite* card : enemies->cards) {
        constexpr bool fromCity = false;
        card->createArmBBD(enemies->name, fromCity, enemyMaster->teamIndexLv);
    }
}

// Installing a trigger runs a skill row, so the running skill and its locks are reset afterwards.
void PlayLayer::createArmyTrigger() {
    installTriggers(ownArmy);
    installTriggers(enemyMaster->army);
    SkillManage::getInstance()->reset();
    SkillManage::getInstance()->resetLockStage();
    updateALLUI();
}
