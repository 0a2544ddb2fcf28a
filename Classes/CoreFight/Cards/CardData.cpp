/*
 * Prepares the values that a card has in battle. The constructors set defaults and, given a
 * record, bring in the definition and the player's level. `initDatafromLv` then looks up the
 * values of that level, so it has to come after them. Skills that grant bonuses go through
 * `runBonusSkill`, which lets `SkillManage` run them with this card as the caster. `createBBD`
 * stops there, while `createArmBBD` also adds the collected bonuses to the current values.
 */
#include "CoreFight/Cards/CardData.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"
#include "Tools/ParseData.h"

namespace {

// Returns the value of a level. The list starts with level 1, and levels outside it use the nearest value.
int atLevel(const std::vector<int>& values, int level) {
    // `std::clamp` needs a lower limit that is not above the upper one, so an empty list is
    // handled first. With the values 10, 20, 30, level 0 gives 10, level 2 gives 20 and level 9
    // gives 30.
    if (values.empty()) return 0;
    return values[static_cast<size_t>(std::clamp(level, 1, static_cast<int>(values.size())) - 1)];
}

}  // namespace

CardData::CardData()
    : beBuffData(std::make_unique<Message_BeBuffData>()), lastHurtData(std::make_unique<Message_Data>()) {
    CardData::initData();
}

CardData::CardData(CardBase* record) : CardData() {
    if (CardBase* definition = CGameData::getInstance()->getTargetIndexCardBase(record->id)) {
        // The definition comes first, because it overwrites level and favour too. If the id is
        // unknown, the defaults stay.
        CardData::setCardBase(definition);
        CardData::setmyselfData(record);
    }
}

CardData::~CardData() = default;

void CardData::initData() {
    f_maxmp = 5;
    mp = 0;
    initAttack = currentAttack = 7;
    currentArror = 5;
    isLive = true;
    type.push_back(GameMath::getInstance()->getRand(0, 5));  // until `setCardBase` sets the real colours
    skillEffectArray.clear();
    attackEffectArray.clear();
    skillEffectTimes.clear();
    attackEffectTimes.clear();
}

void CardData::initDatafromLv(bool withCityBonus) {
    isLive = true;
    currentAttack = atLevel(attack, lv);
    currentArror = atLevel(defense, lv);
    currentHp = atLevel(hp, lv);
    currentMagic = atLevel(maxmp, lv);  // despite its name, `maxmp` is not about energy (`mp`)
    if (withCityBonus && !CGameData::getInstance()->isRealPvp) addCityBonus();
    // Follows the city bonus so that it is included: 20 attack and a bonus of 5 make `initAttack`
    // 25.
    initAttack = currentAttack;
    maxHp = currentHp;
}

void CardData::addCityBonus() {
    CGameData* game = CGameData::getInstance();
    const CurentCityData* city = game->getTargetIndexCurentCityData(game->currentCityId);
    if (!city) return;
    const std::unique_ptr<CityBuff> bonus(game->getCityBuff(game->currentCityId, city->level));
    if (!bonus) return;
    currentAttack += bonus->attack;
    currentArror += bonus->defense;
    currentHp += bonus->hp;
    currentMagic += bonus->maxmp;
}

void CardData::initCurrentStrong() {
    currentStrong = currentArror + currentHp;
}

void CardData::addHurtNum(int amount) {
    hurtNumArray.push_back(amount);
}

// --- Bonuses. `runBonusSkill` adds them to `beBuffData`.

void CardData::runBonusSkill(SkillData* skill) {
    // One silent row is enough for the whole skill to run.
    const bool isBonus = std::ranges::any_of(skill->rows, &SkillCoreData::isSilent);
    if (!isBonus) return;
    auto* manager = SkillManage::getInstance();
    manager->setCaster(dynamic_cast<CardSprite*>(this));
    manager->runSkill(skill);
}

void CardData::createBBD() {
    // Favour 0 opens the first skill, favour 2 the first three. The `max` below keeps a negative
    // favour from giving `take` a negative count.
    const int openSkills = favor + 1;
    for (SkillData* skill : skillDataArray | std::views::take(std::max(openSkills, 0))) runBonusSkill(skill);
}

void CardData::createArmBBD(const std::string& flagId, bool fromCity, int level) {
    const CurentCityData* city =
        flagId.empty() ? nullptr : CGameData::getInstance()->getTargetIndexCurentCityData(flagId);
    if (!city) return;

    // Happens even if the card turns out not to belong to this city. For a card that does, the
    // loop at the end finds only what the flag's skills have added.
    beBuffData->beBuffArray.clear();  // the battle has already added up the earlier bonuses
    const bool isFromThisCity = camp == std::atoi(flagId.c_str());
    if (!isFromThisCity) return;
    const int openSkills = (fromCity ? city->reputationLevel : level) + 1;
    for (const std::string& key : city->teamSkills | std::views::take(std::max(openSkills, 0))) {
        SkillData* skill = ParseData::getInstance()->getSkillData(key);
        if (!skill) continue;
        runBonusSkill(skill);
        skill->release();
    }
    // `maxHp` follows when all bonuses have been added (PlayLayerArmies.cpp).
    for (const auto& bonus : beBuffData->beBuffArray) {
        currentAttack += bonus->addAttack;
        currentArror += bonus->addArror;
        currentHp += bonus->addHp;
        currentMagic += bonus->addMagic;
    }
}
