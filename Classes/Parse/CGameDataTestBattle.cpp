// Prepares the built-in test battle, which needs no server, and restores the player's data after it.
//
// Both sides play with the same four cards. A battle copies its cards from the player's cards and teams, so
// this lends the test cards to the player and adds a team.
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Parse/TestTables.h"

void CGameData::initTestData() {
    leaveTestData();  // removes the data of an earlier test battle
    testData = {cardConfig, skillConfig, languageConfig, myMaster->curTeamIndex};
    cardConfig = testCardTable();
    skillConfig = testSkillTable();
    if (languageConfig.empty()) languageConfig = testLanguageTable();
    for (const SkillEffectData& step : testAnimations()) {
        SkillEffectData*& known = skillEffectMap[step.effectId];
        if (!known) known = new SkillEffectData(step);
    }
    createAllCardData();

    const std::vector<std::string> ids{"1_card", "2_card", "3_card", "4_card"};
    for (const std::string& id : ids) {
        CardSprite* card = CardSprite::create(id, true);
        card->setCardBase(getTargetIndexCardBase(id));
        card->initDatafromLv(false);
        myMaster->cards.insert(testData->lent.size(),
                               card);  // before the player's own cards, which may have the same ids
        testData->lent.pushBack(card);
    }
    const RefPtr<Army> team = owned(new Army);
    testData->team = team;
    myMaster->createArmy(ids, team, true);
    myMaster->curTeamIndex = static_cast<int>(myMaster->teams.size());
    myMaster->teams.push_back(team);
    initMyteamCardData();

    enemyMaster->setArmy(owned(new Army));
    enemyMaster->nature.fill(500);  // many surges
    enemyMaster->createArmy(ids, enemyMaster->army, false);
}

void CGameData::leaveTestData() {
    const auto test = std::exchange(testData, {});
    if (!test) return;
    cardConfig = test->cards;
    skillConfig = test->skills;
    languageConfig = test->language;
    createAllCardData();
    for (CardSprite* card : test->lent) myMaster->cards.eraseObject(card);
    std::vector<RefPtr<Army>> own = myMaster->teams;
    std::erase(own, test->team);
    myMaster->curTeamIndex = test->teamIndex;
    myMaster->setTeams(own);
}
