// Tests the battle screen apart from the fight itself: announcements, settings, a lost connection,
// reinforcements and the tools for developers.
#include <algorithm>
#include <vector>

#include "BattleScreenFixture.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillManage.h"
#include "SystemManager.h"
#include "Tools/AudioManager.h"
#include "Tools/Settings.h"
#include "engine/base/NotificationCenter.h"

namespace {

// --- Announcements

// The same gems can cause an extra turn, a surge of mana and a critical hit at once.
class AnnouncementTest : public BattleScreenTest {
protected:
    void announceThree(Vec2 place) {
        const char *extraTurn = "pic_ewaihuihe.png", *manaSurge = "pic_baojixuneng.png",
                   *criticalHit = "pic_gongjibaoji.png";
        for (const char* picture : {extraTurn, manaSurge, criticalHit}) announce(picture, place);
    }
    // Returns the heights of all visible announcements, the lowest first.
    std::vector<float> shownHeights() {
        std::vector<float> heights;
        for (Node* announcement : announcements()) {
            if (announcement) heights.push_back(announcement->getPositionY());
        }
        std::ranges::sort(heights);
        return heights;
    }
};

TEST_F(AnnouncementTest, AnnouncementsDoNotOverlap) {
    constexpr float letterHeight = 80;
    const Vec2 middleOfBoard(320, 320), topLeft(20, 620), bottomRight(620, 20);
    for (Vec2 place : {middleOfBoard, topLeft, bottomRight}) {
        announceThree(place);
        const std::vector<float> heights = shownHeights();
        ASSERT_EQ(heights.size(), 3u);
        EXPECT_GT(heights[1] - heights[0], letterHeight);
        EXPECT_GT(heights[2] - heights[1], letterHeight);
        waitUntil([this] { return shownHeights().empty(); });
    }
}

TEST_F(AnnouncementTest, CastingASkillRemovesAllAnnouncements) {
    announceThree({320, 320});
    charge(own(1));
    battle->OpenTargeCP_Skill(own(1));
    EXPECT_TRUE(shownHeights().empty());
}

// Otherwise, the banner would keep glowing above the board, which is darkened while a skill is cast.
TEST_F(BattleScreenTest, TheTurnBannerMovesUnderTheCardsBeforeTheFirstCast) {
    const auto expectBannerMovesDown = [this] {
        const auto isBannerUnderCards = [this] {
            return turnBanner()->getLocalZOrder() < cardLayer()->getLocalZOrder();
        };
        constexpr double secondsUntilFirstCast = 0.85;
        EXPECT_FALSE(isBannerUnderCards()) << "The banner must be readable at first.";
        wait(secondsUntilFirstCast);
        EXPECT_TRUE(isBannerUnderCards());
    };
    battle->EnemyTurnAtcion();
    expectBannerMovesDown();
    battle->MyTurnAtcion();
    expectBannerMovesDown();
}

// --- Settings and lost connections

class BattleSettingsTest : public BattleScreenTest {
protected:
    static Node* settings() { return SystemManager::getInstance()->settingsLayer.get(); }
};

TEST_F(BattleSettingsTest, ASecondTapOnTheButtonDoesNotOpenTheSettingsAgain) {
    openSettings();
    const WeakPtr<Node> first = settings();
    ASSERT_TRUE(first.get());
    openSettings();
    ASSERT_TRUE(first.get()) << "The settings were replaced.";
    EXPECT_EQ(settings(), first.get());
}

TEST_F(BattleSettingsTest, TheSettingsDoNotOpenAfterTheFight) {
    battle->isFightActive = false;
    openSettings();
    EXPECT_FALSE(settings());
}

TEST_F(BattleSettingsTest, ChangedSettingsTakeEffectAtOnce) {
    const char *music = "CheckBox_YY", *vibration = "CheckBox_ZD";
    auto* audio = AudioManager::getInstance();
    const bool wasVibrating = audio->getAudioVibrateState();
    openSettings();
    tap(music);
    EXPECT_FALSE(audio->getAudioMusicState());
    tap(music);
    EXPECT_TRUE(audio->getAudioMusicState());
    tap(vibration);
    EXPECT_NE(audio->getAudioVibrateState(), wasVibrating);
    tap(vibration);
    EXPECT_EQ(audio->getAudioVibrateState(), wasVibrating);
}

TEST_F(BattleSettingsTest, TheFightContinuesAfterTheSettingsAreClosed) {
    openSettings();
    tap(backButton);
    waitUntil([] { return !settings(); });
    EXPECT_TRUE(battle->isFightActive);
}

TEST_F(BattleScreenTest, ALostConnectionOpensOnlyOneMessageBox) {
    const char* lostConnection = "CMD_BackToArmLayer";
    const char* message = "The connection to the duel was lost. Please log in again.";
    const size_t childrenBefore = battle->getChildren().size();
    for (int reports = 0; reports < 2; ++reports) post(lostConnection);
    EXPECT_EQ(battle->getChildren().size(), childrenBefore + 1);
    EXPECT_TRUE(shown(message));
    waitForAnimation();
    tap("OK");
    awaitHidden(message);
}

// --- Reinforcements

TEST_F(BattleScreenTest, ReinforcementsTakeTheFreeSlots) {
    constexpr const char* unknownCard = "nobody";
    constexpr int noSuchSlot = 7;
    for (CardSprite* gone : {enemy(1), enemy(2)}) removeCard(gone);
    reinforce(Side::Enemy, {{"41_card", 2}, {unknownCard, 1}, {"42_card", 1}, {"43_card", noSuchSlot}});
    EXPECT_TRUE(data->summonCardIds.empty()) << "The reinforcements must join only once.";
    ASSERT_EQ(battle->enemyMaster->army->cards.size(), 4u);
    for (size_t slot = 0; slot < 4; ++slot) EXPECT_EQ(enemy(slot)->arrayID, static_cast<int>(slot));
    EXPECT_EQ(enemy(1)->id, "42_card");
    EXPECT_EQ(enemy(2)->id, "41_card");
}

TEST_F(BattleScreenTest, ReinforcementsCanBeTappedAfterTheyHaveEntered) {
    constexpr double entranceSeconds = 3;
    constexpr int firstEnemyPlace = 4;  // the places 0 to 3 belong to the player
    removeCard(enemy(2));
    reinforce(Side::Enemy, {{"41_card", 2}});
    EXPECT_EQ(enemy(2)->lv, levelOfReinforcements);
    EXPECT_EQ(enemy(2)->tagID, firstEnemyPlace + 2);
    wait(entranceSeconds);
    openPanel(enemy(2));
    EXPECT_TRUE(shown("Straw Knight"));
}

TEST_F(BattleScreenTest, ReinforcementsLookLikeThePlayersOtherCards) {
    removeCard(own(3));
    reinforce(Side::Own, {{"41_card", 3}});
    ASSERT_EQ(own(3)->id, "41_card");
    // The stone with a card's cost is on different sides for the player and the enemy.
    const auto stonePosition = [](CardSprite* card) { return card->costNode->getParent()->getPositionX(); };
    EXPECT_NE(stonePosition(own(0)), stonePosition(enemy(0)));
    EXPECT_EQ(stonePosition(own(3)), stonePosition(own(0)));
}

// --- Developer tools

TEST_F(BattleScreenTest, PlayersDoNotSeeTheDeveloperTools) {
    EXPECT_FALSE(hasTools());
    EXPECT_FALSE(skillEditor()->isVisible());
}

class DeveloperToolsTest : public BattleScreenTest {
protected:
    DeveloperToolsTest() { Settings::current().developer = true; }
    ~DeveloperToolsTest() override {
        Settings::current().developer = false;
        // The skill editor has changed rows that all battles use. They may be empty, because each skill fills
        // the rows that it needs.
        SkillCoreData emptyRow;
        for (Skill* row : SkillManage::getInstance()->skillArray) row->initSkillData(&emptyRow);
    }

    // The positions of the buttons.
    static constexpr Vec2 chargeEnemies{1284, 730}, openSkillEditor{400, 730}, killEnemies{1150, 730};
};

TEST_F(DeveloperToolsTest, DevelopersCanChargeAllEnemies) {
    tap(chargeEnemies);
    EXPECT_EQ(enemy(0)->mp, enemy(0)->f_maxmp);
    EXPECT_EQ(own(0)->mp, 0);
}

TEST_F(DeveloperToolsTest, DevelopersCanKillAllEnemies) {
    tap(killEnemies);
    EXPECT_TRUE(battle->enemyMaster->army->cards.empty());
}

TEST_F(DeveloperToolsTest, TheSkillEditorSavesAnEmptyFormInSpiteOfTheError) {
    const char *saveButton = "Button_2", *error = "Text_Error";
    constexpr int valueOfEmptyField = 123456789;
    tap(openSkillEditor);
    ASSERT_TRUE(skillEditor()->isVisible());
    tap(saveButton);
    EXPECT_TRUE(shown(error));
    EXPECT_EQ(SkillManage::getInstance()->skillArray[0]->LogicP, std::vector<int>(4, valueOfEmptyField));
}

}  // namespace
