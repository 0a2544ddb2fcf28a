// How battles start: the computer's strategy, the teams of the tutorial, and the places of the cards.
#include "BattleScreenFixture.h"
#include "CoreFight/AI.h"
#include "Numbers.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/scene/Scene.h"

using BattleStartTest = BattleScreenTest;

TEST_F(BattleStartTest, TheTypeOfFightDecidesHowTheComputerPlays) {
    struct Fight {
        const char* name;
        int type, arenaMode = 0;
        bool isAgainstBot = false;
        int computer;
    };
    const Fight fights[] = {
        {.name = "challenge room", .type = FightType::ChallengeRoom, .computer = AiType::LovesAttackGems},
        {.name = "city war", .type = FightType::CityWar, .computer = AiType::LovesAttackGems},
        {.name = "replay", .type = FightType::Replay, .computer = AiType::LovesAttackGems},
        {.name = "ladder, player", .type = FightType::Ladder, .computer = AiType::SparesAttackGems},
        {.name = "ladder, bot",
         .type = FightType::Ladder,
         .isAgainstBot = true,
         .computer = AiType::LovesAttackGems},
        {.name = "arena, computer",
         .type = FightType::Arena,
         .arenaMode = ArenaOpponent::Computer,
         .computer = AiType::LovesAttackGems},
        {.name = "arena, player",
         .type = FightType::Arena,
         .arenaMode = ArenaOpponent::Player,
         .computer = AiType::SparesAttackGems},
    };
    data->initTestData();
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.name);
        data->fightType = fight.type;
        data->arenaSubMode = fight.arenaMode;
        data->isPvpAiFight = fight.isAgainstBot;
        WeakPtr<PlayLayer> layer = PlayLayer::create();
        scene->addChild(layer);
        EXPECT_EQ(AI::getInstance()->aiType, fight.computer);
        EXPECT_TRUE(fight.isAgainstBot || data->isMyTurn);

        layer->removeFromParent();
        EXPECT_FALSE(data->isPvpAiFight) << "the next battle starts with the defaults";
        EXPECT_TRUE(data->isMyTurn);
        wait(0.1);
        EXPECT_FALSE(layer);
    }
}

TEST_F(BattleStartTest, TutorialBattlesHaveTheirOwnTeam) {
    data->initTestData();
    auto* scenes = SceneManager::getInctanse();
    Master* scripted = MaskLayer::getInstance()->tutorialMaster = owned(new Master);
    scripted->setArmy(owned(new Army));
    scripted->createArmy({"3_card"}, scripted->army, true);
    scenes->m_isNewBie = true;
    for (int lesson = 0; lesson < 8; ++lesson) {
        SCOPED_TRACE(lesson);
        scenes->m_newBieStep = lesson;
        PlayLayer* layer = PlayLayer::create();
        scene->addChild(layer);
        // The first lesson uses the player's four cards, and its script brings them to the board later.
        const bool isFirst = lesson == 0;
        EXPECT_EQ(layer->ownArmy->cards.size(), isFirst ? 4u : 1u);
        EXPECT_EQ(layer->ownArmy->cards[0]->getParent() == nullptr, isFirst);
        EXPECT_FALSE(shown("btn_SZ")) << "there is no button for the settings";
        layer->removeFromParent();
        wait(0.1);
    }
    scenes->m_isNewBie = false;
    scenes->m_newBieStep = 0;
    MaskLayer::getInstance()->dropScriptedTeam();
}

TEST_F(BattleScreenTest, AnOpponentsFavourUnlocksBonuses) {
    data->fightType = FightType::Ladder;
    const struct {
        int favour, attack, armour;
    } cases[] = {{0, 4, 2}, {1, 6, 2}, {2, 6, 5}};
    for (const auto& [favour, attack, armour] : cases) {
        data->initTestData();
        CardSprite* card = data->enemyMaster->army->cards.front();
        card->favor = favour;
        PlayLayer* layer = PlayLayer::create();
        scene->addChild(layer);
        EXPECT_EQ(card->getCurrentAttack(true), attack) << favour;
        EXPECT_EQ(card->getCurrentArror(true), armour) << favour;
        layer->removeFromParent();
        wait(0.1);
    }
}

TEST_F(BattleScreenTest, CardsStartInTheirSlots) {
    startBattle();
    const Vec2 towardsEnemy(150, 0);  // where a card moves for an attack
    for (size_t slot = 0; slot < 4; ++slot) {
        const int ownId = static_cast<int>(slot), enemyId = ownId + 4;
        EXPECT_EQ(own(slot)->tagID, ownId);
        EXPECT_EQ(own(slot)->originPosition, positionOfSlot(slot));
        EXPECT_EQ(own(slot)->attackPosition, positionOfSlot(slot) + towardsEnemy);
        EXPECT_EQ(enemy(slot)->tagID, enemyId);
        EXPECT_EQ(enemy(slot)->attackPosition, positionOfSlot(slot + 4) - towardsEnemy);
    }
}
