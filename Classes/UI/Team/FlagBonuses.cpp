// The bonuses that the flag of a team grants to its cards.
#include "UI/Team/FlagBonuses.h"

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"

void recalculateWithFlag(CardSprite* card, Army* army, const std::string& flagCityId) {
    auto* game = CGameData::getInstance();
    card->initDatafromLv(game->ISOPenCityArmyBuff());
    if (!game->IsCityConquered(flagCityId)) return;
    // The bonuses are skills, which affect the skill manager's current army.
    auto* skills = SkillManage::getInstance();
    skills->setArmy(army, nullptr);
    constexpr int enemyCityLevel = 0;  // unused, because the city belongs to the player
    card->createArmBBD(flagCityId, /*isPlayersCity=*/true, enemyCityLevel);
    // The next change of the team replaces this army, so neither the manager nor its skills may keep it.
    skills->setArmy(nullptr, nullptr);
    skills->SynSkillArray();
}
