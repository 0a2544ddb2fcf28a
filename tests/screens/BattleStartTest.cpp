// How battles start: the computer's strategy, the teams of the tutorial, the bonuses of the cards, and their
// places.
#include "BattleScreenFixture.h"
#include "CoreFight/AI.h"
#include "Numbers.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/scene/Scene.h"

namespace {

// Prepares the shared game data, opens a battle screen on it and checks what the screen has made
// of it. The data has to be complete before the screen is created, because the checks follow
// directly, mostly without playing a frame. Screens work on singletons such as the game data and
// the AI, so the loops close each battle before they open the next.
class BattleStartTest : public BattleScreenTest {
protected:
    void SetUp() override {}  // these tests open their battles themselves

    // Opens only the battle screen. `startBattle` also starts the test fight and waits for the first turn.
    PlayLayer* openBattle() {
        // This does not set `battle`, so helpers such as `own` and `enemy` work only after
        // `startBattle`.
        PlayLayer* layer = PlayLayer::create();
        scene->addChild(layer);
        return layer;
    }
    static void close(PlayLayer* layer) {
        layer->removeFromParent();
        playFrame();  // the screen is deleted at the end of the frame
    }
};

// --- Types of fights

struct Fight {
    const char* name;
    // The arena mode distinguishes fights of the type Arena. The other rows leave it at 0.
    int type, arenaMode = 0;
    bool isAgainstBot = false;  // on the ladder, bots replace missing players
    int computer;               // how the computer plays, an `AiType`
};

// The type alone does not decide: Ladder and Arena appear twice with different results. A ladder
// fight against a player expects `SparesAttackGems`, but the same type with `isAgainstBot` expects
// `LovesAttackGems`.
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

class FightTypeTest : public BattleStartTest {
protected:
    FightTypeTest() { data->initTestData(); }

    PlayLayer* openFight(const Fight& fight) {
        // All three values are written for every fight, so that nothing remains from the previous
        // row of the table.
        data->fightType = fight.type;
        data->arenaSubMode = fight.arenaMode;
        data->isPvpAiFight = fight.isAgainstBot;
        return openBattle();
    }
};

TEST_F(FightTypeTest, TheTypeOfFightDecidesHowTheComputerPlays) {
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.name);
        PlayLayer* layer = openFight(fight);
        // The AI is a singleton, so this reads the choice made for the screen that was opened
        // last.
        EXPECT_EQ(AI::getInstance()->aiType, fight.computer);
        close(layer);
    }
}

TEST_F(FightTypeTest, ThePlayerHasTheFirstTurnExceptAgainstBots) {
    for (const Fight& fight : fights) {
        if (fight.isAgainstBot) continue;  // then the first turn is random
        SCOPED_TRACE(fight.name);
        PlayLayer* layer = openFight(fight);
        EXPECT_TRUE(data->isMyTurn);
        close(layer);
    }
}

TEST_F(FightTypeTest, ClosingABattleRestoresTheDefaultsForTheNextOne) {
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.name);
        // A weak pointer does not keep the screen alive. It turns null on deletion, which the
        // check after `close` relies on.
        const WeakPtr<PlayLayer> layer = openFight(fight);
        close(layer);
        EXPECT_FALSE(layer) << "The closed screen still exists.";
        // The row with the bot sets this flag to true and may give the enemy the first turn, so
        // there both defaults really have to be restored.
        EXPECT_FALSE(data->isPvpAiFight);
        EXPECT_TRUE(data->isMyTurn);
    }
}

// --- Tutorial battles

// The script of the tutorial has prepared a team of one card.
class TutorialBattleTest : public BattleStartTest {
protected:
    TutorialBattleTest() {
        constexpr bool isMine = true;
        data->initTestData();
        const RefPtr<Master> scripted = owned(new Master);
        MaskLayer::getInstance()->tutorialMaster = scripted;
        // The next call fills the army that is stored here, so the order of the two calls matters.
        scripted->setArmy(owned(new Army));
        scripted->createArmy({"3_card"}, scripted->army, isMine);
        scenes->m_isNewBie = true;
    }
    // The scene manager and the mask layer outlive the test. Without this reset, later tests would
    // open their battles as lessons of the tutorial.
    ~TutorialBattleTest() override {
        scenes->m_isNewBie = false;
        scenes->m_newBieStep = 0;
        MaskLayer::getInstance()->dropScriptedTeam();
    }

