// Prepares the built-in test battle, which needs no server, and restores the player's data after it.
//
// Both sides play with the same four cards. A battle copies its cards from the player's cards and teams, so
// the player temporarily gets the test cards and a team of them.
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Parse/TestTables.h"

namespace {

const std::vector<std::string> cardIds{"1_card", "2_card", "3_card", "4_card"};

// The steps stay in the map after the battle, because cards point at them.
void addTestAnimations(std::map<std::string, SkillEffectData*>& steps) {
    for (const SkillEffectData& step : testAnimations()) {
        SkillEffectData*& known = steps[step.effectId];
        if (!known) known = new SkillEffectData(step);
    }
}

CardSprite* createCard(const CardBase* definition) {
    CardSprite* card = CardSprite::create(definition->id, true);
    card->setCardBase(definition);
    card->initDatafromLv(false);
    return card;
}

// Lends the player the test cards. They come first, because the player's own cards may have the same ids.
RefVector<CardSprite> lendCards(Master& player) {
    RefVector<CardSprite> lent;
    for (const std::string& id : cardIds) {
        lent.pushBack(createCard(CGameData::getInstance()->getTargetIndexCardBase(id)));
    }
    for (size_t i = 0; i < lent.size(); ++i) player.cards.insert(i, lent[i]);
    return lent;
}

// Lends the player a team of test cards, and selects it.
Army* lendTeam(Master& player) {
    const RefPtr<Army> team = owned(new Army);
    player.createArmy(cardIds, team, /*isOwnSide=*/true);
    player.curTeamIndex = static_cast<int>(player.teams.size());
    player.teams.push_back(team);
    player.fightWithCurrentTeam();
    return team;
}

// Every battle creates its own enemy, so the enemy needs no clean-up.
void prepareEnemy(Master* enemy) {
    constexpr int masteryForManySurges = 500;
    enemy->nature.fill(masteryForManySurges);
    enemy->setArmy(owned(new Army));
    enemy->createArmy(cardIds, enemy->army, /*isOwnSide=*/false);
}

}  // namespace

void CGameData::initTestData() {
    leaveTestData();  // removes the data of an earlier test battle
    testData = TestData{.cards = cardConfig,
                        .skills = skillConfig,
                        .language = languageConfig,
                        .teamIndex = myMaster->curTeamIndex};
    cardConfig = testCardTable();
    skillConfig = testSkillTable();
    const bool hasTexts = !languageConfig.empty();  // the texts of the server fit the test battle, too
    if (!hasTexts) languageConfig = testLanguageTable();
    addTestAnimations(skillEffectMap);
    createAllCardData();

    testData->lent = lendCards(*myMaster);
    testData->team = lendTeam(*myMaster);
    prepareEnemy(enemyMaster);
}

void CGameData::leaveTestData() {
    const auto test = std::exchange(testData, {});
    if (!test) return;
    cardConfig = test->cards;
    skillConfig = test->skills;
    languageConfig = test->language;
    createAllCardData();
    for (CardSprite* card : test->lent) myMaster->cards.eraseObject(card);
    std::erase(myMaster->teams, test->team);
    myMaster->curTeamIndex = test->teamIndex;
    myMaster->fightWithCurrentTeam();
}
