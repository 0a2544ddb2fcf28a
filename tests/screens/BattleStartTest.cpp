// How battles start: the computer's strategy, the teams of the tutorial, the bonuses of the cards, and their
// places.
#include "BattleScreenFixture.h"
#include "CoreFight/AI.h"
#include "Numbers.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/scene/Scene.h"

class BattleStartTest : public BattleScreenTest {
protected:
    // Opens only the battle screen. `startBattle` also starts the test fight and waits for the first turn.
    PlayLayer* openBattle() {
        PlayLayer* layer = PlayLayer::create();
        scene->addChild(layer);
        return layer;
    }
    static void close(PlayLayer* layer) {
        layer->removeFromParent();
        wait(0.1);  // the screen is deleted at the end of the frame
    }
};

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
        const WeakPtr<PlayLayer> layer = openBattle();
        EXPECT_EQ(AI::getInstance()->aiType, fight.computer);
        const bool isFirstTurnRandom = fight.isAgainstBot;
        EXPECT_TRUE(data->isMyTurn || isFirstTurnRandom);

        // The next battle starts with the defaults.
        close(layer);
        EXPECT_FALSE(layer);
        EXPECT_FALSE(data->isPvpAiFight);
        EXPECT_TRUE(data->isMyTurn);
    }
}

TEST_F(BattleStartTest, TutorialBattlesHaveTheirOwnTeam) {
    data->initTestData();
    auto* scenes = SceneManager::getInctanse();
    Master* scripted = MaskLayer::getInstance()->tutorialMaster = owned(new Master);
    scripted->setArmy(owned(new Army));
    scripted->createArmy({"3_card"}, scripted->army, true);
    scenes->m_isNewBie = true;
    constexpr int lessons = 8;
    for (int lesson = 0; lesson < lessons; ++lesson) {
        SCOPED_TRACE(lesson);
        scenes->m_newBieStep = lesson;
        PlayLayer* layer = openBattle();
        // The first lesson uses the player's four cards, and its script brings them to the board later.
        const bool isFirst = lesson == 0;
        EXPECT_EQ(layer->ownArmy->cards.size(), isFirst ? 4u : 1u);
        EXPECT_EQ(layer->ownArmy->cards[0]->getParent() == nullptr, isFirst);
        EXPECT_FALSE(shown("btn_SZ")) << "there is no button for the settings";
        close(layer);
    }
    scenes->m_isNewBie = false;
    scenes->m_newBieStep = 0;
    MaskLayer::getInstance()->dropScriptedTeam();
}

// The card has 4 attack and 2 armour. Level 1 adds 2 attack, and level 2 also adds 3 armour.
TEST_F(BattleStartTest, FavourLevelsGiveAnOpponentsCardBonuses) {
    data->fightType = FightType::Ladder;
    const struct {
        int favour, attack, armour;
    } cases[] = {{.favour = 0, .attack = 4, .armour = 2},
                 {.favour = 1, .attack = 6, .armour = 2},
                 {.favour = 2, .attack = 6, .armour = 5}};
    for (const auto& [favour, attack, armour] : cases) {
        data->initTestData();
        CardSprite* card = data->enemyMaster->army->cards.front();
        card->favor = favour;
        PlayLayer* layer = openBattle();
        EXPECT_EQ(card->getCurrentAttack(true), attack) << favour;
        EXPECT_EQ(card->getCurrentArror(true), armour) << favour;
        close(layer);
    }
}

TEST_F(BattleStartTest, CardsStartInTheirSlots) {
    startBattle();
    const Vec2 towardsEnemy(150, 0);  // where a card moves for an attack
    for (size_t slot = 0; slot < 4; ++slot) {
        const int ownPlace = static_cast<int>(slot), enemyPlace = ownPlace + 4;
        EXPECT_EQ(own(slot)->tagID, ownPlace);
        EXPECT_EQ(own(slot)->originPosition, positionOfSlot(slot));
        EXPECT_EQ(own(slot)->attackPosition, positionOfSlot(slot) + towardsEnemy);
        EXPECT_EQ(enemy(slot)->tagID, enemyPlace);
        EXPECT_EQ(enemy(slot)->attackPosition, positionOfSlot(slot + 4) - towardsEnemy);
    }
}
