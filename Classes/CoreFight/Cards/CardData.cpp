#include "CoreFight/Cards/CardData.h"

#include <algorithm>
#include <cstdlib>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"
#include "Tools/ParseData.h"

namespace {

// Returns the value of a level. The list starts with level 1, and levels outside it use the nearest value.
int atLevel(const std::vector<int>& values, int level) {
    if (values.empty()) return 0;
    return values[static_cast<size_t>(std::clamp(level, 1, static_cast<int>(values.size())) - 1)];
}

}  // namespace

CardData::CardData()
    : lastHurtData(std::make_unique<Message_Data>()), beBuffData(std::make_unique<Message_BeBuffData>()) {
    CardData::initData();
}

CardData::CardData(CardBase* record) : CardData() {
    if (CardBase* definition = CGameData::getInstance()->getTargetIndexCardBase(record->id)) {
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
    type.push_back(GameMath::getInstance()->getRand(0, 5));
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
    currentMagic = atLevel(maxmp, lv);

    CGameData* game = CGameData::getInstance();
    if (withCityBonus && !game->isRealPvp) {
        if (CurentCityData* city = game->getTargetIndexCurentCityData(game->currentCityId)) {
            if (std::unique_ptr<CityBuff> bonus{game->getCityBuff(game->currentCityId, city->level)}) {
                currentAttack += bonus->attack;
                currentArror += bonus->defense;
                currentHp += bonus->hp;
                currentMagic += bonus->maxmp;
            }
        }
    }
    initAttack = currentAttack;
    maxHp = currentHp;
}

void CardData::initCurrentStrong() {
    currentStrong = currentArror + currentHp;
}

void CardData::addHurtNum(int amount) {
    hurtNumArray.push_back(amount);
}

void CardData::runBonusSkill(SkillData* data) {
    bool grantsBonus =
        std::any_of(data->rows.begin(), data->rows.end(), [](SkillCoreData* row) { return row->isSilent(); });
    if (grantsBonus) SkillManage::getInstance()->runSkill(data);
}

void CardData::createBBD() {
    SkillManage::getInstance()->setCaster(dynamic_cast<CardSprite*>(this));
    for (int i = 0; i < static_cast<int>(skillDataArray.size()) && i <= favor; ++i) {
        runBonusSkill(skillDataArray[static_cast<size_t>(i)]);
    }
}

void CardData::createArmBBD(const std::string& flagId, bool fromCity, int level) {
    CurentCityData* city =
        flagId.empty() ? nullptr : CGameData::getInstance()->getTargetIndexCurentCityData(flagId);
    if (!city) return;

    SkillManage::getInstance()->setCaster(dynamic_cast<CardSprite*>(this));
    beBuffData->beBuffArray.clear();
    if (camp == std::atoi(flagId.c_str())) {
        int flagLevel = fromCity ? city->reputationLevel : level;
        int skills = std::min(flagLevel + 1, static_cast<int>(city->teamSkills.size()));
        for (int i = 0; i < skills; ++i) {
            SkillData* data =
                ParseData::getInstance()->getSkillData(city->teamSkills[static_cast<size_t>(i)]);
            if (!data) continue;
            runBonusSkill(data);
            data->release();
        }
    }
    for (const auto& bonus : beBuffData->beBuffArray) {  // filled by `runBonusSkill`
        currentAttack += bonus->addAttack;
        currentArror += bonus->addArror;
        currentHp += bonus->addHp;
        currentMagic += bonus->addMagic;
    }
}