    PlayLayer* openLesson(int number) {
        // The screen chooses its team by this step, so the step must be set before the screen is
        // created.
        scenes->m_newBieStep = number;
        return openBattle();
    }

    // The lessons are numbered from 0 to 7.
    static constexpr int lessons = 8;
    SceneManager* scenes = SceneManager::getInctanse();
};

TEST_F(TutorialBattleTest, TheFirstLessonStartsWithoutThePlayersCards) {
    const PlayLayer* layer = openLesson(0);
    // Four cards show that lesson 0 ignores the scripted team, which has only one. The cards
    // belong to the army already, but the first has no parent node yet.
    ASSERT_EQ(layer->ownArmy->cards.size(), 4u);
    EXPECT_FALSE(layer->ownArmy->cards[0]->getParent()) << "The card is already on the board.";
}

TEST_F(TutorialBattleTest, LaterLessonsUseTheTeamOfTheScript) {
    for (int lesson = 1; lesson < lessons; ++lesson) {
        SCOPED_TRACE(lesson);
        PlayLayer* layer = openLesson(lesson);
        ASSERT_EQ(layer->ownArmy->cards.size(), 1u);
        EXPECT_TRUE(layer->ownArmy->cards[0]->getParent());
        close(layer);
    }
}

TEST_F(TutorialBattleTest, NoLessonShowsTheSettingsButton) {
    for (int lesson = 0; lesson < lessons; ++lesson) {
        PlayLayer* layer = openLesson(lesson);
        EXPECT_FALSE(isShown(settingsButton)) << lesson;
        close(layer);
    }
}

// --- Cards

// The card has 4 attack and 2 armour. Level 1 adds 2 attack, and level 2 also adds 3 armour.
TEST_F(BattleStartTest, AnOpponentsCardGetsTheBonusesOfItsFavourLevel) {
    data->fightType = FightType::Ladder;
    const struct {
        int favour, attack, armour;
    } cases[] = {{.favour = 0, .attack = 4, .armour = 2},
                 {.favour = 1, .attack = 6, .armour = 2},
                 {.favour = 2, .attack = 6, .armour = 5}};
    constexpr bool withBonus = true;
    for (const auto& [favour, attack, armour] : cases) {
        SCOPED_TRACE(favour);
        // Each case starts with new teams, so bonuses from the case before cannot add up. The card
        // must be fetched again afterwards.
        data->initTestData();
        CardSprite* card = data->enemyMaster->army->cards.front();
        // The level is set before the screen opens, so that the start of the battle can apply it.
        // With level 2, the card ends at 4 + 2 = 6 attack and 2 + 3 = 5 armour.
        card->favor = favour;
        PlayLayer* layer = openBattle();
        EXPECT_EQ(card->getCurrentAttack(withBonus), attack);
        EXPECT_EQ(card->getCurrentArror(withBonus), armour);
        close(layer);
    }
}

TEST_F(BattleStartTest, CardsStartInTheirSlots) {
    startBattle();
    const Vec2 towardsEnemy(150, 0);  // how far a card moves to attack
    for (size_t slot = 0; slot < 4; ++slot) {
        // Both sides share one numbering: the player has the slots 0 to 3 and the enemy 4 to 7.
        // For example, `enemy(2)` has the tag 6.
        const size_t enemySlot = slot + 4;
        EXPECT_EQ(own(slot)->tagID, static_cast<int>(slot));
        EXPECT_EQ(own(slot)->originPosition, positionOfSlot(slot));
        EXPECT_EQ(own(slot)->attackPosition, positionOfSlot(slot) + towardsEnemy);
        EXPECT_EQ(enemy(slot)->tagID, static_cast<int>(enemySlot));
        EXPECT_EQ(enemy(slot)->originPosition, positionOfSlot(enemySlot));
        // Enemies attack in the opposite direction, so the same distance is subtracted.
        EXPECT_EQ(enemy(slot)->attackPosition, positionOfSlot(enemySlot) - towardsEnemy);
    }
}

}  // namespace
